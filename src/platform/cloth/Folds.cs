using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// How a piece of clothing lies in one pose: what is added to its vertices and their normals before the bones move them. On the skin, there
/// are only the shadows of hems: creases, and drawn normals.
/// </summary>
/// <param name="DrawnNormalChanges">Those for drawn shading, which only shows wide folds.</param>
/// <param name="Creases">The ambient light that each vertex lacks between folds, like <see cref="Patch.Occlusion"/>.</param>
/// <param name="Lines">See <see cref="FoldLines.Find"/>.</param>
/// <param name="CreaseLines">Those that light shows; see <see cref="FoldLines.FindCreases"/>.</param>
public sealed record Folds(Vector3[] Offsets, Vector3[] NormalChanges, Vector3[] DrawnNormalChanges, float[] Creases, Vector2[] Lines,
    Vector2[] CreaseLines)
{
    /// <summary>These folds with a share of each vertex that depends on its bones.</summary>
    public Folds Kept(Skin skin, float[] shares)
    {
        float[] kept = [.. Creases.Select((_, i) => skin.Blend(i, shares))];
        return new(Scale(Offsets), Scale(NormalChanges), Scale(DrawnNormalChanges),
            [.. Creases.Zip(kept, static (crease, share) => crease * share)],
            Thin(Lines),
            Thin(CreaseLines));

        Vector2[] Thin(Vector2[] lines) => [.. lines.Zip(kept, static (line, share) => line with { Y = line.Y * share })];
        Vector3[] Scale(Vector3[] changes) => [.. changes.Zip(kept, static (change, share) => change * share)];
    }

    /// <param name="from">Null for no folds, like <paramref name="to"/>.</param>
    public static Folds? Between(Folds? from, Folds? to, float share)
    {
        if (share == 0 || from == to) return from;
        if (share == 1) return to;
        return new(Mix(from?.Offsets, to?.Offsets), Mix(from?.NormalChanges, to?.NormalChanges),
            Mix(from?.DrawnNormalChanges, to?.DrawnNormalChanges),
            [.. Enumerable.Range(0, (from ?? to)!.Creases.Length)
                .Select(i => float.Lerp(from?.Creases[i] ?? 0, to?.Creases[i] ?? 0, share))],
            Fade(from?.Lines, to?.Lines),
            Fade(from?.CreaseLines, to?.CreaseLines));

        // Lines half way between both would sweep over the cloth.
        Vector2[] Fade(Vector2[]? a, Vector2[]? b) => (share < 0.5f ? a : b) is { } lines
            ? [.. lines.Select(line => line with { Y = line.Y * MathF.Abs(1 - 2 * share) })]
            : new Vector2[(a ?? b)!.Length];

        Vector3[] Mix(Vector3[]? a, Vector3[]? b) =>
            [.. Enumerable.Range(0, (a ?? b)!.Length).Select(i => Vector3.Lerp(a?[i] ?? default, b?[i] ?? default, share))];
    }
}
