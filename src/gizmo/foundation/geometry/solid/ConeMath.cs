namespace Zarn;

/// <summary>The geometry of a cone that stands on its base center and points along its rotation's up axis.</summary>
public static class ConeMath
{
    /// <summary>The points in <see cref="ConeBaseExtent"/> order.</summary>
    public static List<Vector3> CalcConeBaseExtentPoints(Vector3 coneBaseCenter, float coneBaseRadius, Quaternion coneRotation) =>
        CylinderMath.CalcExtentPoints(coneBaseCenter, coneBaseRadius, coneRotation);

    /// <summary>A ray that passes through the base reports the base, even if it meets the side first.</summary>
    public static bool Raycast(Ray ray, out float t, Vector3 coneBaseCenter, float coneBaseRadius, float coneHeight,
        Quaternion coneRotation, ConeEpsilon epsilon = default)
    {
        t = 0;
        var local = new RigidFrame(coneBaseCenter, coneRotation).ToLocal(ray);
        var boxSize = new Vector3(2 * coneBaseRadius, coneHeight + 2 * epsilon.VertEps, 2 * coneBaseRadius);
        if (!BoxMath.Raycast(local, Vector3.UnitY * coneHeight / 2, boxSize, Quaternion.Identity)) return false;
        if (CircleMath.Raycast(local, out t, Vector3.Zero, coneBaseRadius, Vector3.UnitY)) return true;

        // The double cone x² + z² = (slope · y)² about the tip. Solved from the ray's point nearest to the tip, which keeps the
        // coefficients as small as the cone.
        var slope = coneBaseRadius / coneHeight;
        var weights = new Vector3(1, -slope * slope, 1);
        var tip = Vector3.UnitY * coneHeight;
        var direction = local.Direction;
        var start = Vector3.Dot(tip - local.Origin, direction);
        var origin = local.At(start) - tip;
        if (!MathEx.SolveQuadratic(Vector3.Dot(direction * weights, direction), 2 * Vector3.Dot(origin * weights, direction),
            Vector3.Dot(origin * weights, origin), out var near, out var far)) return false;
        var distance = start + (start + near >= 0 ? near : far);
        if (distance < 0 || !CylinderMath.IsWithinHeight(local.At(distance).Y, coneHeight, epsilon.VertEps)) return false;
        t = distance;
        return true;
    }

    public static bool ContainsPoint(Vector3 point, Vector3 coneBaseCenter, float coneBaseRadius, float coneHeight,
        Quaternion coneRotation, ConeEpsilon epsilon = default)
    {
        var local = new RigidFrame(coneBaseCenter, coneRotation).ToLocal(point);
        var radius = coneBaseRadius * (coneHeight - local.Y) / coneHeight;
        return CylinderMath.IsWithinHeight(local.Y, coneHeight, epsilon.VertEps)
            && local.GetDistanceToSegment(Vector3.Zero, Vector3.UnitY * coneHeight) <= radius + epsilon.HrzEps;
    }
}
