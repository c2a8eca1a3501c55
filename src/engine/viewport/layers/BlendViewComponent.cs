using Tovix.Platform;

namespace Tovix3;

/// <summary>One view: a camera's image, or the page that it is part of, between 2D items.</summary>
public sealed class BlendViewComponent : Component
{
    public Image mainCameraLayer = null!;
    /// <summary>The parent of individual 2D items below the camera's image.</summary>
    public RectNode layerBom = null!;
    /// <summary>The parent of individual 2D items above the camera's image.</summary>
    public RectNode layerTop = null!;
    public ViewGridComponent gridLayer = null!;

    public RectNode Node => (RectNode)Transform;
}
