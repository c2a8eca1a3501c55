using Tovix.Platform;

namespace Tovix3;

/// <summary>The parts of the view stack, by name.</summary>
public sealed class LayersComponent : Component
{
    /// <summary>Over everything: fades to black.</summary>
    public Image blackEffLayer = null!;
    /// <summary>Behind the camera's picture.</summary>
    public Image mainCameraBg = null!;
    /// <summary>Looks through the present camera of the scene.</summary>
    public Camera mainCamera = null!;
    /// <summary>Moves freely.</summary>
    public Camera deputyCamera = null!;
    public Camera uiCamera = null!;
    public Camera miniCamera = null!;
    /// <summary>The lasso.</summary>
    public RectNode selectBoxRect = null!;
    public Image deputyLayer = null!;
    /// <summary>Holds the pages above and below the one that is worked on, and darkens them.</summary>
    public RectNode mangaPanel = null!, mangaBlack = null!;
    public BlendViewComponent miniView = null!, curView = null!;
    /// <summary>Covers what the picture will not show.</summary>
    public Image hollowOutImage = null!;
    public CameraAxisCube axisCube = null!;
}
