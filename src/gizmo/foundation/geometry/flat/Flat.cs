namespace Zarn;

/// <summary>
/// What the tests of flat shapes have in common. A ray hits such a shape if it meets the plane inside the shape, or if it grazes the
/// plane and hits a thick body that stands in for the shape, so that a handle seen edge-on can still be taken.
/// </summary>
static class Flat
{
    /// <summary>Where the ray meets a plane. A ray that starts on the plane does not meet it.</summary>
    public static bool Meets(Ray ray, Vector3 pointOnPlane, Vector3 normal, out float t)
    {
        t = ray.ToPlane(pointOnPlane, normal) ?? 0;
        return t > 0;
    }

    /// <summary>Whether the thick body applies. It forgets the distance of the failed plane test.</summary>
    public static bool Grazes(Ray ray, Vector3 normal, float extrudeEps, out float t)
    {
        t = 0;
        return extrudeEps != 0 && Math.Abs(Vector3.Dot(ray.Direction, normal)) < ExtrudeEpsThreshold.Get;
    }

    public static bool IsOffPlane(Vector3 point, Vector3 pointOnPlane, Vector3 normal, float extrudeEps) =>
        Math.Abs(Vector3.Dot(point - pointOnPlane, normal)) > extrudeEps;

    public static bool IsOnRing(Vector3 point, Vector3 center, float radius, float wireEps) =>
        Math.Abs(Vector3.Distance(point, center) - radius) <= wireEps;

    /// <summary>The ends of a cross: center + first, + second, − first, − second.</summary>
    public static List<Vector3> CrossPoints(Vector3 center, Vector3 first, Vector3 second) =>
        [center + first, center + second, center - first, center - second];

    /// <summary>Screen geometry is computed as world geometry at z = 0; this takes the result back.</summary>
    public static List<Vector2> Drop(List<Vector3> points) => points.ConvertAll(point => point.AsVector2());
}
