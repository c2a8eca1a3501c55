using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// The light-space box covered by a directional light's shadow map, in metres. Its size and position are quantized, so that small
/// movements leave it unchanged and the cached map stays valid.
/// </summary>
readonly record struct ShadowSquare(Vector2 Min, float Side, float Near, float Far)
{
    /// <summary>Returns a box that encloses the given light-space bounds.</summary>
    public static ShadowSquare Around(Bounds inLight)
    {
        var size = inLight.Size;
        // Snapping the position can cost one eighth of the size; another 2% is margin for soft edges.
        var minSide = Math.Max(0.25f, Math.Max(size.X, size.Y) * 1.02f * 8 / 7);
        var side = MathF.Pow(2, MathF.Ceiling(2 * MathF.Log2(minSide) - 1e-3f) / 2);
        var step = side / 8;
        Vector2 SnapDown(Vector2 v) => new(MathF.Floor(v.X / step) * step, MathF.Floor(v.Y / step) * step);
        return new(SnapDown(new(inLight.Min.X - size.X * 0.01f, inLight.Min.Y - size.Y * 0.01f)), side,
            (MathF.Floor(inLight.Min.Z / side) - 0.25f) * side, (MathF.Ceiling(inLight.Max.Z / side) + 0.25f) * side);
    }

    /// <summary>Maps light space to clip space (-1 to 1).</summary>
    public Matrix4x4 LightToClip
    {
        get
        {
            var scale = 2 / Side;
            var depthScale = 2 / (Far - Near);
            return new(
                scale, 0, 0, 0,
                0, scale, 0, 0,
                0, 0, depthScale, 0,
                -Min.X * scale - 1, -Min.Y * scale - 1, -Near * depthScale - 1, 1);
        }
    }

    /// <summary>Returns what leads from a place in this map, between 0 and 1, to the same place in another map of the same light.</summary>
    public (Vector3 Scale, Vector3 Offset) To(in ShadowSquare other)
    {
        var depth = other.Far - other.Near;
        var scale = new Vector3(Side / other.Side, Side / other.Side, (Far - Near) / depth);
        return (scale, new((Min - other.Min) / other.Side, (Near - other.Near) / depth));
    }

    /// <summary>The part of the square that light-space bounds cover, with a margin for soft edges.</summary>
    public Rect PartWith(in Bounds inLight)
    {
        var margin = new Vector2(Side / 64);
        return Rect.Between(inLight.Min.AsVector2() - margin, inLight.Max.AsVector2() + margin).Intersect(new(Min, new(Side)));
    }
}
