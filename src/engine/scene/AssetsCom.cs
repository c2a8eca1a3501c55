using RuruzAdi;
using Tovix.Platform;
using Tovix3.Native;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>Creates all scene nodes and caches the packages they are made from.</summary>
public sealed partial class AssetsCom : ComSingleton<AssetsCom>
{
    // Packages are never unloaded, because the same asset tends to be added many times.
    readonly Dictionary<string, TovixAsset> assets = [];

    static (string Path, Task<TovixAsset?> Asset)? preload;

    protected override void Created()
    {
        SceneCom.Get.finLoadScene += static _ => LimitJointAngle.ResetBoneLimitInfo(OnReadBoneLimited);
        On<LoadAsset>(Method.LoadAsset, LoadAsset);
        On<AddActor>(Method.AddActor, AddActor, needsScene: true);
        On<AddProp>(Method.AddProp, AddProp, needsScene: true);
        On<AddScene>(Method.AddScene, AddScene, needsScene: true);
        On<PlayPose>(Method.PlayPose, PlayPose);
        On<SetIsPreviewPose>(Method.SetIsPreviewPose, SetIsPreviewPose);
        On<ReplaceObject>(Method.ReplaceObject, ReplaceObject);
        On<ModifyQuad>(Method.ModifyQuad, AddNewQuad, needsScene: true);
        On(Method.GetProjectInfo, SendGetProjectInfoMsg);
    }

    /// <summary>Returns a loaded package, or null.</summary>
    public TovixAsset? GetAsset(string id) => assets.GetValueOrDefault(id);

    /// <summary>Returns the loaded package with that stored name, such as "pro/chair", or null.</summary>
    public Package? FindLoadedPackage(string name) => assets.Values.FirstOrDefault(asset => asset.bundle.Name == name)?.bundle;

    /// <summary>
    /// Starts to load a package in the background, including its model and images. The first figure or prop that is made from it then
    /// appears sooner.
    /// </summary>
    public static void Preload(string path) => preload = (path, Task.Run(() =>
    {
        var asset = PackagePaths.Find(path) is { } file ? TovixAsset.LoadFromFile(file) : null;
        asset?.bundle.Prepare();
        return asset;
    }));

    static TovixAsset? TakePreloaded(string path)
    {
        if (preload is not var (preloadedPath, asset) || preloadedPath != path) return null;
        preload = null;
        return asset.Result;
    }

    /// <summary>
    /// Loads a package and returns whether that succeeded. An id that is already loaded is not read again, even from another path, unless
    /// its file has been replaced: the first scene may use a package that the library then updates.
    /// </summary>
    public bool LoadAsset(string id, string path, AssetItem.Types.AssetType type = default)
    {
        Log.Info($"id {id} path : {path}");
        // All packages without an id would be taken for the first of them. Files that have such nodes still open.
        if (id == "" && path != "" && !ArchiveCom.Get.isRestoring)
            throw new ArgumentException(MissingId(path));
        var loaded = GetAsset(id);
        if (loaded is { IsOutdated: false }) return true;
        var asset = TakePreloaded(path);
        if (asset == null && (loaded?.bundle.Source ?? PackagePaths.Find(path)) is { } file) asset = TovixAsset.LoadFromFile(file);
        if (asset == null)
        {
            Log.Warn("Cant Load Asset :" + path);
            EventManager.Tips($"无法读取 {Path.GetFileName(path)}");
            return false;
        }
        foreach (var name in asset.resNames) Log.Info(name);
        assets[id] = asset;
        poseLibs.Remove(id);
        return true;
    }

    static string MissingId(string path) => $"{path} needs an id, such as its file name";

    void LoadAsset(LoadAsset request) => LoadAssetFinished(request.List.All(Load) ? 0 : 1);

    bool Load(AssetItem item)
    {
        if (item.Id != "") return LoadAsset(item.Id, item.Path, item.Type);
        Log.Warn(MissingId(item.Path));
        return false;
    }

    public void LoadAssetFinished(int errCode) => ProtocalTools.SendProtocal(Method.LoadAssetFinished, new LoadAssetFinished
    {
        ErrCode = errCode,
        Error = errCode == 0 ? "" : Request.Problem,
    });
}
