/*
 * Turns a pointer drag into an offset within the plane of two axes, by adding a separately snapped
 * step along each. SetWorkData has to supply the axes before the drag plane is calculated from
 * them.
 */
namespace Zarn;

/// <summary>Moves in the plane of two axes.</summary>
public sealed class GizmoDblAxisOffsetDrag3D() : GizmoPlaneDrag3D(GizmoDragChannel.Offset)
{
    public record struct WorkData(Vector3 DragOrigin, Vector3 Axis0, Vector3 Axis1, float SnapStep0, float SnapStep1);

    WorkData work;
    Ratchet first;
    Ratchet second;

    public void SetWorkData(WorkData workData) => work = workData;

    /// <summary>
    /// The axes must not be parallel, or their cross product is zero and gives no normal.
    /// </summary>
    protected override Plane CalculateDragPlane() => PlaneEx.FromNormalAndPoint(Vector3.Cross(work.Axis0, work.Axis1), work.DragOrigin);

    protected override void CalculateDragValues() =>
        MoveBy(work.Axis0 * Along(ref first, work.Axis0, work.SnapStep0) + work.Axis1 * Along(ref second, work.Axis1, work.SnapStep1));

    protected override void OnSessionEnd() => first = second = default;
}
