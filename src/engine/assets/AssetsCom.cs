using Tovix.Platform;
using Tovix3.Skies;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>Asset packages, and the nodes made from them.</summary>
public sealed class AssetsCom : ComSingleton<AssetsCom>
{
    protected override void Created()
    {
        On<LoadAsset>(Method.LoadAsset, LoadAsset);
    }

    /// <summary>One of the built-in skies.</summary>
    public void AddDefaultSkybox(string name) => AddSkyBox(Resources.Load<Material>(PaintedSkies.Folder + name));

    /// <summary>Null takes the sky away.</summary>
    public void AddSkyBox(Material? sky) => Drawing.Surroundings.Sky = sky;

    static void LoadAsset(LoadAsset request)
    {
        if (request.List.Count > 0) Log.Warn($"Cant Load Asset :{request.List[0].Path}");
        ProtocalTools.SendProtocal(Method.LoadAssetFinished, new LoadAssetFinished { ErrCode = request.List.Count > 0 ? 1 : 0 });
    }
}
