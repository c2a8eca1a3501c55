/*
 * Tests rays and points against a cylinder between two axis points. Raycast takes the wall hit
 * from RaycastNoCaps and then looks for a nearer one on the two end discs. Overloads without a
 * height measure it between the axis points; a height passed in should equal that distance, since
 * the wall is limited by the height but the second cap sits at the second point.
 */
namespace Zarn;

/// <summary>The geometry of a cylinder given by the centers of its two ends and a radius.</summary>
public static class CylinderMath
{
    /// <summary>The points in <see cref="CylinderExtent"/> order.</summary>
    public static List<Vector3> CalcExtentPoints(Vector3 center, float cylinderRadius, Quaternion cylinderRotation) =>
        Flat.CrossPoints(center, cylinderRotation.Right * cylinderRadius, -cylinderRotation.Look * cylinderRadius);

    public static bool Raycast(Ray ray, out float t, Vector3 cylinderAxisPt0, Vector3 cylinderAxisPt1, float cylinderRadius,
        CylinderEpsilon epsilon = default) =>
        Raycast(ray, out t, cylinderAxisPt0, cylinderAxisPt1, cylinderRadius, Vector3.Distance(cylinderAxisPt0, cylinderAxisPt1), epsilon);

    /// <summary>The nearest hit on the wall or on either cap.</summary>
    public static bool Raycast(Ray ray, out float t, Vector3 cylinderAxisPt0, Vector3 cylinderAxisPt1, float cylinderRadius,
        float cylinderHeight, CylinderEpsilon epsilon = default)
    {
        var isHit = RaycastNoCaps(ray, out t, cylinderAxisPt0, cylinderAxisPt1, cylinderRadius, cylinderHeight, epsilon);
        // For a flat cylinder RaycastNoCaps has already failed and set t to 0, so leaving here
        // skips only the caps.
        if (IsFlat(cylinderHeight, epsilon)) return false;
        var axis = Maths.Normal(cylinderAxisPt1 - cylinderAxisPt0);
        // The caps move outward by VertEps and grow by RadiusEps, so that they close the wall at
        // its widened size.
        foreach (var cap in (ReadOnlySpan<Vector3>)[cylinderAxisPt0 - axis * epsilon.VertEps, cylinderAxisPt1 + axis * epsilon.VertEps])
        {
            if (!CircleMath.Raycast(ray, out var toCap, cap, cylinderRadius + epsilon.RadiusEps, axis) || (isHit && t <= toCap)) continue;
            t = toCap;
            isHit = true;
        }
        return isHit;
    }

    public static bool RaycastNoCaps(Ray ray, out float t, Vector3 cylinderAxisPt0, Vector3 cylinderAxisPt1, float cylinderRadius,
        CylinderEpsilon epsilon = default) =>
        RaycastNoCaps(ray, out t, cylinderAxisPt0, cylinderAxisPt1, cylinderRadius, Vector3.Distance(cylinderAxisPt0, cylinderAxisPt1),
            epsilon);

    /// <summary>Tests the ray's first crossing of the wall. A ray that starts inside reports where it leaves.</summary>
    public static bool RaycastNoCaps(Ray ray, out float t, Vector3 cylinderAxisPt0, Vector3 cylinderAxisPt1, float cylinderRadius,
        float cylinderHeight, CylinderEpsilon epsilon = default)
    {
        // Seen along the axis the wall is a circle, which the sphere test solves.
        var axis = Maths.Normal(cylinderAxisPt1 - cylinderAxisPt0);
        // Crossing with the unit axis drops the part along it and keeps the distance from it: with
        // axis Y, an offset of (3, 5, 0) becomes (0, 0, 3). Origin and direction are treated
        // alike, so the t found here also serves the real ray below.
        var across = new Ray(Vector3.Cross(ray.Origin - cylinderAxisPt0, axis), Vector3.Cross(ray.Direction, axis));
        var isHit = SphereMath.Raycast(across, out t, Vector3.Zero, cylinderRadius + epsilon.RadiusEps)
            && !IsFlat(cylinderHeight, epsilon)
            && IsWithinHeight(Vector3.Dot(ray.At(t) - cylinderAxisPt0, axis), cylinderHeight, epsilon.VertEps);
        // The circle test may have found a crossing beyond the ends, whose t must not reach the
        // caller.
        if (!isHit) t = 0;
        return isHit;
    }

    public static bool ContainsPoint(Vector3 point, Vector3 cylinderAxisPt0, Vector3 cylinderAxisPt1, float cylinderRadius,
        CylinderEpsilon epsilon = default) =>
        ContainsPoint(point, cylinderAxisPt0, cylinderAxisPt1, cylinderRadius, Vector3.Distance(cylinderAxisPt0, cylinderAxisPt1), epsilon);

    public static bool ContainsPoint(Vector3 point, Vector3 cylinderAxisPt0, Vector3 cylinderAxisPt1, float cylinderRadius,
        float cylinderHeight, CylinderEpsilon epsilon = default)
    {
        var axis = Maths.Normal(cylinderAxisPt1 - cylinderAxisPt0);
        // For an axis from (0, 0, 0) to (0, 10, 0), the point (3, 4, 0) has along 4 and lies 3
        // from the axis.
        var along = Vector3.Dot(point - cylinderAxisPt0, axis);
        return IsWithinHeight(along, cylinderHeight, epsilon.VertEps)
            && Vector3.Distance(cylinderAxisPt0 + axis * along, point) <= cylinderRadius + epsilon.RadiusEps;
    }

    /// <summary>
    /// Both limits are inclusive: height 10 with vertEps 0.5 accepts -0.5 to 10.5. ConeMath relies
    /// on it too, with heights measured from the base.
    /// </summary>
    internal static bool IsWithinHeight(float along, float height, float vertEps) => along >= -vertEps && along <= height + vertEps;

    /// <summary>
    /// The tolerance counts at both ends, so a cylinder of height 0 can still be hit if VertEps is
    /// large enough.
    /// </summary>
    static bool IsFlat(float height, CylinderEpsilon epsilon) => height + 2 * epsilon.VertEps < 1e-6f;
}
