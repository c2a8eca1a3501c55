/*
 * Adds vertex snapping, offset snapping and drag sensitivity to the axis sliders and planes that
 * the base class keeps.
 */
namespace Zarn;

public sealed class MoveGizmoSettings3D : AxisSlidersSettings3D
{
    public GizmoObjectVertexSnapSettings VertexSnapSettings { get; } = new();

    public override float DragSensitivity
    {
        get => sliders.First.OffsetSensitivity;
        set
        {
            sliders.Each(s => s.OffsetSensitivity = value);
            planes.ForEach(p => p.OffsetSensitivity = value);
        }
    }

    internal override void CopyFrom(Settings source)
    {
        // The vertex snap settings are a nested object behind a get-only property, so they are
        // transferred by hand. The cast throws unless the source is of this type.
        base.CopyFrom(source);
        ((MoveGizmoSettings3D)source).VertexSnapSettings.Transfer(VertexSnapSettings);
    }

    private protected override float GetSnapStep(int axisIndex) => sliders[axisIndex, AxisSign.Positive].OffsetSnapStep;

    private protected override void SetSnapStep(int axisIndex, float step)
    {
        // An axis serves one plane as right and another as up, so both must follow.
        sliders.Each(axisIndex, s => s.OffsetSnapStep = step);
        PlaneWithRight(axisIndex).OffsetSnapStepRight = step;
        PlaneWithUp(axisIndex).OffsetSnapStepUp = step;
    }
}
