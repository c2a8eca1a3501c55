namespace Tovix.Platform;

/// <summary>
/// Built-in things by path without ending, whatever the letter case. One path can hold several types.
/// Everybody gets the same object: copy it before changing it.
/// </summary>
public static class Resources
{
    static readonly Dictionary<string, List<Entry>> entries = new(StringComparer.OrdinalIgnoreCase);

    /// <summary>The package beside the executable that holds what was made at build.</summary>
    static Package? BuiltIn => builtIn ??= Path.Combine(Paths.Program, "builtin.txb") is var path && File.Exists(path) ? Package.Open(path) : null;
    static Package? builtIn;

    sealed class Entry(Type type, Func<object> build)
    {
        public Type Type => type;
        object? value;
        bool asked;

        public object? Get(string path)
        {
            if (asked) return value;
            asked = true;
            try { value = build(); }
            catch (Exception e) { Log.Error($"The resource {path} could not be made", e); }
            return value;
        }
    }

    /// <summary>Made at the first use. A later one of the same path and type takes the place of the earlier.</summary>
    public static void Add<T>(string path, Func<T> build) where T : class
    {
        if (!entries.TryGetValue(path, out var list)) entries[path] = list = [];
        list.RemoveAll(static e => e.Type == typeof(T));
        list.Add(new(typeof(T), build));
    }

    /// <summary>A tree made in code, named by the last part of its path. It waits outside the scene: put copies of it there.</summary>
    public static void AddTemplate(string path, Action<SceneObject> build) => Add(path, () =>
    {
        var root = new SceneObject(path[(path.LastIndexOf('/') + 1)..], TemplateStorage.Root);
        build(root);
        return root;
    });

    /// <summary>Null when there is none of that type.</summary>
    public static T? Load<T>(string path) where T : class
    {
        if (entries.TryGetValue(path, out var list))
            foreach (var entry in list)
                if (typeof(T).IsAssignableFrom(entry.Type)) return entry.Get(path) as T;
        return BuiltIn?.Load<T>(path, fullOnly: true);
    }
}
