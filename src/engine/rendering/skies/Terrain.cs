using System.Numerics;
using System.Runtime.CompilerServices;
using static Tovix3.Skies.JitOptions;

namespace Tovix3.Skies;

/// <summary>The height field of the land, including trees.</summary>
sealed class Terrain(LandDesign land)
{
    readonly Vector3 offset = new Vector3(31.7f, 0, 17.9f) * land.Seed;

    /// <summary>
    /// The blend between the two ground colours. It is faint near the origin, where a pattern would reveal that the ground does not
    /// move with the camera.
    /// </summary>
    [MethodImpl(Hot)]
    public float Patch(Vector3 position, float distance) =>
        0.5f + 0.5f * Noise.Octaves(position with { Y = 0 } / 14 + offset, 3) * Blend.Smooth(3, 16, distance);

    [MethodImpl(Hot)]
    public float Height(Vector3 position)
    {
        if (land.Height <= 0 || position.LengthSquared() < land.Clear * land.Clear * 0.6f) return 0;
        var rise = Rise(position);
        if (rise <= 0) return 0;
        var height = land.Height * rise * MathF.Max(0, 0.75f + 0.5f * Noise.Octaves(position / land.Scale + offset, 4));
        if (land.Terrace > 0) height = Terraced(height);
        var forest = ForestDensity(position, rise);
        return forest > 0
            ? height + land.Trees * MathF.Sqrt(forest) * (0.8f + 0.45f * Noise.Octaves(position / (land.Trees * 0.9f), 2))
            : height;
    }

    [MethodImpl(Hot)]
    public float ForestDensity(Vector3 position) => ForestDensity(position, Rise(position));

    /// <summary>0 in the flat area and 1 where the land has its full height, with a noisy border.</summary>
    [MethodImpl(Hot)]
    float Rise(Vector3 position)
    {
        var border = 1 + 0.22f * Noise.At(position / (land.Clear * 1.6f) + offset);
        return Blend.Smooth(land.Clear, land.Clear + land.Rise, position.Length() * border);
    }

    /// <summary>The density of trees, from 0 to 1.</summary>
    [MethodImpl(Hot)]
    float ForestDensity(Vector3 position, float rise)
    {
        if (land.Trees <= 0 || rise < 0.02f) return 0;
        var noise = Noise.Octaves(position with { Y = 40 } / (land.Scale * 0.45f) + offset, 2);
        return Math.Clamp(noise * 2.2f + 0.25f, 0, 1) * Blend.Smooth(0.02f, 0.2f, rise);
    }

    /// <summary>Quantizes a height into steep steps with nearly flat ground between them.</summary>
    float Terraced(float height)
    {
        var step = height / land.Terrace;
        var level = MathF.Floor(step);
        return land.Terrace * (level + 0.9f * Blend.Smooth(0.55f, 0.85f, step - level) + 0.1f * (step - level));
    }
}
