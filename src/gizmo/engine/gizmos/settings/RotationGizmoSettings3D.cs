/*
 * Keeps the settings of a 3D rotation gizmo: three rings, one for each axis, and a view ring that
 * faces the camera. Values common to the axis rings are written to all three and read from the
 * first. Snap mode and sensitivity also go to the view ring, while snap steps stay separate. The
 * connect methods pass the stored objects to the sliders.
 */
namespace Zarn;

/// <summary>Snap steps are in degrees.</summary>
public sealed class RotationGizmoSettings3D : Settings
{
    /// <summary>
    /// Indexed by axis: 0 is X, 1 is Y and 2 is Z.
    /// </summary>
    readonly List<GizmoPlaneSlider3DSettings> rings = [new(), new(), new()];
    readonly GizmoPlaneSlider2DSettings viewRing = new();

    public RotationGizmoSettings3D()
    {
        // Set through the properties so that all three rings receive the defaults.
        CanHoverCulledPixels = false;
        AxisTorusHoverEps = 0.4f;
    }

    public float AxisLineHoverEps { get => rings[0].BorderLineHoverEps; set => rings.ForEach(ring => ring.BorderLineHoverEps = value); }
    public float AxisTorusHoverEps { get => rings[0].BorderTorusHoverEps; set => rings.ForEach(ring => ring.BorderTorusHoverEps = value); }
    public float CamLookLineHoverEps { get => viewRing.BorderLineHoverEps; set => viewRing.BorderLineHoverEps = value; }
    public float CamLookThickHoverEps { get => viewRing.ThickBorderPolyHoverEps; set => viewRing.ThickBorderPolyHoverEps = value; }
    public float XSnapStep { get => rings[0].RotationSnapStep; set => rings[0].RotationSnapStep = value; }
    public float YSnapStep { get => rings[1].RotationSnapStep; set => rings[1].RotationSnapStep = value; }
    public float ZSnapStep { get => rings[2].RotationSnapStep; set => rings[2].RotationSnapStep = value; }
    public float CamLookSnapStep { get => viewRing.RotationSnapStep; set => viewRing.RotationSnapStep = value; }
    /// <summary>
    /// Has no ring behind it, so the value is stored here, with 1e-4 as its lower bound.
    /// </summary>
    public float CamRightSnapStep { get; set => Set(ref field, value, least: 1e-4f); } = 15;
    public float CamUpSnapStep { get; set => Set(ref field, value, least: 1e-4f); } = 15;

    /// <summary>Whether the hidden far half of a ring can be grabbed.</summary>
    public bool CanHoverCulledPixels
    {
        // The ring stores the opposite flag: false here means that hover culling is on.
        get => !rings[0].IsCircleHoverCullEnabled;
        set => rings.ForEach(ring => ring.IsCircleHoverCullEnabled = !value);
    }

    public GizmoSnapMode SnapMode
    {
        get => rings[0].RotationSnapMode;
        // The view ring is written once for each axis ring, with the same value each time, so the
        // repetition is harmless.
        set => rings.ForEach(ring => ring.RotationSnapMode = viewRing.RotationSnapMode = value);
    }

    /// <summary>In degrees per pixel.</summary>
    public float DragSensitivity
    {
        get => rings[0].RotationSensitivity;
        set => rings.ForEach(ring => ring.RotationSensitivity = viewRing.RotationSensitivity = value);
    }

    public void SetAxisLineHoverEps(float value) => AxisLineHoverEps = value;
    public void SetAxisTorusHoverEps(float value) => AxisTorusHoverEps = value;
    public void SetCanHoverCulledPixels(bool value) => CanHoverCulledPixels = value;
    public void SetCamRightSnapStep(float value) => CamRightSnapStep = value;
    public void SetCamLookSnapStep(float value) => CamLookSnapStep = value;
    public void SetSnapMode(GizmoSnapMode value) => SnapMode = value;
    public void SetDragSensitivity(float value) => DragSensitivity = value;

    /// <summary>
    /// The index must be 0 to 2, or the list throws. Unlike the shared properties, this changes one
    /// ring only.
    /// </summary>
    public void SetAxisSnapStep(int axisIndex, float step) => rings[axisIndex].RotationSnapStep = step;
    public void ConnectSliderSettings(GizmoPlaneSlider3D slider, int axisIndex) => slider.SharedSettings = rings[axisIndex];
    public void ConnectCamLookSliderSettings(GizmoPlaneSlider2D slider) => slider.SharedSettings = viewRing;
}
