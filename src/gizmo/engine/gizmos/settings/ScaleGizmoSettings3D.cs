/*
 * Keeps the snap steps and sensitivity of a 3D scale gizmo on the axis sliders and planes of the
 * base class. Only the uniform step is stored here, since it belongs to no single axis or plane.
 */
namespace Zarn;

public sealed class ScaleGizmoSettings3D : AxisSlidersSettings3D
{
    /// <summary>
    /// Runs after the base constructor, when the sliders already exist.
    /// </summary>
    public ScaleGizmoSettings3D() => DragSensitivity = 0.6f;

    /// <summary>Covers the sliders and the mid cap, but not the triangles.</summary>
    public override float DragSensitivity { get => sliders.First.ScaleSensitivity; set => sliders.Each(s => s.ScaleSensitivity = value); }
    public float UniformSnapStep { get; set => Set(ref field, value, least: 1e-4f); } = 0.1f;
    /// <summary>
    /// Planes are ordered XY, YZ, ZX. This proportional step is separate from the per-axis steps
    /// that SetSnapStep writes to the same planes.
    /// </summary>
    public float XYSnapStep { get => planes[0].ProportionalScaleSnapStep; set => planes[0].ProportionalScaleSnapStep = value; }
    public float YZSnapStep { get => planes[1].ProportionalScaleSnapStep; set => planes[1].ProportionalScaleSnapStep = value; }
    public float ZXSnapStep { get => planes[2].ProportionalScaleSnapStep; set => planes[2].ProportionalScaleSnapStep = value; }

    public void SetUniformScaleSnapStep(float value) => UniformSnapStep = value;

    private protected override float GetSnapStep(int axisIndex) => sliders[axisIndex, AxisSign.Positive].ScaleSnapStep;

    private protected override void SetSnapStep(int axisIndex, float step)
    {
        sliders.Each(axisIndex, s => s.ScaleSnapStep = step);
        // The two planes that share this axis must snap by the same step as its sliders.
        PlaneWithRight(axisIndex).ScaleSnapStepRight = step;
        PlaneWithUp(axisIndex).ScaleSnapStepUp = step;
    }
}
