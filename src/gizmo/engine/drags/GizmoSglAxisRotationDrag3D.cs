namespace Zarn;

/// <summary>Turns about one axis, as the pointer moves along the ring's tangent at the point where it was picked.</summary>
public sealed class GizmoSglAxisRotationDrag3D() : GizmoScreenDrag(GizmoDragChannel.Rotation)
{
    public record struct WorkData(Vector3 RotationPlanePos, Vector3 Axis, GizmoSnapMode SnapMode, float SnapStep);

    WorkData work;
    Turning turning;
    Vector2 screenTangent;

    /// <summary>In degrees.</summary>
    public float TotalRotation => turning.Total;
    public float RelativeRotation => turning.Relative;
    public Plane RotationPlane => PlaneEx.FromNormalAndPoint(work.Axis, work.RotationPlanePos);

    public void SetWorkData(WorkData workData) => work = workData;

    protected override void OnSessionBegin()
    {
        var camera = TargetCamera;
        var ray = Device.GetRay(camera);
        var plane = RotationPlane;
        var approach = plane.Normal.Dot(ray.Direction);
        var isEdgeOn = Math.Abs(approach) < ExtrudeEpsThreshold.Get;
        // Not Plane.Raycast: screen rings lie on the near plane, where the ray starts.
        var picked = isEdgeOn ? work.RotationPlanePos : ray.At(-plane.GetDistanceToPoint(ray.Origin) / approach);
        // A ring seen edge-on is taken at its point nearest to the camera.
        var outward = isEdgeOn ? -ray.Direction : picked - work.RotationPlanePos;
        // Short enough to stay in front of the camera.
        var tangent = Vector3.Cross(plane.Normal, outward).Normalized() * camera.GetPointZDistance(picked) / 2;
        screenTangent = Vector3Ex.ConvertDirTo2D(picked, picked + tangent, camera).Normalized();
    }

    protected override void CalculateDragValues() =>
        RotateBy(turning.Turn(DegreesAlong(screenTangent), work.Axis, work.SnapStep, CanSnap(), work.SnapMode));

    protected override void OnSessionEnd() => turning = default;
}
