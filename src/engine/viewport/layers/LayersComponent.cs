using Tovix.Platform;

namespace Tovix3;

/// <summary>References to the parts of the layer stack.</summary>
public sealed class LayersComponent : Component
{
    /// <summary>The topmost layer, used for fading to black.</summary>
    public Image blackEffLayer = null!;
    /// <summary>The background behind the camera's image.</summary>
    public Image mainCameraBg = null!;
    /// <summary>Renders the current shot camera.</summary>
    public Camera mainCamera = null!;
    /// <summary>Renders the free view.</summary>
    public Camera deputyCamera = null!;
    public Camera uiCamera = null!;
    public Camera miniCamera = null!;
    /// <summary>The lasso rectangle.</summary>
    public RectNode selectBoxRect = null!;
    public Image deputyLayer = null!;
    /// <summary>The parent of the pages above and below the open one.</summary>
    public RectNode mangaPanel = null!;
    /// <summary>Darkens those pages.</summary>
    public RectNode mangaBlack = null!;
    public BlendViewComponent miniView = null!;
    public BlendViewComponent curView = null!;
    /// <summary>Darkens the area outside the captured image.</summary>
    public Image hollowOutImage = null!;
    public CameraAxisCube axisCube = null!;
}
