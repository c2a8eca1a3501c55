/*
 * Turns motion along one axis into a scale factor for that axis and leaves the other two at 1. Set
 * the work data before the drag begins, since the plane and the starting scale are taken from it
 * then.
 */
namespace Zarn;

/// <summary>Scales along one axis.</summary>
public sealed class GizmoSglAxisScaleDrag3D() : GizmoPlaneDrag3D(GizmoDragChannel.Scale)
{
    public record struct WorkData(int AxisIndex, Vector3 DragOrigin, Vector3 Axis, float SnapStep, float EntityScale);

    WorkData work;
    Ratchet ratchet;
    Growth growth;

    public int AxisIndex => work.AxisIndex;
    public float TotalScale => TotalDragScale[AxisIndex];
    public float RelativeScale => RelativeDragScale[AxisIndex];

    public void SetWorkData(WorkData workData) => work = workData;

    protected override Plane CalculateDragPlane() => PlaneEx.GetCameraFacingAxisSlicePlane(work.DragOrigin, work.Axis, TargetCamera);
    /// <summary>
    /// With an EntityScale of 2, motion of 1 gives a factor of (2 + 1) / 2 = 1.5.
    /// </summary>
    protected override void OnSessionBegin() => growth = new(work.EntityScale);
    protected override void OnSessionEnd() => ratchet = default;

    protected override void CalculateDragValues() =>
        ScaleTo(Vector3.One.WithElement(AxisIndex, growth.Grow(Along(ref ratchet, work.Axis, work.SnapStep))));
}
