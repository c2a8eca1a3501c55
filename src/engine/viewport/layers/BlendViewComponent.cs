using Tovix.Platform;

namespace Tovix3;

/// <summary>One view: the camera's picture between the painted layers below and above it.</summary>
public sealed class BlendViewComponent : Component
{
    public Image bomCameraLayer = null!, mainCameraLayer = null!, topCameraLayer = null!;
    /// <summary>Hold single 2D items.</summary>
    public RectNode layerBom = null!, layerTop = null!;
    public ViewGridComponent gridLayer = null!;

    public RectNode Node => (RectNode)Transform;
}
