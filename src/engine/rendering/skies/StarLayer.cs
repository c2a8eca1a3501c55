/*
 * Adds stars to the colour behind a ray without keeping a star list. Composite finds the ray's
 * cell through ToCubeFace, then draws the star's presence, place, power and tint from the cell's
 * numbers. Rays through the same cell therefore agree on its star.
 */
using System.Numerics;
using System.Runtime.CompilerServices;
using static Tovix3.Skies.JitOptions;

namespace Tovix3.Skies;

/// <summary>Stars on a cube-mapped grid: at most one per cell, kept away from the cell's border so that none is clipped.</summary>
sealed class StarLayer(StarDesign stars, SkyDesign sky) : ISkyLayer
{
    const int CellsPerHalfFace = 18;

    readonly Vector3 moon = sky.SunDirection;
    /// <summary>
    /// True for a sun too. Without a disc, SunDirection is the main light's direction, which must
    /// not dim stars.
    /// </summary>
    readonly bool hasMoon = sky.Disc != null;

    [MethodImpl(Hot)]
    public Vector3 Composite(Vector3 behind, in ViewRay ray)
    {
        if (ray.Elevation <= 3) return behind;
        var (face, u, v) = ToCubeFace(ray.Direction);
        int column = (int)MathF.Floor(u), row = (int)MathF.Floor(v), cell = face * 1000 + column + 100;
        if (Noise.Random(cell, row) > stars.Count) return behind;

        // The row offsets draw separate numbers for one cell; they lie further apart than the
        // rows' range of -18 to 18.
        var x = u - column - 0.15f - 0.7f * Noise.Random(cell, row + 500);
        var y = v - row - 0.15f - 0.7f * Noise.Random(cell, row + 900);
        var power = 0.012f + 0.99f * MathF.Pow(Noise.Random(cell, row + 1300), 12);   // many faint stars, few bright ones
        var spot = MathF.Exp(-(x * x + y * y) / 0.0075f) * power * stars.Strength * Blend.Smooth(3, 24, ray.Elevation);
        if (hasMoon) spot *= Blend.Smooth(0.995f, 0.90f, Vector3.Dot(ray.Direction, moon));   // stars fade near the moon
        return behind + Vector3.Lerp(new(0.75f, 0.85f, 1.1f), new(1.1f, 0.95f, 0.75f), Noise.Random(cell, row + 1700)) * spot;
    }

    static (int Face, float U, float V) ToCubeFace(Vector3 d)
    {
        // Dividing by the largest component keeps u and v within -18 to 18: (0.8, 0.6, 0) gives
        // face 0, u 13.5, v 0.
        var size = Vector3.Abs(d);
        var maxComponent = MathF.Max(size.X, MathF.Max(size.Y, size.Z));
        var toCells = CellsPerHalfFace / maxComponent;
        if (maxComponent == size.X) return (d.X > 0 ? 0 : 1, d.Y * toCells, d.Z * toCells);
        if (maxComponent == size.Y) return (2, d.X * toCells, d.Z * toCells);
        return (d.Z > 0 ? 3 : 4, d.X * toCells, d.Y * toCells);
    }
}
