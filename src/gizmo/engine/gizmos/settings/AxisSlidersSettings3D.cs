/*
 * Holds one settings object per line slider and one per plane slider, and offers them both as a
 * whole and one by one. The hover tolerances are written to all line sliders and read from the
 * first. Snap steps go through GetSnapStep and SetSnapStep, which a derived class implements for
 * its own kind of drag, with PlaneWithRight and PlaneWithUp to find the two planes that contain an
 * axis. The Connect methods hand the stored objects to the sliders.
 */
namespace Zarn;

/// <summary>What the settings of the move and scale gizmos have in common. They differ in which drag's values they cover.</summary>
public abstract class AxisSlidersSettings3D : Settings
{
    /// <summary>
    /// The factory gives each signed axis a settings object of its own, so one slider can be tuned
    /// without the others.
    /// </summary>
    private protected readonly PerAxis<GizmoLineSlider3DSettings> sliders = new(() => new());
    private protected readonly List<GizmoPlaneSlider3DSettings> planes = [new(), new(), new()];

    /// <summary>
    /// The planes start with no extra hover margin. The LineSliderHoverEps group below concerns the
    /// line sliders and does not touch them.
    /// </summary>
    private protected AxisSlidersSettings3D() => planes.ForEach(p => p.AreaHoverEps = p.BorderLineHoverEps = p.BorderBoxHoverEps = 0);

    public float LineSliderHoverEps { get => sliders.First.LineHoverEps; set => sliders.Each(s => s.LineHoverEps = value); }
    public float BoxSliderHoverEps { get => sliders.First.BoxHoverEps; set => sliders.Each(s => s.BoxHoverEps = value); }
    public float CylinderSliderHoverEps { get => sliders.First.CylinderHoverEps; set => sliders.Each(s => s.CylinderHoverEps = value); }
    public float XSnapStep { get => GetSnapStep(0); set => SetSnapStep(0, value); }
    public float YSnapStep { get => GetSnapStep(1); set => SetSnapStep(1, value); }
    public float ZSnapStep { get => GetSnapStep(2); set => SetSnapStep(2, value); }
    public abstract float DragSensitivity { get; set; }

    public void SetXSnapStep(float value) => XSnapStep = value;
    public void SetYSnapStep(float value) => YSnapStep = value;
    public void SetZSnapStep(float value) => ZSnapStep = value;
    public void SetDragSensitivity(float value) => DragSensitivity = value;

    public GizmoLineSlider3DSettings GetSglSliderSettings(int axisIndex, AxisSign sign) => sliders[axisIndex, sign];
    /// <summary>
    /// The id is used directly as the index, so its values have to follow the order of the planes
    /// list.
    /// </summary>
    public GizmoPlaneSlider3DSettings GetDblSliderSettings(PlaneId planeId) => planes[(int)planeId];
    public void ConnectDblSliderSettings(GizmoPlaneSlider3D slider, PlaneId planeId) => slider.SharedSettings = planes[(int)planeId];

    public void ConnectSliderSettings(GizmoLineSlider3D slider, int axisIndex, AxisSign sign) =>
        slider.SharedSettings = sliders[axisIndex, sign];

    private protected abstract float GetSnapStep(int axisIndex);
    private protected abstract void SetSnapStep(int axisIndex, float step);

    // The planes are XY, YZ and ZX. Right is a plane's first axis, and up its second.
    private protected GizmoPlaneSlider3DSettings PlaneWithRight(int axisIndex) => planes[axisIndex];
    /// <summary>
    /// X is the second axis of ZX: (0 + 2) % 3 = 2. For Y it gives 0, which is XY, and for Z it
    /// gives 1, which is YZ. Adding 2 instead of subtracting 1 keeps the index from turning
    /// negative for X.
    /// </summary>
    private protected GizmoPlaneSlider3DSettings PlaneWithUp(int axisIndex) => planes[(axisIndex + 2) % 3];
}
