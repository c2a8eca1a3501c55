using System.Numerics;
using System.Runtime.CompilerServices;
using Tovix.Platform;
using static Tovix3.Skies.Speed;

namespace Tovix3.Skies;

/// <summary>
/// Ground that is flat around the stage and rises further out. It is measured once, in columns around the eye and rings at growing
/// distances; a direction then looks up the first ring that stands as high as itself.
/// </summary>
sealed class LandLayer : ISkyLayer
{
    const float Eye = 1.5f, Nearest = 3, Farthest = 2000;
    const int Columns = 2048, Rings = 320;
    const float RadiansPerColumn = 2 * MathF.PI / Columns;
    static readonly Vector3 Hidden = new(-1);

    static readonly float[] distance = [.. Enumerable.Range(0, Rings).Select(i => Nearest * MathF.Pow(Farthest / Nearest, i / (Rings - 1f)))];
    static readonly Vector3[] along = [.. Enumerable.Range(0, Columns).Select(i => Sight.Toward((i + 0.5f) / Columns * 360 - 180, 0).Direction)];

    readonly LandDesign land;
    readonly Terrain terrain;
    readonly Vector3 toLight, light, shade, underEye;
    // By column, then ring. A skyline is the steepest view up to that ring: height over distance, from the eye.
    readonly float[] height = new float[Columns * Rings], skyline = new float[Columns * Rings];
    readonly Vector3[] color = new Vector3[Columns * Rings];

    public LandLayer(LandDesign land, SkyDesign sky, AirLayer air)
    {
        this.land = land;
        terrain = new(land);
        toLight = sky.Light.From;
        light = land.Light.Light * land.LightStrength;
        shade = land.Shade.Light * land.ShadeStrength;
        underEye = land.Ground.Light * 0.9f * (light * toLight.Y + shade);
        Parallel.For(0, Columns, Measure);
        Parallel.For(0, Columns, column => Paint(column, air));   // slopes and shadows need the neighbours' heights
        Top = MathF.Atan(skyline.Max()) * Maths.Degrees;
    }

    public float Top { get; }

    [MethodImpl(Hot)]
    public Vector3 Over(Vector3 behind, in Sight sight)
    {
        var d = sight.Direction;
        var rise = d.Y / MathF.Max(1e-6f, MathF.Sqrt(d.X * d.X + d.Z * d.Z));
        var first = ColumnAt(sight.Azimuth / 360) * Rings;
        if (rise <= skyline[first]) return Vector3.Lerp(underEye, color[first], Blend.Smooth(-1.2f, -0.5f, rise));
        if (rise > skyline[first + Rings - 1]) return behind;

        int below = first, above = first + Rings - 1;
        while (above - below > 1)
        {
            var middle = (below + above) / 2;
            if (skyline[middle] < rise) below = middle;
            else above = middle;
        }
        if (color[below] == Hidden) return color[above];   // a ridge further back begins here
        return Vector3.Lerp(color[below], color[above], (rise - skyline[below]) / (skyline[above] - skyline[below]));
    }

    static int ColumnAt(float turn) => Math.Clamp((int)((turn + 0.5f) * Columns), 0, Columns - 1);

    [MethodImpl(Hot)]
    void Measure(int column)
    {
        for (var ring = 0; ring < Rings; ring++) height[column * Rings + ring] = terrain.Height(along[column] * distance[ring]);
    }

    [MethodImpl(Hot)]
    void Paint(int column, AirLayer air)
    {
        var justAboveHorizon = Sight.Toward((column + 0.5f) / Columns * 360 - 180, 1.7f);
        var haze = air.Over(default, justAboveHorizon);
        var steepest = float.MinValue;
        for (var ring = 0; ring < Rings; ring++)
        {
            var at = column * Rings + ring;
            var view = (height[at] - Eye) / distance[ring];
            color[at] = view > steepest ? Hazy(Lit(column, ring), haze, distance[ring]) : Hidden;
            skyline[at] = steepest = MathF.Max(steepest, view);
        }
    }

