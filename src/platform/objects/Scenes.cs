namespace Tovix.Platform;

/// <summary>Loads scenes by name. A load destroys every object that is not persistent.</summary>
public static class Scenes
{
    static readonly Dictionary<string, Func<IEnumerator<Wait>?>> builders = [];
    static readonly Queue<SceneLoad> waiting = [];
    static SceneLoad? current;
    static IEnumerator<Wait>? building;
    static Wait builderWait = Wait.Frame;

    /// <summary>The objects without a parent, in the order they were added.</summary>
    public static List<SceneObject> Roots { get; } = [];

    /// <summary>The name of the scene that is loaded or being built.</summary>
    public static string Current { get; private set; } = "";
    public static bool Loading => current != null || waiting.Count > 0;

    public static void Define(string name, Action build) => builders[name] = () =>
    {
        build();
        return null;
    };

    public static void Define(string name, Func<IEnumerator<Wait>> build) => builders[name] = build;

    /// <summary>Overlapping loads are queued and run one after another.</summary>
    public static SceneLoad Load(string name)
    {
        var load = new SceneLoad(name);
        if (builders.ContainsKey(name)) waiting.Enqueue(load);
        else
        {
            Log.Error($"No scene is named \"{name}\": the present one stays");
            load.End(failed: true);
        }
        return load;
    }

    /// <summary>Called once per frame. A load destroys the old scene in its first frame and builds the new one from the next.</summary>
    internal static void Advance()
    {
        if (current == null) Clear();
        else if (building == null) Build(current);
        else if (builderWait.IsDone) Continue(current);
    }

    static void Clear()
    {
        if (!waiting.TryDequeue(out current)) return;
        foreach (var root in Roots.ToArray())
            if (!root.Persistent) root.DestroyNow();
    }

    static void Build(SceneLoad load)
    {
        Current = load.Name;
        try { building = builders[load.Name](); }
        catch (Exception e)
        {
            Fail(load, e);
            return;
        }
        if (building == null) Finish(load, failed: false);
        else Continue(load);
    }

    static void Continue(SceneLoad load)
    {
        try
        {
            if (building!.MoveNext())
            {
                builderWait = building.Current ?? Wait.Frame;
                return;
            }
        }
        catch (Exception e)
        {
            Fail(load, e);
            return;
        }
        Finish(load, failed: false);
    }

    static void Fail(SceneLoad load, Exception e)
    {
        Log.Error($"Building the scene \"{load.Name}\" failed", e);
        Finish(load, failed: true);
    }

    static void Finish(SceneLoad load, bool failed)
    {
        current = null;
        building = null;
        builderWait = Wait.Frame;
        load.End(failed);
    }
}
