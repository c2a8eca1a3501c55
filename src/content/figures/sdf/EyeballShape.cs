using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>
/// The cone from an eye's centre through an outline on the eyeball. The outline is flat: its points are degrees to the side and up from the
/// gaze, which is +z.
/// </summary>
sealed class EyeballShape : SdfShape
{
    readonly Vector2[] outline;
    readonly float lids;

    /// <param name="radius">The eyeball's radius.</param>
    public EyeballShape(Vector2[] outline, float radius)
    {
        this.outline = outline;
        lids = 1.3f * radius;
        BoundingRadius = 1.7f * radius;   // Ends in front of the nose.
    }

    public static Vector2 Flatten(Vector3 p)
    {
        var side = new Vector2(p.X, p.Y);
        var length = side.Length();
        return length < 1e-6f ? Vector2.Zero : side * (MathF.Atan2(length, p.Z) * Maths.Degrees / length);
    }

    public static Vector3 Unflatten(Vector2 flat)
    {
        var degrees = flat.Length();
        var (sine, cosine) = MathF.SinCos(degrees * Maths.Radians);
        return degrees < 1e-6f ? Vector3.UnitZ : new(flat * (sine / degrees), cosine);
    }

    public override float Distance(Vector3 p)
    {
        // In front of the lids the cone becomes a cylinder, so that it does not widen in the thicker skin beside the nose.
        var depth = MathF.Sqrt(MathF.Max(0, lids * lids - p.X * p.X - p.Y * p.Y));
        var point = Flatten(p with { Z = MathF.Min(p.Z, MathF.Max(depth, 0.3f * lids)) });
        var nearestSquared = float.MaxValue;
        var inside = false;
        for (var i = 0; i < outline.Length; i++)
        {
            var from = outline[i];
            var to = outline[i + 1 == outline.Length ? 0 : i + 1];
            var edge = to - from;
            var offset = point - from;
            var t = Math.Clamp(Vector2.Dot(offset, edge) / MathF.Max(1e-6f, edge.LengthSquared()), 0, 1);
            nearestSquared = MathF.Min(nearestSquared, (offset - edge * t).LengthSquared());
            if (from.Y > point.Y != to.Y > point.Y && offset.X < offset.Y / edge.Y * edge.X) inside = !inside;
        }
        var distance = p.Length();
        var aside = (inside ? -1 : 1) * MathF.Sqrt(nearestSquared) * Maths.Radians * distance;
        return MathF.Max(aside, distance - BoundingRadius);
    }
}