    Vector3 Hazy(Vector3 color, Vector3 haze, float distance) =>
        Vector3.Lerp(color, haze, 1 - MathF.Exp(-MathF.Max(0, distance - 12) / land.Haze));

    [MethodImpl(Hot)]
    Vector3 Lit(int column, int ring)
    {
        var place = along[column] * distance[ring] + Vector3.UnitY * height[column * Rings + ring];
        var normal = Normal(column, ring);
        var sunny = MathF.Max(0, Vector3.Dot(normal, toLight));
        if (sunny > 0) sunny *= Open(place);
        return Surface(place, normal, distance[ring]) * (light * sunny + shade * (0.6f + 0.4f * normal.Y));
    }

    [MethodImpl(Hot)]
    Vector3 Normal(int column, int ring)
    {
        int nearer = Math.Max(ring - 1, 0), further = Math.Min(ring + 1, Rings - 1);
        var outward = (height[column * Rings + further] - height[column * Rings + nearer]) / (distance[further] - distance[nearer]);
        var metresPerColumn = distance[ring] * RadiansPerColumn;
        var aside = Math.Clamp((int)(1.2f / metresPerColumn), 1, 40);   // neighbours at least a metre away
        var right = height[(column + aside) % Columns * Rings + ring];
        var left = height[(column + Columns - aside) % Columns * Rings + ring];
        var across = (right - left) / (2 * aside * metresPerColumn);
        var d = along[column];
        return Vector3.Normalize(Vector3.UnitY - d * outward - new Vector3(d.Z, 0, -d.X) * across);
    }

    [MethodImpl(Hot)]
    Vector3 Surface(Vector3 place, Vector3 normal, float distance)
    {
        var surface = Vector3.Lerp(land.Ground.Light, land.Ground2.Light, terrain.Patch(place, distance));
        surface *= 0.9f + 0.1f * Blend.Smooth(2, 16, distance);   // a little darker under the figure, as a painter would
        var steep = Blend.Smooth(0.93f, 0.70f, normal.Y);
        if (steep > 0) surface = Vector3.Lerp(surface, land.Wall.Light * Beds(place), steep);
        var wood = Blend.Smooth(0.15f, 0.45f, terrain.Wood(place with { Y = 0 }));
        if (wood > 0) surface = Vector3.Lerp(surface, land.TreeColor.Light * (0.8f + 0.5f * Noise.Octaves(place / (land.Trees * 1.2f), 2)), wood);
        return surface;
    }

    /// <summary>Layers of rock that show in a wall.</summary>
    [MethodImpl(Hot)]
    static float Beds(Vector3 place) => 1
        + 0.20f * Noise.Octaves(place * new Vector3(0.03f, 0.5f, 0.03f), 2)
        + 0.16f * Noise.Octaves(place * new Vector3(0.2f, 0.06f, 0.2f), 2);

    /// <summary>How much of the sun a place sees, 0 to 1.</summary>
    [MethodImpl(Hot)]
    float Open(Vector3 place)
    {
        var open = 1f;
        for (var way = 2f; way < 120 && open > 0; way *= 1.5f)
        {
            var p = place + toLight * way;
            open = MathF.Min(open, 0.5f + (p.Y + 0.4f - MeasuredHeight(p.X, p.Z)) / (way * 0.12f));
        }
        return Math.Clamp(open, 0, 1);
    }

    [MethodImpl(Hot)]
    float MeasuredHeight(float x, float z)
    {
        var away = MathF.Sqrt(x * x + z * z);
        if (away < land.Clear * 0.7f) return 0;
        var ring = (int)(MathF.Log(away / Nearest) / MathF.Log(Farthest / Nearest) * (Rings - 1) + 0.5f);
        return height[ColumnAt(MathF.Atan2(x, z) / (2 * MathF.PI)) * Rings + Math.Clamp(ring, 0, Rings - 1)];
    }
}
