/*
 * Turns pointer movement along two screen axes into rotations about two axes, then reports their
 * product as one step. Each axis keeps its own Turning state, which is cleared when the session
 * ends.
 */
namespace Zarn;

/// <summary>Turns about two axes, each driven by one screen axis.</summary>
public sealed class GizmoDblAxisRotationDrag3D() : GizmoScreenDrag(GizmoDragChannel.Rotation)
{
    public record struct WorkData(
        Vector2 ScreenAxis0, Vector2 ScreenAxis1, Vector3 Axis0, Vector3 Axis1, GizmoSnapMode SnapMode, float SnapStep0, float SnapStep1);

    WorkData work;
    Turning first;
    Turning second;

    /// <summary>In degrees.</summary>
    public float TotalRotation0 => first.Total;
    public float TotalRotation1 => second.Total;
    public float RelativeRotation0 => first.Relative;
    public float RelativeRotation1 => second.Relative;

    public void SetWorkData(WorkData workData) => work = workData;

    /// <summary>
    /// The right factor acts first, so the turn about Axis0 is applied before the one about Axis1;
    /// swapping them would generally give a different result.
    /// </summary>
    protected override void CalculateDragValues() => RotateBy(
        second.Turn(DegreesAlong(work.ScreenAxis1), work.Axis1, work.SnapStep1, CanSnap(), work.SnapMode)
        * first.Turn(DegreesAlong(work.ScreenAxis0), work.Axis0, work.SnapStep0, CanSnap(), work.SnapMode));

    protected override void OnSessionEnd() => first = second = default;
}
