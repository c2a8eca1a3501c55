using RuruzAdi;
using Tovix.Platform;

namespace Tovix3;

/// <summary>A loaded library package: its model, configuration tables and other resources.</summary>
public sealed class TovixAsset
{
    // Loaded on first use. Not every package has them.
    List<tovix_face>? faceInfo;
    List<tovix_point>? pointsInfo;
    SceneObject? mainObject;

    /// <summary>The full names of the JSON tables, keyed by name without folder or extension. If names repeat, the last one wins.</summary>
    readonly Dictionary<string, string> configs = [];

    readonly DateTime written;

    TovixAsset(Package bundle)
    {
        this.bundle = bundle;
        written = File.GetLastWriteTimeUtc(bundle.Source);
        foreach (var name in bundle.Assets)
        {
            if (Path.GetExtension(name) is var extension && extension.EndsWith(".fbx")) continue;
            resNames.Add(name);
            if (extension == ".json") configs[Path.GetFileNameWithoutExtension(name)] = name;
        }
    }

    public Package bundle { get; }

    /// <summary>Whether the package's file has been replaced by a newer one.</summary>
    public bool IsOutdated => File.GetLastWriteTimeUtc(bundle.Source) > written;

    /// <summary>The key under which the package stores its model.</summary>
    public string mainAssetKey => Path.GetFileNameWithoutExtension(bundle.Name);

    /// <summary>The names of all resources in the package except raw model files.</summary>
    public List<string> resNames { get; } = [];

    /// <summary>Logs an error and returns null if the file is missing or corrupt.</summary>
    public static TovixAsset? LoadFromFile(string path)
    {
        if (Package.Open(path) is { } bundle) return new(bundle);
        Log.Error("bundle加载失败" + path);
        return null;
    }

    /// <summary>Returns the model template, which callers must copy, or null if the package has none.</summary>
    public SceneObject? GetModelResource()
    {
        if (mainObject != null) return mainObject;
        mainObject = bundle.Load<SceneObject>(mainAssetKey);
        if (mainObject == null) ReportUnreadable($"has no readable model {mainAssetKey}");
        return mainObject;
    }

    /// <summary>Logs why the package cannot be used, and shows the user a tip.</summary>
    public void ReportUnreadable(string reason)
    {
        Log.Warn($"The package {bundle} {reason}");
        EventManager.Tips($"无法读取 {Path.GetFileName(bundle.Source)}");
    }

    /// <summary>Parses a configuration table, without caching. Returns null if there is none by that name.</summary>
    public List<T>? GetConfig<T>(string key) =>
        configs.TryGetValue(key, out var name) && bundle.Load<string>(name) is { } text
            ? Json.Read<List<T>>(text, $"{name} of {bundle}")
            : null;

    public List<tovix_face>? GetFaceConfig() => faceInfo ??= GetConfig<tovix_face>("face");
    public List<tovix_point>? GetPointConfig() => pointsInfo ??= GetConfig<tovix_point>("point");
}
