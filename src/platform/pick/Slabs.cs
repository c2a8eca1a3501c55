using System.Numerics;

namespace Tovix.Platform;

/// <summary>Ray-box intersection by the slab method.</summary>
public static class Slabs
{
    /// <summary>
    /// Computes the distances at which a ray enters and leaves a box. Returns false when it misses or the box is behind it.
    /// </summary>
    public static bool Intersect(in Bounds box, in Ray ray, out float enter, out float leave) =>
        Intersect(box.Min, box.Max, ray.Origin, Inverse(ray.Direction), out enter, out leave);

    public static bool Intersect(Vector3 min, Vector3 max, Vector3 origin, Vector3 inverse, out float enter, out float leave)
    {
        var a = (min - origin) * inverse;
        var b = (max - origin) * inverse;
        var near = Vector3.Min(a, b);
        var far = Vector3.Max(a, b);
        enter = Math.Max(near.X, Math.Max(near.Y, near.Z));
        leave = Math.Min(far.X, Math.Min(far.Y, far.Z));
        return enter <= leave && leave >= 0;
    }

    /// <summary>The reciprocal of a direction, kept finite: 0 × infinity is NaN, which would make rays miss flat boxes.</summary>
    public static Vector3 Inverse(Vector3 direction)
    {
        return new(Reciprocal(direction.X), Reciprocal(direction.Y), Reciprocal(direction.Z));
        static float Reciprocal(float d) => Math.Abs(d) > 1e-18f ? 1 / d : d < 0 ? -1e18f : 1e18f;
    }
}
