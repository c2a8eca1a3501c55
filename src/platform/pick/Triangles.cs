using System.Numerics;

namespace Tovix.Platform;

/// <summary>Triangle intersections without tolerances, so that they also work for the tiny triangles of a figure's fingers.</summary>
public static class Triangles
{
    /// <summary>
    /// Möller-Trumbore intersection. Returns true and updates <paramref name="distance"/> when the hit is closer than it.
    /// </summary>
    public static bool Raycast(Vector3 a, Vector3 b, Vector3 c, in Ray ray, bool twoSided, ref float distance)
    {
        var ab = b - a;
        var ac = c - a;
        var p = Vector3.Cross(ray.Direction, ac);
        var determinant = Vector3.Dot(ab, p);   // Front faces are clockwise, so this is positive from the front.
        if (twoSided ? determinant == 0 : determinant <= 0) return false;
        var toOrigin = ray.Origin - a;
        var u = Vector3.Dot(toOrigin, p) / determinant;
        if (!(u >= 0 && u <= 1)) return false;
        var q = Vector3.Cross(toOrigin, ab);
        var v = Vector3.Dot(ray.Direction, q) / determinant;
        if (!(v >= 0 && u + v <= 1)) return false;
        var t = Vector3.Dot(ac, q) / determinant;
        if (!(t > 0 && t < distance)) return false;
        distance = t;
        return true;
    }

    /// <summary>The separating axis test against a box that is centred at the origin and aligned with the axes.</summary>
    public static bool TouchesBox(Vector3 a, Vector3 b, Vector3 c, Vector3 boxExtents)
    {
        foreach (var axis in (ReadOnlySpan<Vector3>)[Vector3.UnitX, Vector3.UnitY, Vector3.UnitZ])
        {
            if (Separates(axis) || Separates(Vector3.Cross(axis, b - a)) || Separates(Vector3.Cross(axis, c - b))
                || Separates(Vector3.Cross(axis, a - c))) return false;
        }
        return !Separates(Vector3.Cross(b - a, c - a));

        bool Separates(Vector3 axis)
        {
            var along = new Vector3(Vector3.Dot(axis, a), Vector3.Dot(axis, b), Vector3.Dot(axis, c));
            var reach = new Vector3(Vector3.Dot(boxExtents, Vector3.Abs(axis)));
            return Vector3.GreaterThanAll(along, reach) || Vector3.LessThanAll(along, -reach);
        }
    }
}
