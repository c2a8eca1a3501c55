using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// The part of the world that a directional light's map covers, seen along the light: a square with a depth, in metres.
/// It comes in few sizes and places, so that small movements leave it as it is and the map stays good.
/// </summary>
readonly record struct ShadowSquare(Vector2 Min, float Side, float Near, float Far)
{
    /// <summary>Around things that lie there in the light's own space.</summary>
    public static ShadowSquare Around(Bounds inLight)
    {
        var size = inLight.Size;
        // One eighth is lost to the steps of the place, and a little for the soft edge.
        var wanted = Math.Max(0.25f, Math.Max(size.X, size.Y) * 1.02f * 8 / 7);
        var side = MathF.Pow(2, MathF.Ceiling(2 * MathF.Log2(wanted) - 1e-3f) / 2);
        var step = side / 8;
        Vector2 Down(Vector2 v) => new(MathF.Floor(v.X / step) * step, MathF.Floor(v.Y / step) * step);
        return new(Down(new(inLight.Min.X - size.X * 0.01f, inLight.Min.Y - size.Y * 0.01f)), side,
            (MathF.Floor(inLight.Min.Z / side) - 0.25f) * side, (MathF.Ceiling(inLight.Max.Z / side) + 0.25f) * side);
    }

    /// <summary>From the light's space to -1..1.</summary>
    public Matrix4x4 LightToClip
    {
        get
        {
            var (scale, deep) = (2 / Side, 2 / (Far - Near));
            return new(scale, 0, 0, 0, 0, scale, 0, 0, 0, 0, deep, 0, -Min.X * scale - 1, -Min.Y * scale - 1, -Near * deep - 1, 1);
        }
    }

    /// <summary>Where the four corners of the square meet a level floor, following the light.</summary>
    public void Corners(Quaternion light, float height, Span<Vector3> corners)
    {
        var way = Vector3.Transform(Vector3.UnitZ, light);
        for (var i = 0; i < 4; i++)
        {
            var corner = Min + new Vector2(i is 1 or 2 ? Side : 0, i >= 2 ? Side : 0);
            var from = Vector3.Transform(new(corner, 0), light);
            corners[i] = from + way * ((height - from.Y) / way.Y);
        }
    }
}
