/*
 * Builds planes, measures and projects points against them, and picks points from a list by their
 * side and distance. The pickers turn signed distance into a cost for MathEx.IndexOfLowest, return
 * an index, and give -1 when no point qualifies. Distances and projections are true lengths only
 * for a unit normal, which FromNormalAndPoint provides unless the given normal is too short to
 * have a direction.
 */
namespace Zarn;

public static class PlaneEx
{
    const float OnPlaneTolerance = 1e-4f;

    public static Plane FromNormalAndPoint(Vector3 normal, Vector3 point)
    {
        normal = normal.Normalized();
        return new(normal, -normal.Dot(point));
    }

    /// <summary>Positive on the side that the normal points to.</summary>
    public static float GetDistanceToPoint(this Plane plane, Vector3 point) => Plane.DotCoordinate(plane, point);
    public static float GetAbsDistanceToPoint(this Plane plane, Vector3 point) => Math.Abs(plane.GetDistanceToPoint(point));
    /// <summary>
    /// Describes the same plane, with the sign of each distance reversed.
    /// </summary>
    public static Plane InvertNormal(this Plane plane) => new(-plane.Normal, -plane.D);
    public static Vector3 ProjectPoint(this Plane plane, Vector3 pt) => pt - plane.Normal * plane.GetDistanceToPoint(pt);
    public static List<Vector3> ProjectAllPoints(this Plane plane, IEnumerable<Vector3>? points) =>
        [.. (points ?? []).Select(point => plane.ProjectPoint(point))];

    /// <summary>A ray that is parallel to the plane or starts on it misses.</summary>
    public static bool Raycast(this Plane plane, Ray ray, out float t) => Flat.Meets(ray, plane.Normal * -plane.D, plane.Normal, out t);

    /// <summary>
    /// Negated distances make the furthest point the cheapest: distances 1, 3 and -2 become -1, -3
    /// and null, so index 1 wins. Points on the plane do not qualify.
    /// </summary>
    public static int GetFurthestPtInFront(this Plane plane, IReadOnlyList<Vector3> points) =>
        MathEx.IndexOfLowest(points, plane, static (point, plane) => plane.GetDistanceToPoint(point) is > 0 and var d ? -d : null);

    public static int GetClosestPtInFront(this Plane plane, IReadOnlyList<Vector3> points) =>
        MathEx.IndexOfLowest(points, plane, static (point, plane) => plane.GetDistanceToPoint(point) is > 0 and var d ? d : null);

    public static int GetFurthestPtBehind(this Plane plane, IReadOnlyList<Vector3> points) =>
        plane.InvertNormal().GetFurthestPtInFront(points);

    /// <summary>Of several points on the plane, the last one wins.</summary>
    public static int GetClosestPtInFrontOrOnPlane(this Plane plane, IReadOnlyList<Vector3> points)
    {
        // A point within the tolerance on either side beats one in front, however close that one
        // is.
        for (var i = points.Count - 1; i >= 0; i--)
            if (plane.GetAbsDistanceToPoint(points[i]) < OnPlaneTolerance) return i;
        return plane.GetClosestPtInFront(points);
    }

    /// <summary>The plane that contains the axis and faces the camera as far as it can.</summary>
    public static Plane GetCameraFacingAxisSlicePlane(Vector3 axisOrigin, Vector3 axis, Camera camera)
    {
        var view = camera.Transform;
        // A view along the axis would make the cross product below vanish, so the camera's right
        // vector steps in. The alignment check expects a unit axis.
        var reference = view.Forward.IsAligned(axis, checkSameDirection: false) ? view.Right : view.Forward;
        var side = Vector3.Cross(reference, axis).Normalized();
        // Crossing with the axis again gives a normal perpendicular to it, so the plane contains
        // the axis. The normal opposes the part of the reference that is perpendicular to the
        // axis.
        return FromNormalAndPoint(Vector3.Cross(side, axis), axisOrigin);
    }
}
