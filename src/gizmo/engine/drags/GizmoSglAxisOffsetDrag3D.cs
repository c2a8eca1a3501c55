/*
 * Projects the pointer's motion on the drag plane onto the axis and moves by the result.
 */
namespace Zarn;

/// <summary>Moves along one axis.</summary>
public sealed class GizmoSglAxisOffsetDrag3D() : GizmoPlaneDrag3D(GizmoDragChannel.Offset)
{
    public record struct WorkData(Vector3 DragOrigin, Vector3 Axis, float SnapStep);

    WorkData work;
    Ratchet ratchet;

    public void SetWorkData(WorkData workData) => work = workData;

    protected override Plane CalculateDragPlane() => PlaneEx.GetCameraFacingAxisSlicePlane(work.DragOrigin, work.Axis, TargetCamera);
    protected override void CalculateDragValues() => MoveBy(work.Axis * Along(ref ratchet, work.Axis, work.SnapStep));
    /// <summary>
    /// Drops motion still short of a whole step, so it cannot add to the next drag.
    /// </summary>
    protected override void OnSessionEnd() => ratchet = default;
}
