namespace Tovix.Platform;

/// <summary>
/// A registry of UI builders by case-insensitive path. The builder runs for every instance, because copying a prototype would lose
/// the listeners that it attaches.
/// </summary>
public static class Templates
{
    static readonly Dictionary<string, Action<RectNode>> builders = new(StringComparer.OrdinalIgnoreCase);

    public static void Add(string path, Action<RectNode> build) => builders[path] = build;

    public static bool Has(string path) => builders.ContainsKey(path);

    /// <summary>
    /// Builds an instance named after the last path segment plus "(Clone)", and activates it unless <paramref name="active"/> is false.
    /// Logs an error and returns null if the path is unknown or the builder throws.
    /// </summary>
    public static RectNode? Make(string path, Transform? parent, bool active = true)
    {
        if (!builders.TryGetValue(path, out var build))
        {
            Log.Error($"There is no interface template \"{path}\"");
            return null;
        }
        var root = RectNode.Make(path[(path.LastIndexOf('/') + 1)..] + "(Clone)", parent, active: false);
        try { build(root); }
        catch (Exception e)
        {
            Log.Error($"Building \"{path}\" failed", e);
            root.Object.Destroy();
            return null;
        }
        root.Object.Active = active;
        return root;
    }
}
