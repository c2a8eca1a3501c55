namespace Zarn;

/// <summary>The geometry of a ring about its rotation's up axis. Rays test both kinds of torus as a washer with square edges.</summary>
public static class TorusMath
{
    public static float CalcSphereRadius(float torusCoreRadius, float torusTubeRadius) => torusCoreRadius + torusTubeRadius;

    public static AABB CalcCylModelAABB(float torusCoreRadius, float torusHrzRadius, float torusVertRadius)
    {
        var outerRadius = torusCoreRadius + torusHrzRadius;
        return new(Vector3.Zero, new Vector3(outerRadius, torusVertRadius, outerRadius) * 2);
    }

    public static AABB CalcCylAABB(Vector3 torusCenter, float torusCoreRadius, float torusHrzRadius, float torusVertRadius,
        Quaternion torusRotation) =>
        CalcCylModelAABB(torusCoreRadius, torusHrzRadius, torusVertRadius)
            .Transformed(Maths.Compose(torusCenter, torusRotation, Vector3.One));

    /// <summary>The points in <see cref="TorusExtent"/> order.</summary>
    public static List<Vector3> Calc3DHrzExtentPoints(Vector3 torusCenter, float torusCoreRadius, float torusTubeRadius,
        Quaternion torusRotation)
    {
        var radius = CalcSphereRadius(torusCoreRadius, torusTubeRadius);
        return Flat.CrossPoints(torusCenter, -torusRotation.Right * radius, torusRotation.Look * radius);
    }

    public static bool Raycast(Ray ray, out float t, Vector3 torusCenter, float torusCoreRadius, float torusTubeRadius,
        Quaternion torusRotation, TorusEpsilon epsilon = default)
    {
        var tubeRadius = torusTubeRadius + epsilon.TubeRadiusEps;
        return RaycastCylindrical(ray, out t, torusCenter, torusCoreRadius, tubeRadius, tubeRadius, torusRotation);
    }

    public static bool RaycastCylindrical(Ray ray, out float t, Vector3 torusCenter, float torusCoreRadius, float torusHrzRadius,
        float torusVertRadius, Quaternion torusRotation, TorusEpsilon epsilon = default)
    {
        var local = new RigidFrame(torusCenter, torusRotation).ToLocal(ray);
        var top = Vector3.UnitY * (torusVertRadius + epsilon.CylVertRadius);
        var halfWidth = torusHrzRadius + epsilon.CylHrzRadius;
        var holeRadius = torusCoreRadius - halfWidth;
        if (!CylinderMath.Raycast(local, out t, -top, top, torusCoreRadius + halfWidth)) return false;
        var entry = local.At(t);
        if (float.Hypot(entry.X, entry.Z) >= holeRadius) return true;

        // A ray from inside the outer cylinder has passed the hole's wall before, if at all.
        if (CylinderMath.ContainsPoint(local.Origin, -top, top, torusCoreRadius + halfWidth))
            return CylinderMath.RaycastNoCaps(local, out t, -top, top, holeRadius);

        // The ray came in over the hole, and can still hit the hole's wall.
        var isHit = CylinderMath.RaycastNoCaps(local with { Origin = entry }, out var toWall, -top, top, holeRadius);
        t = isHit ? t + toWall : 0;
        return isHit;
    }
}
