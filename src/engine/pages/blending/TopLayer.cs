using Tovix.Platform;

namespace Tovix3.Painting;

/// <summary>Flattened layers above the 3D image, which are blended as one.</summary>
readonly record struct TopLayer(RenderTexture? Texture, int BlendMode)
{
    public static readonly TopLayer None = new(null, Kernel.NoLayer);
}
