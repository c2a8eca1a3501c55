namespace Zarn;

public static class SphereMath
{
    /// <summary>The points in <see cref="SphereRightUpExtent"/> order.</summary>
    public static List<Vector3> CalcRightUpExtents(Vector3 sphereCenter, float sphereRadius, Vector3 right, Vector3 up) =>
        Flat.CrossPoints(sphereCenter, -right * sphereRadius, up * sphereRadius);

    public static bool Raycast(Ray ray, Vector3 sphereCenter, float sphereRadius, SphereEpsilon epsilon = default) =>
        Raycast(ray, out _, out _, sphereCenter, sphereRadius, epsilon);

    /// <summary>A ray that starts inside reports where it leaves.</summary>
    public static bool Raycast(Ray ray, out float t, Vector3 sphereCenter, float sphereRadius, SphereEpsilon epsilon = default) =>
        Raycast(ray, out t, out _, sphereCenter, sphereRadius, epsilon);

    /// <summary>Both crossings, nearest first. They are equal for a ray that starts inside.</summary>
    public static bool Raycast(Ray ray, out float t0, out float t1, Vector3 sphereCenter, float sphereRadius,
        SphereEpsilon epsilon = default)
    {
        t0 = 0;
        t1 = 0;
        var speedSquared = ray.Direction.LengthSquared();
        if (speedSquared == 0) return false;

        // Measured from the closest approach: the plain quadratic subtracts two large squares and loses small, distant spheres.
        var radius = sphereRadius + epsilon.RadiusEps;
        var toCenter = sphereCenter - ray.Origin;
        var closest = Vector3.Dot(toCenter, ray.Direction) / speedSquared;
        var halfChordSquared = radius * radius - (toCenter - ray.Direction * closest).LengthSquared();
        if (!(halfChordSquared >= 0)) return false;   // NaN included
        var halfChord = MathF.Sqrt(halfChordSquared / speedSquared);
        if (closest + halfChord < 0) return false;
        t1 = closest + halfChord;
        t0 = closest >= halfChord ? closest - halfChord : t1;
        return true;
    }

    public static bool ContainsPoint(Vector3 point, Vector3 sphereCenter, float sphereRadius, SphereEpsilon epsilon = default)
    {
        var radius = sphereRadius + epsilon.RadiusEps;
        return Vector3.DistanceSquared(point, sphereCenter) <= radius * radius;
    }
}
