namespace Tovix.Platform;

/// <summary>
/// The inactive parent of all loaded templates. It is outside the scene, so templates are not found, drawn or updated,
/// and they survive scene loads.
/// </summary>
static class TemplateStorage
{
    public static Transform Root => field ??= CreateRoot();

    static Transform CreateRoot()
    {
        var root = new SceneObject("Templates") { Active = false };
        root.Transform.Detach();
        return root.Transform;
    }
}
