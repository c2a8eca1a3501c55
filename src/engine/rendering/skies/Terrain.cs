using System.Numerics;
using System.Runtime.CompilerServices;
using Tovix.Platform;
using static Tovix3.Skies.JitOptions;

namespace Tovix3.Skies;

/// <summary>The height field of the land, including trees.</summary>
sealed class Terrain(LandDesign land)
{
    readonly Vector3 offset = new Vector3(31.7f, 0, 17.9f) * land.Seed;

    /// <summary>Within this distance from the origin the height is 0.</summary>
    public float FlatRadius => land.Clear * 0.78f;

    /// <summary>Beyond this distance the nearer hills hide everything.</summary>
    public float Radius => 2 * (land.Clear + land.Rise);

    /// <summary>
    /// The blend between the two ground colours. It is faint near the origin, where a pattern would reveal that the ground does not
    /// move with the camera.
    /// </summary>
    [MethodImpl(Hot)]
    public float Patch(Vector3 position, float distance)
    {
        if (distance < 3) return 0.5f;
        var noise = Noise.Octaves(position with { Y = 0 } / 14 + offset, distance < 9 ? 3 : 6);
        var edged = Maths.SmoothStep(-0.04f, 0.04f, noise) - 0.5f;
        return 0.5f + 0.35f * noise * Maths.SmoothStep(3, 16, distance) + 0.55f * edged * Maths.SmoothStep(10, 24, distance);
    }

    /// <summary>Returns the height at a position on the ground plane, and how much of it is a tree's.</summary>
    [MethodImpl(Hot)]
    public (float Height, float TreeHeight) At(Vector3 position)
    {
        if (land.Height <= 0 || position.LengthSquared() < FlatRadius * FlatRadius) return default;
        var rise = Rise(position);
        if (rise <= 0) return default;
        var height = land.Height * rise * MathF.Max(0, 0.75f + 0.5f * Noise.Octaves(position / land.Scale + offset, 5));
        if (land.Terrace > 0) height = Terraced(height);
        if (land.Trees <= 0) return (height, 0);
        var tree = MathF.Max(TreeHeight(position, 0), TreeHeight(position, 1));
        return (height + tree, tree);
    }

    /// <summary>0 in the flat area and 1 where the land has its full height, with a noisy border.</summary>
    [MethodImpl(Hot)]
    float Rise(Vector3 position)
    {
        var border = 1 + 0.22f * Noise.At(position / (land.Clear * 1.6f) + offset);
        return Maths.SmoothStep(land.Clear, land.Clear + land.Rise, position.Length() * border);
    }

    // Trees are domes, at most one in each cell of a grid. Two grids, shifted against each other, let their crowns overlap.
    [MethodImpl(Hot)]
    float TreeHeight(Vector3 position, int grid)
    {
        var cellSize = land.Trees * 1.1f;
        var inCells = new Vector2(position.X, position.Z) / cellSize + new Vector2(grid * 0.5f);
        var column = (int)MathF.Floor(inCells.X);
        var row = (int)MathF.Floor(inCells.Y);
        [MethodImpl(MethodImplOptions.AggressiveInlining)]
        float Random(int salt) => Noise.Random(column + grid * 5000, row + salt * 5000);
        var radius = 0.26f + 0.2f * Random(0);
        var fromCenter = inCells - new Vector2(column + radius, row + radius) - new Vector2(Random(1), Random(2)) * (1 - 2 * radius);
        var dome = radius * radius - fromCenter.LengthSquared();
        if (dome <= 0 || Random(3) >= ForestDensity(position - new Vector3(fromCenter.X, 0, fromCenter.Y) * cellSize)) return 0;
        return 1.7f * land.Trees * MathF.Sqrt(dome) * (1 + 0.12f * Noise.Octaves(position * (5 / land.Trees), 2));
    }

    /// <summary>The density of trees, from 0 to 1.</summary>
    [MethodImpl(Hot)]
    float ForestDensity(Vector3 position)
    {
        var noise = Noise.Octaves(position with { Y = 40 } / (land.Scale * 0.45f) + offset, 2);
        return Math.Clamp(noise * 4 + 0.3f, 0.015f, 1) * Maths.SmoothStep(0.1f, 0.35f, Rise(position));
    }

    /// <summary>Quantizes a height into steep steps with nearly flat ground between them.</summary>
    float Terraced(float height)
    {
        var step = height / land.Terrace;
        var level = MathF.Floor(step);
        return land.Terrace * (level + 0.9f * Maths.SmoothStep(0.6f, 0.78f, step - level) + 0.1f * (step - level));
    }
}
