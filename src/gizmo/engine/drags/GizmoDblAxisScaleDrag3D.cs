/*
 * Turns a pointer drag along the diagonal of two axes into one scale factor for both. The work
 * data must be set before the drag plane is calculated; growth restarts at each session's begin
 * and the ratchet is cleared at its end.
 */
namespace Zarn;

/// <summary>Scales along two axes by the same factor, as the pointer moves along their diagonal.</summary>
public sealed class GizmoDblAxisScaleDrag3D() : GizmoPlaneDrag3D(GizmoDragChannel.Scale)
{
    public record struct WorkData(int AxisIndex0, int AxisIndex1, Vector3 DragOrigin, Vector3 Axis0, Vector3 Axis1, float SnapStep);

    WorkData work;
    Ratchet ratchet;
    Growth growth;

    public int AxisIndex0 => work.AxisIndex0;
    public int AxisIndex1 => work.AxisIndex1;
    public float TotalScale0 => TotalDragScale[AxisIndex0];
    public float TotalScale1 => TotalDragScale[AxisIndex1];
    public float RelativeScale0 => RelativeDragScale[AxisIndex0];
    public float RelativeScale1 => RelativeDragScale[AxisIndex1];

    public void SetWorkData(WorkData workData) => work = workData;

    protected override Plane CalculateDragPlane() => PlaneEx.FromNormalAndPoint(Vector3.Cross(work.Axis0, work.Axis1), work.DragOrigin);
    protected override void OnSessionBegin() => growth = new(1);
    protected override void OnSessionEnd() => ratchet = default;

    protected override void CalculateDragValues()
    {
        // Normalizing the diagonal keeps its length out of the measured distance.
        var total = growth.Grow(Along(ref ratchet, (work.Axis0 + work.Axis1).Normalized(), work.SnapStep));
        // The third axis keeps a factor of 1: with indices 0 and 2 and a total of 1.5, the result
        // is (1.5, 1, 1.5).
        ScaleTo(Vector3.One.WithElement(AxisIndex0, total).WithElement(AxisIndex1, total));
    }
}
