using Tovix.Platform;

namespace Tovix3;

/// <summary>A package that holds a material.</summary>
public sealed record TovixMat(TovixAsset asset)
{
    public Material? GetMainMaterial() => asset.bundle.Load<Material>(asset.mainAssetKey + ".mat");
}
