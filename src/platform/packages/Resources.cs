namespace Tovix.Platform;

/// <summary>
/// Built-in assets, looked up by type and by case-insensitive path without extension. Instances are shared, so copy one before changing it.
/// </summary>
public static class Resources
{
    static readonly Dictionary<string, List<Entry>> entries = new(StringComparer.OrdinalIgnoreCase);

    /// <summary>The package that the content generator writes next to the executable.</summary>
    static Package? BuiltIn =>
        builtIn ??= Path.Combine(Paths.Program, "builtin.txb") is var path && File.Exists(path) ? Package.Open(path) : null;
    static Package? builtIn;

    sealed class Entry(Type type, Func<object> build)
    {
        public Type Type => type;
        object? value;
        bool isCreated;

        public object? Get(string path)
        {
            if (isCreated) return value;
            isCreated = true;
            try { value = build(); }
            catch (Exception e) { Log.Error($"The resource {path} could not be made", e); }
            return value;
        }
    }

    /// <summary>Registers a resource that is created on first use. It replaces an earlier one with the same path and type.</summary>
    public static void Add<T>(string path, Func<T> build) where T : class
    {
        if (!entries.TryGetValue(path, out var list)) entries[path] = list = [];
        list.RemoveAll(static e => e.Type == typeof(T));
        list.Add(new(typeof(T), build));
    }

    /// <summary>
    /// Registers a template built in code and named after the last path segment. It stays outside the scene; use copies of it.
    /// </summary>
    public static void AddTemplate(string path, Action<SceneObject> build) => Add(path, () =>
    {
        var root = new SceneObject(path[(path.LastIndexOf('/') + 1)..], TemplateStorage.Root);
        build(root);
        return root;
    });

    /// <summary>Returns null when the path has no resource of that type.</summary>
    public static T? Load<T>(string path) where T : class
    {
        if (entries.TryGetValue(path, out var list))
            foreach (var entry in list)
                if (typeof(T).IsAssignableFrom(entry.Type)) return entry.Get(path) as T;
        return BuiltIn?.Load<T>(path, fullOnly: true);
    }
}
