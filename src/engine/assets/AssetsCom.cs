using Tovix.Platform;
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

    static void LoadAsset(LoadAsset request)
    {
        if (request.List.Count > 0) Log.Warn($"Cant Load Asset :{request.List[0].Path}");
        ProtocalTools.SendProtocal(Method.LoadAssetFinished, new LoadAssetFinished { ErrCode = request.List.Count > 0 ? 1 : 0 });
    }
}
