using System.Numerics;
using System.Runtime.CompilerServices;
using Tovix.Platform;
using static Tovix3.Skies.JitOptions;

namespace Tovix3.Skies;

/// <summary>
/// A terrain sampled on a polar grid around the eye: columns by azimuth, rings by distance. A view ray finds the first ring that it hits
/// by binary search.
/// </summary>
sealed class PolarHeights
{
    const float EyeHeight = 1.5f;
    const int Rings = 448;

    readonly int columns;
    readonly float nearest;
    readonly float ringsPerLog;
    readonly float[] distances;
    // Indexed by column, then ring. The skyline is the steepest slope (height over distance) seen from the eye up to that ring.
    readonly float[] heights;
    readonly float[] skyline;

    public PolarHeights(Terrain terrain, int columns)
    {
        this.columns = columns;
        nearest = terrain.FlatRadius;
        ringsPerLog = (Rings - 1) / MathF.Log(terrain.Radius / nearest);
        distances = [.. Enumerable.Range(0, Rings).Select(ring => nearest * MathF.Exp(ring / ringsPerLog))];
        heights = new float[columns * Rings];
        skyline = new float[columns * Rings];
        Parallel.For(0, columns, column => SampleColumn(terrain, column));
        HighestElevation = MathF.Atan(skyline.Max()) * Maths.Degrees;
    }

    public float HighestElevation { get; }

    /// <summary>Returns where a ray from the eye hits the ground, or null if it passes above.</summary>
    [MethodImpl(Hot)]
    public Vector3? Intersect(in ViewRay ray)
    {
        var d = ray.Direction;
        var horizontal = MathF.Max(1e-6f, MathF.Sqrt(d.X * d.X + d.Z * d.Z));
        var slope = d.Y / horizontal;
        var distance = slope * nearest < -EyeHeight ? -EyeHeight / slope : DistanceAt(ray.Azimuth, slope);
        return distance < 0 ? null : d * (distance / horizontal) + Vector3.UnitY * EyeHeight;
    }

    /// <summary>The soft shadow term of a position, from 0 (shadowed) to 1 (sunlit).</summary>
    [MethodImpl(Hot)]
    public float SunVisibility(Vector3 position, Vector3 toLight)
    {
        var visibility = 1f;
        for (var length = 1.5f; length < 40 && visibility > 0; length *= 2)
        {
            var p = position + toLight * length;
            visibility = MathF.Min(visibility, 0.5f + (p.Y + 0.4f - HeightAt(p.X, p.Z)) / (length * 0.12f));
        }
        return Math.Clamp(visibility, 0, 1);
    }

    // Returns -1 above the skyline.
    [MethodImpl(Hot)]
    float DistanceAt(float azimuth, float slope)
    {
        var column = (azimuth / 360 + 0.5f) * columns;
        var left = (int)column % columns * Rings;
        var right = ((int)column + 1) % columns * Rings;
        var blend = column - (int)column;
        [MethodImpl(MethodImplOptions.AggressiveInlining)]
        float Skyline(int ring) => float.Lerp(skyline[left + ring], skyline[right + ring], blend);

        var below = 0;
        var above = Rings - 1;
        if (slope > Skyline(above)) return -1;
        while (above - below > 1)
        {
            var middle = (below + above) / 2;
            if (Skyline(middle) < slope) below = middle;
            else above = middle;
        }
        // Not the skyline, which may belong to a nearer ridge.
        var slopeBelow = (float.Lerp(heights[left + below], heights[right + below], blend) - EyeHeight) / distances[below];
        var share = (slope - slopeBelow) / MathF.Max(1e-9f, Skyline(above) - slopeBelow);
        return float.Lerp(distances[below], distances[above], Math.Clamp(share, 0, 1));
    }

    [MethodImpl(Hot)]
    void SampleColumn(Terrain terrain, int column)
    {
        var direction = ViewRay.Toward(360f * column / columns - 180, 0).Direction;
        var steepest = float.MinValue;
        for (var ring = 0; ring < Rings; ring++)
        {
            var height = terrain.At(direction * distances[ring]).Height;
            steepest = MathF.Max(steepest, (height - EyeHeight) / distances[ring]);
            heights[column * Rings + ring] = height;
            skyline[column * Rings + ring] = steepest;
        }
    }

    [MethodImpl(Hot)]
    float HeightAt(float x, float z)
    {
        var ring = (int)(MathF.Log(MathF.Sqrt(x * x + z * z) / nearest) * ringsPerLog + 0.5f);
        var column = (int)((MathF.Atan2(x, z) / MathF.Tau + 0.5f) * columns + 0.5f) % columns;
        return heights[column * Rings + Math.Clamp(ring, 0, Rings - 1)];
    }
}
