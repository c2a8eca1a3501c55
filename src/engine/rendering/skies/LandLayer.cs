using System.Numerics;
using System.Runtime.CompilerServices;
using Tovix.Platform;
using static Tovix3.Skies.JitOptions;

namespace Tovix3.Skies;

/// <summary>Terrain that is flat near the origin and rises further out. Each view ray is shaded where it hits the ground.</summary>
sealed class LandLayer : ISkyLayer
{
    // Both are fractions of the distance.
    const float SlopeStep = 0.004f;
    const float TreeMargin = 0.007f;

    readonly LandDesign land;
    readonly Terrain terrain;
    readonly PolarHeights heights;
    readonly Vector3 toLight;
    readonly Vector3 light;
    readonly Vector3 shade;
    readonly Vector3[] haze;   // for each degree of azimuth

    public LandLayer(LandDesign land, SkyDesign sky, AirLayer air, int columns)
    {
        this.land = land;
        terrain = new(land);
        heights = new(terrain, columns);
        toLight = sky.Light.From;
        light = land.Light.Linear * land.LightStrength;
        shade = land.Shade.Linear * land.ShadeStrength;
        haze = [.. Enumerable.Range(-180, 362).Select(azimuth => air.Composite(default, ViewRay.Toward(azimuth, 1.7f)))];
    }

    public float Top => heights.HighestElevation;

    [MethodImpl(Hot)]
    public Vector3 Composite(Vector3 behind, in ViewRay ray)
    {
        if (heights.Intersect(ray) is not { } position) return behind;
        var distance = (position with { Y = 0 }).Length();
        var degrees = ray.Azimuth + 180;
        var air = Vector3.Lerp(haze[(int)degrees], haze[(int)degrees + 1], degrees - (int)degrees);
        return Vector3.Lerp(Shade(position, distance), air, 1 - MathF.Exp(-MathF.Max(0, distance - 12) / land.Haze));
    }

    [MethodImpl(Hot)]
    Vector3 Shade(Vector3 position, float distance)
    {
        var ground = position with { Y = 0 };
        var (height, treeHeight) = terrain.At(ground);
        // The grid of heights has slopes where a tree has steep sides, so a ray can hit a tree just in front of it.
        var aboveSoil = position.Y - (height - treeHeight);
        var isTree = land.Trees > 0 && aboveSoil > 0.04f * land.Trees;
        if (isTree && treeHeight == 0)
        {
            ground *= 1 + TreeMargin;
            height = terrain.At(ground).Height;
        }
        var normal = Normal(ground, height, isTree ? 0.1f * land.Trees : SlopeStep * distance);
        var albedo = isTree ? Foliage(position, aboveSoil, ref normal) : Soil(position, distance, ref normal);
        var diffuse = MathF.Max(0, Vector3.Dot(normal, toLight));
        if (diffuse > 0 && distance > terrain.FlatRadius)
            diffuse *= heights.SunVisibility(position with { Y = Math.Max(height, position.Y) }, toLight);
        return albedo * (light * diffuse + shade * (0.6f + 0.4f * normal.Y));
    }

    [MethodImpl(Hot)]
    Vector3 Normal(Vector3 ground, float height, float step)
    {
        var alongX = height - terrain.At(ground + Vector3.UnitX * step).Height;
        var alongZ = height - terrain.At(ground + Vector3.UnitZ * step).Height;
        return Vector3.Normalize(new(alongX, step, alongZ));
    }

    [MethodImpl(Hot)]
    Vector3 Soil(Vector3 position, float distance, ref Vector3 normal)
    {
        var surface = Vector3.Lerp(land.Ground.Linear, land.Ground2.Linear, terrain.Patch(position, distance));
        surface *= 0.9f + 0.1f * Maths.SmoothStep(2, 16, distance);   // slightly darker under the figure
        if (land.Terrace <= 0) return Vector3.Lerp(surface, land.Wall.Linear, Maths.SmoothStep(0.93f, 0.75f, normal.Y));
        var rock = Maths.SmoothStep(0.92f, 0.9f, normal.Y);
        if (rock <= 0) return surface;
        var block = Facet(position * new Vector3(0.9f, 0.06f, 0.9f));
        normal = Vector3.Normalize(normal + block with { Y = 0 } * (0.25f * rock));
        var strata = 1 - 0.1f * Maths.SmoothStep(0.1f, 0.2f, Noise.Octaves(position * new Vector3(0.04f, 1.8f, 0.04f), 2));
        return Vector3.Lerp(surface, land.Wall.Linear * strata, rock);
    }

    // Darker toward the ground, where the neighbours shade it.
    [MethodImpl(Hot)]
    Vector3 Foliage(Vector3 position, float aboveSoil, ref Vector3 normal)
    {
        var clump = Facet(position * (9 / land.Trees));
        normal = Vector3.Normalize(normal + clump * 0.4f);
        return land.TreeColor.Linear * (0.5f + aboveSoil / land.Trees) * (1 + 0.3f * Noise.At(position / (land.Trees * 1.5f)));
    }

    /// <summary>
    /// A random vector that is constant within irregular cells of about unit size. Smooth noise would look out of focus at any resolution.
    /// </summary>
    [MethodImpl(Hot)]
    static Vector3 Facet(Vector3 p)
    {
        p += 0.7f * new Vector3(Noise.Octaves(p, 2), 0.6f * Noise.Octaves(p + new Vector3(40), 2), Noise.At(p + new Vector3(80)));
        var cell = (int)MathF.Floor(p.X) + 4099 * (int)MathF.Floor(p.Z);
        var layer = 3 * (int)MathF.Floor(p.Y);
        return new Vector3(Noise.Random(cell, layer), Noise.Random(cell, layer + 1), Noise.Random(cell, layer + 2)) * 2 - Vector3.One;
    }
}
