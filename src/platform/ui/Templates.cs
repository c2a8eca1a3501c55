namespace Tovix.Platform;

/// <summary>
/// Interface parts by path, letter case ignored. A builder runs anew for every use, because a copy would lack the
/// listeners that it binds.
/// </summary>
public static class Templates
{
    static readonly Dictionary<string, Action<RectNode>> builders = new(StringComparer.OrdinalIgnoreCase);

    public static void Add(string path, Action<RectNode> build) => builders[path] = build;

    public static bool Has(string path) => builders.ContainsKey(path);

    /// <summary>
    /// The root under its parent, named after the last part of the path with "(Clone)" behind; null, and a line in the log,
    /// for an unknown path. Switched on inside this call unless <paramref name="active"/> is false.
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
