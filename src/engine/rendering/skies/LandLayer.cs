using System.Numerics;
using System.Runtime.CompilerServices;
using Tovix.Platform;
using static Tovix3.Skies.JitOptions;

namespace Tovix3.Skies;

/// <summary>
/// Terrain that is flat near the origin and rises further out. It is sampled once on a polar grid (columns by azimuth, rings by
/// distance); a view ray then finds the first ring that it hits by binary search.
/// </summary>
sealed class LandLayer : ISkyLayer
{
    const float EyeHeight = 1.5f;
    const float Nearest = 3;
    const float Farthest = 2000;
    const int Columns = 2048;
    const int Rings = 320;
    const float RadiansPerColumn = 2 * MathF.PI / Columns;
    static readonly Vector3 Hidden = new(-1);

    static readonly float[] distance =
        [.. Enumerable.Range(0, Rings).Select(i => Nearest * MathF.Pow(Farthest / Nearest, i / (Rings - 1f)))];
    static readonly Vector3[] columnDirections =
        [.. Enumerable.Range(0, Columns).Select(i => ViewRay.Toward((i + 0.5f) / Columns * 360 - 180, 0).Direction)];

    readonly LandDesign land;
    readonly Terrain terrain;
    readonly Vector3 toLight;
    readonly Vector3 light;
    readonly Vector3 shade;
    readonly Vector3 colorBelowEye;
    // Indexed by column, then ring. The skyline is the steepest slope (height over distance) seen from the eye up to that ring.
    readonly float[] height = new float[Columns * Rings];
    readonly float[] skyline = new float[Columns * Rings];
    readonly Vector3[] color = new Vector3[Columns * Rings];

    public LandLayer(LandDesign land, SkyDesign sky, AirLayer air)
    {
        this.land = land;
        terrain = new(land);
        toLight = sky.Light.From;
        light = land.Light.Linear * land.LightStrength;
        shade = land.Shade.Linear * land.ShadeStrength;
        colorBelowEye = land.Ground.Linear * 0.9f * (light * toLight.Y + shade);
        Parallel.For(0, Columns, SampleHeights);
        // A second pass, because normals and shadows need neighbouring heights.
        Parallel.For(0, Columns, column => ShadeColumn(column, air));
        Top = MathF.Atan(skyline.Max()) * Maths.Degrees;
    }

    public float Top { get; }

    [MethodImpl(Hot)]
    public Vector3 Composite(Vector3 behind, in ViewRay ray)
    {
        var d = ray.Direction;
        var slope = d.Y / MathF.Max(1e-6f, MathF.Sqrt(d.X * d.X + d.Z * d.Z));
        var first = ColumnAt(ray.Azimuth / 360) * Rings;
        if (slope <= skyline[first]) return Vector3.Lerp(colorBelowEye, color[first], Blend.Smooth(-1.2f, -0.5f, slope));
        if (slope > skyline[first + Rings - 1]) return behind;

        int below = first, above = first + Rings - 1;
        while (above - below > 1)
        {
            var middle = (below + above) / 2;
            if (skyline[middle] < slope) below = middle;
            else above = middle;
        }
        if (color[below] == Hidden) return color[above];   // the start of a more distant ridge
        return Vector3.Lerp(color[below], color[above], (slope - skyline[below]) / (skyline[above] - skyline[below]));
    }

    static int ColumnAt(float turns) => Math.Clamp((int)((turns + 0.5f) * Columns), 0, Columns - 1);

    [MethodImpl(Hot)]
    void SampleHeights(int column)
    {
        for (var ring = 0; ring < Rings; ring++) height[column * Rings + ring] = terrain.Height(columnDirections[column] * distance[ring]);
    }

    [MethodImpl(Hot)]
    void ShadeColumn(int column, AirLayer air)
    {
        var justAboveHorizon = ViewRay.Toward((column + 0.5f) / Columns * 360 - 180, 1.7f);
        var haze = air.Composite(default, justAboveHorizon);
        var steepest = float.MinValue;
        for (var ring = 0; ring < Rings; ring++)
        {
            var index = column * Rings + ring;
            var slope = (height[index] - EyeHeight) / distance[ring];
            color[index] = slope > steepest ? ApplyHaze(Shade(column, ring), haze, distance[ring]) : Hidden;
            skyline[index] = steepest = MathF.Max(steepest, slope);
        }
    }

