using Tovix.Platform;

namespace Tovix3;

/// <summary>One view: a camera's image between the painted layers below and above it.</summary>
public sealed class BlendViewComponent : Component
{
    public Image bomCameraLayer = null!;
    public Image mainCameraLayer = null!;
    public Image topCameraLayer = null!;
    /// <summary>The parent of individual 2D items below the camera's image.</summary>
    public RectNode layerBom = null!;
    /// <summary>The parent of individual 2D items above the camera's image.</summary>
    public RectNode layerTop = null!;
    public ViewGridComponent gridLayer = null!;

    public RectNode Node => (RectNode)Transform;
}
