namespace Tovix.Platform;

/// <summary>Where loaded templates wait: outside the scene, so nothing finds, draws or runs them, and scene loads leave them.</summary>
static class Shelf
{
    static Transform? place;

    public static Transform Place => place ??= Make();

    static Transform Make()
    {
        var shelf = new SceneObject("Shelf") { Active = false };
        shelf.Transform.Detach();
        return shelf.Transform;
    }
}