    Vector3 ApplyHaze(Vector3 color, Vector3 haze, float distance) =>
        Vector3.Lerp(color, haze, 1 - MathF.Exp(-MathF.Max(0, distance - 12) / land.Haze));

    [MethodImpl(Hot)]
    Vector3 Shade(int column, int ring)
    {
        var position = columnDirections[column] * distance[ring] + Vector3.UnitY * height[column * Rings + ring];
        var normal = Normal(column, ring);
        var diffuse = MathF.Max(0, Vector3.Dot(normal, toLight));
        if (diffuse > 0) diffuse *= SunVisibility(position);
        return Albedo(position, normal, distance[ring]) * (light * diffuse + shade * (0.6f + 0.4f * normal.Y));
    }

    [MethodImpl(Hot)]
    Vector3 Normal(int column, int ring)
    {
        int nearer = Math.Max(ring - 1, 0), further = Math.Min(ring + 1, Rings - 1);
        var radialSlope = (height[column * Rings + further] - height[column * Rings + nearer]) / (distance[further] - distance[nearer]);
        var metresPerColumn = distance[ring] * RadiansPerColumn;
        var columnStep = Math.Clamp((int)(1.2f / metresPerColumn), 1, 40);   // sample at least a metre apart
        var right = height[(column + columnStep) % Columns * Rings + ring];
        var left = height[(column + Columns - columnStep) % Columns * Rings + ring];
        var tangentialSlope = (right - left) / (2 * columnStep * metresPerColumn);
        var d = columnDirections[column];
        return Vector3.Normalize(Vector3.UnitY - d * radialSlope - new Vector3(d.Z, 0, -d.X) * tangentialSlope);
    }

    [MethodImpl(Hot)]
    Vector3 Albedo(Vector3 position, Vector3 normal, float distance)
    {
        var surface = Vector3.Lerp(land.Ground.Linear, land.Ground2.Linear, terrain.Patch(position, distance));
        surface *= 0.9f + 0.1f * Blend.Smooth(2, 16, distance);   // slightly darker under the figure
        var steep = Blend.Smooth(0.93f, 0.70f, normal.Y);
        if (steep > 0) surface = Vector3.Lerp(surface, land.Wall.Linear * Strata(position), steep);
        var forest = Blend.Smooth(0.15f, 0.45f, terrain.ForestDensity(position with { Y = 0 }));
        if (forest > 0)
            surface = Vector3.Lerp(surface, land.TreeColor.Linear * (0.8f + 0.5f * Noise.Octaves(position / (land.Trees * 1.2f), 2)),
                forest);
        return surface;
    }

    /// <summary>Brightness variation that suggests rock strata in cliffs.</summary>
    [MethodImpl(Hot)]
    static float Strata(Vector3 position) => 1
        + 0.20f * Noise.Octaves(position * new Vector3(0.03f, 0.5f, 0.03f), 2)
        + 0.16f * Noise.Octaves(position * new Vector3(0.2f, 0.06f, 0.2f), 2);

    /// <summary>The soft shadow term of a position, from 0 (shadowed) to 1 (sunlit).</summary>
    [MethodImpl(Hot)]
    float SunVisibility(Vector3 position)
    {
        var visibility = 1f;
        for (var rayLength = 2f; rayLength < 120 && visibility > 0; rayLength *= 1.5f)
        {
            var p = position + toLight * rayLength;
            visibility = MathF.Min(visibility, 0.5f + (p.Y + 0.4f - SampledHeight(p.X, p.Z)) / (rayLength * 0.12f));
        }
        return Math.Clamp(visibility, 0, 1);
    }

    [MethodImpl(Hot)]
    float SampledHeight(float x, float z)
    {
        var radius = MathF.Sqrt(x * x + z * z);
        if (radius < land.Clear * 0.7f) return 0;
        var ring = (int)(MathF.Log(radius / Nearest) / MathF.Log(Farthest / Nearest) * (Rings - 1) + 0.5f);
        return height[ColumnAt(MathF.Atan2(x, z) / (2 * MathF.PI)) * Rings + Math.Clamp(ring, 0, Rings - 1)];
    }
}
