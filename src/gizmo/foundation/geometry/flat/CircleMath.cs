/*
 * Computes extent points, boxes and hit tests for circles. The ray tests first intersect the plane
 * and measure how far the hit is from the center; if that fails, Grazes tries a thin cylinder in
 * place of the disc. Most screen geometry is lifted to z = 0 to reuse the 3D code.
 */
namespace Zarn;

public static class CircleMath
{
    /// <summary>The top, right, bottom and left points.</summary>
    public static List<Vector3> Calc3DExtentPoints(Vector3 circleCenter, float circleRadius, Quaternion circleRotation) =>
        Flat.CrossPoints(circleCenter, circleRotation.Up * circleRadius, circleRotation.Right * circleRadius);

    public static List<Vector2> Calc2DExtentPoints(Vector2 circleCenter, float circleRadius, float degreeCircleRotation) =>
        Flat.Drop(Calc3DExtentPoints(circleCenter.ToVector3(), circleRadius, RotationAxes.OnScreen(degreeCircleRotation)));

    /// <summary>
    /// When the plane hit lies outside the disc, Grazes overwrites t, so the rejected distance is
    /// not returned.
    /// </summary>
    public static bool Raycast(Ray ray, out float t, Vector3 circleCenter, float circleRadius, Vector3 circleNormal,
        CircleEpsilon epsilon = default) =>
        (Flat.Meets(ray, circleCenter, circleNormal, out t)
            && Vector3.Distance(ray.At(t), circleCenter) <= circleRadius + epsilon.RadiusEps)
        || Grazes(ray, out t, circleCenter, circleRadius + epsilon.RadiusEps, circleNormal, epsilon);

    /// <summary>A grazing ray is tested against the whole disc.</summary>
    public static bool RaycastWire(Ray ray, out float t, Vector3 circleCenter, float circleRadius, Vector3 circleNormal,
        CircleEpsilon epsilon = default) =>
        (Flat.Meets(ray, circleCenter, circleNormal, out t) && Flat.IsOnRing(ray.At(t), circleCenter, circleRadius, epsilon.WireEps))
        || Grazes(ray, out t, circleCenter, circleRadius + epsilon.WireEps, circleNormal, epsilon);

    /// <summary>Without the plane check, this tests an endless cylinder.</summary>
    public static bool Contains3DPoint(Vector3 point, bool checkOnPlane, Vector3 circleCenter, float circleRadius, Vector3 circleNormal,
        CircleEpsilon epsilon = default)
    {
        // The cross product below measures the distance from the axis only with a unit normal; one
        // of length 2 would double it.
        circleNormal = circleNormal.Normalized();
        return !(checkOnPlane && Flat.IsOffPlane(point, circleCenter, circleNormal, epsilon.ExtrudeEps))
            && Vector3.Cross(point - circleCenter, circleNormal).Length() <= circleRadius + epsilon.RadiusEps;
    }

    public static bool Contains2DPoint(Vector2 point, Vector2 circleCenter, float circleRadius, CircleEpsilon epsilon = default) =>
        Vector2.Distance(point, circleCenter) <= circleRadius + epsilon.RadiusEps;

    /// <summary>
    /// Accepts both sides of the curve: radius 5 with WireEps 0.5 takes distances from 4.5 to 5.5.
    /// </summary>
    public static bool Is2DPointOnBorder(Vector2 point, Vector2 circleCenter, float circleRadius, CircleEpsilon epsilon = default) =>
        Flat.IsOnRing(point.ToVector3(), circleCenter.ToVector3(), circleRadius, epsilon.WireEps);

    /// <summary>The tight box around a circle.</summary>
    internal static AABB CalcAABB(Vector3 center, float radius, Quaternion rotation)
    {
        var right = rotation.Right;
        var up = rotation.Up;
        // Along each world axis the circle reaches radius * sqrt(right² + up²), taken per
        // component. Tilted 45 degrees about X, radius 1 gives a box of about 2 by 1.41 by 1.41.
        return new(center, Vector3.SquareRoot(right * right + up * up) * radius * 2);
    }

    static bool Grazes(Ray ray, out float t, Vector3 center, float radius, Vector3 normal, CircleEpsilon epsilon)
    {
        normal = normal.Normalized();
        // The cylinder extends ExtrudeEps to both sides of the disc, and its test sets t anew.
        return Flat.Grazes(ray, normal, epsilon.ExtrudeEps, out t)
            && CylinderMath.Raycast(ray, out t, center - normal * epsilon.ExtrudeEps, center + normal * epsilon.ExtrudeEps, radius);
    }
}
