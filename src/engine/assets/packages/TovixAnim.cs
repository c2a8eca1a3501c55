using Tovix.Platform;

namespace Tovix3;

/// <summary>A package that holds an animator controller.</summary>
public sealed class TovixAnim(TovixAsset? asset)
{
    /// <summary>Null if there is no package or it has no controller.</summary>
    public AnimatorController? GetMainController() => asset?.bundle.Load<AnimatorController>(asset.mainAssetKey + ".controller");
}
