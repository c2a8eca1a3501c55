/*
 * Measures motion along the diagonal between the camera's right and up, and gives all three axes
 * the same factor.
 */
namespace Zarn;

/// <summary>Scales along all axes: up as the pointer moves right or up.</summary>
public sealed class GizmoUniformScaleDrag3D() : GizmoPlaneDrag3D(GizmoDragChannel.Scale)
{
    public record struct WorkData(Vector3 CameraRight, Vector3 CameraUp, Vector3 DragOrigin, float SnapStep);

    WorkData work;
    Ratchet ratchet;
    Growth growth;

    public float TotalScale => TotalDragScale.X;
    public float RelativeScale => RelativeDragScale.X;

    public void SetWorkData(WorkData workData) => work = workData;

    protected override Plane CalculateDragPlane() =>
        PlaneEx.FromNormalAndPoint(Vector3.Cross(work.CameraRight, work.CameraUp), work.DragOrigin);

    /// <summary>
    /// Starts at 1, so motion that adds up to 0.5 gives a factor of 1.5.
    /// </summary>
    protected override void OnSessionBegin() => growth = new(1);
    protected override void OnSessionEnd() => ratchet = default;

    /// <summary>
    /// With perpendicular unit vectors, moving 1 to the right counts as about 0.71, and moving
    /// equally right and down counts as 0.
    /// </summary>
    protected override void CalculateDragValues() =>
        ScaleTo(new(growth.Grow(Along(ref ratchet, (work.CameraRight + work.CameraUp).Normalized(), work.SnapStep))));
}
