/*
 * Holds one settings object for each signed axis of a 2D move gizmo and one for its square, and
 * hands them to the sliders. A setter writes a value to the objects it concerns, while a getter
 * reads it back from a single one of them. The answer therefore speaks for the rest only while
 * nobody changes one object directly through the Get methods.
 */
namespace Zarn;

public sealed class MoveGizmoSettings2D : Settings
{
    readonly PerAxis<GizmoLineSlider2DSettings> sliders = new(() => new(), dimensions: 2);
    readonly GizmoPlaneSlider2DSettings square = new();

    public float LineSliderHoverEps { get => sliders.First.LineHoverEps; set => sliders.Each(s => s.LineHoverEps = value); }
    public float BoxSliderHoverEps { get => sliders.First.BoxHoverEps; set => sliders.Each(s => s.BoxHoverEps = value); }

    public float XSnapStep
    {
        get => square.OffsetSnapStepRight;
        // The chained assignment passes the same value to the square too, which is simply repeated
        // for each slider of axis 0.
        set => sliders.Each(0, s => s.OffsetSnapStep = square.OffsetSnapStepRight = value);
    }

    public float YSnapStep
    {
        get => square.OffsetSnapStepUp;
        set => sliders.Each(1, s => s.OffsetSnapStep = square.OffsetSnapStepUp = value);
    }

    public float DragSensitivity
    {
        get => square.OffsetSensitivity;
        // Reaches the square as well, so lines and square drag alike.
        set => sliders.Each(s => s.OffsetSensitivity = square.OffsetSensitivity = value);
    }

    public void SetXSnapStep(float value) => XSnapStep = value;
    public void SetYSnapStep(float value) => YSnapStep = value;
    public void SetDragSensitivity(float value) => DragSensitivity = value;

    public GizmoLineSlider2DSettings GetSliderSettings(int axisIndex, AxisSign sign) => sliders[axisIndex, sign];
    public GizmoPlaneSlider2DSettings GetDblSliderSettings() => square;
    public void ConnectDblSliderSettings(GizmoPlaneSlider2D slider) => slider.SharedSettings = square;

    public void ConnectSliderSettings(GizmoLineSlider2D slider, int axisIndex, AxisSign sign) =>
        slider.SharedSettings = sliders[axisIndex, sign];
}
