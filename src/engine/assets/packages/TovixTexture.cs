using Tovix.Platform;

namespace Tovix3;

/// <summary>A package that holds a texture.</summary>
public sealed class TovixTexture(TovixAsset asset)
{
    public Texture? GetTexture2D() => GetMainTexture<Texture>(".png");

    /// <summary>Loads the first resource whose name contains the package's key followed by the suffix; null if there is none.</summary>
    public T? GetMainTexture<T>(string suffix) where T : class =>
        asset.resNames.Find(name => name.Contains(asset.mainAssetKey + suffix)) is { } found ? asset.bundle.Load<T>(found) : null;
}
