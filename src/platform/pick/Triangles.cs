using System.Numerics;

namespace Tovix.Platform;

/// <summary>Ray-triangle intersection without tolerances, so that it also works for the tiny triangles of a figure's fingers.</summary>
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
}
