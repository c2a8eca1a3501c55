using System.Numerics;

namespace Tovix.Platform;

static class Slabs
{
    /// <summary>Where the line enters and leaves a box; false when it misses or the box lies behind.</summary>
    public static bool Cross(in Bounds box, in Ray ray, out float enter, out float leave) =>
        Cross(box.Min, box.Max, ray.Origin, Inverse(ray.Direction), out enter, out leave);

    public static bool Cross(Vector3 min, Vector3 max, Vector3 origin, Vector3 inverse, out float enter, out float leave)
    {
        var (a, b) = ((min - origin) * inverse, (max - origin) * inverse);
        var (near, far) = (Vector3.Min(a, b), Vector3.Max(a, b));
        enter = Math.Max(near.X, Math.Max(near.Y, near.Z));
        leave = Math.Min(far.X, Math.Min(far.Y, far.Z));
        return enter <= leave && leave >= 0;
    }

    /// <summary>Large instead of endless along an axis, or 0 × infinity would make a hole in flat boxes.</summary>
    public static Vector3 Inverse(Vector3 direction)
    {
        return new(One(direction.X), One(direction.Y), One(direction.Z));
        static float One(float d) => Math.Abs(d) > 1e-18f ? 1 / d : d < 0 ? -1e18f : 1e18f;
    }
}
