using RuruzAdi;
using Tovix.Platform;

namespace Tovix3;

/// <summary>An open package of the library: a model, its tables, and what else came along.</summary>
public sealed class TovixAsset
{
    // Filled from tables that not every package has.
    List<tovix_face>? faceInfo;
    List<tovix_point>? pointsInfo;
    SceneObject? mainObject;

    /// <summary>Full names of the JSON tables by their names without folder and ending; of equal ones the last counts.</summary>
    readonly Dictionary<string, string> configs = [];

    TovixAsset(Package bundle)
    {
        this.bundle = bundle;
        foreach (var name in bundle.Assets)
        {
            if (Path.GetExtension(name) is var extension && extension.EndsWith(".fbx")) continue;
            resNames.Add(name);
            if (extension is ".json" or "") configs[Path.GetFileNameWithoutExtension(name)] = name;
        }
    }

    public Package bundle { get; }

    /// <summary>Names the model and other things of the package.</summary>
    public string mainAssetKey => bundle.Key;

    /// <summary>All that is in the package but raw model files.</summary>
    public List<string> resNames { get; } = [];

    /// <summary>Null, with a line in the log, for a missing or broken file.</summary>
    public static TovixAsset? LoadFromFile(string path)
    {
        if (Package.Open(path) is { } bundle) return new(bundle);
        Log.Error("bundle加载失败" + path);
        return null;
    }

    /// <summary>The model, to be copied; null when the package has none.</summary>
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

    /// <summary>A table of the package, read anew at every call; null when there is none.</summary>
    public List<T>? GetConfig<T>(string key) =>
        configs.TryGetValue(key, out var name) && bundle.Load<string>(name) is { } text ? Json.Read<List<T>>(text, $"{name} of {bundle}") : null;

    public List<tovix_face>? GetFaceConfig() => faceInfo ??= GetConfig<tovix_face>("face");
    public List<tovix_point>? GetPointConfig() => pointsInfo ??= GetConfig<tovix_point>("point");
}

/// <summary>A face of the model, and where it is.</summary>
public sealed class tovix_face
{
    public int id;
    public string face_name = "", face_desc = "";
}

/// <summary>A place to which things can be attached, and its bone.</summary>
public sealed class tovix_point
{
    public int id;
    public string point_name = "", point_desc = "";
}
