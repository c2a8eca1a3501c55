namespace Zarn;

public static class SegmentMath
{
    /// <summary>Tests the segment as a capsule. A hit on the shaft is reported even if a round end is nearer.</summary>
    public static bool Raycast(Ray ray, out float t, Vector3 startPoint, Vector3 endPoint, SegmentEpsilon epsilon = default) =>
        CylinderMath.Raycast(ray, out t, startPoint, endPoint, epsilon.RaycastEps)
        || SphereMath.Raycast(ray, out t, startPoint, epsilon.RaycastEps)
        || SphereMath.Raycast(ray, out t, endPoint, epsilon.RaycastEps);

    public static bool Is3DPointOnSegment(Vector3 point, Vector3 startPoint, Vector3 endPoint, SegmentEpsilon epsilon = default) =>
        point.GetDistanceToSegment(startPoint, endPoint) <= epsilon.PtOnSegmentEps;

    public static bool Is2DPointOnSegment(Vector2 point, Vector2 startPoint, Vector2 endPoint, SegmentEpsilon epsilon = default) =>
        point.GetDistanceToSegment(startPoint, endPoint) <= epsilon.PtOnSegmentEps;

    /// <summary>Projects onto the whole line, so the result may lie beyond the ends.</summary>
    public static Vector3 ProjectPtOnSegment(Vector3 point, Vector3 startPoint, Vector3 endPoint) =>
        point.ProjectOnSegment(startPoint, endPoint);
}
