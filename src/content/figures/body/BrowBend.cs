using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>Makes each eyebrow move and bend as one. The skin below it moves so differently that it would break in two.</summary>
sealed class BrowBend
{
    const float TipCm = 1;   // The last hairs reach that far beyond the line.
    const float HalfWidthCm = 0.3f;
    const float FadeCm = 1.35f;   // Beside the brow, the skin goes its own way again.
    const float Stiffness = 0.4f;   // How far along the brow, as a part of its length, places take each other along.

    readonly (int Vertex, float Along, float Share)[][] sides;

    /// <param name="line">The middle of the right brow from the nose outwards, and half its width.</param>
    /// <param name="places">Those of the skin, relative to the face like the line.</param>
    public BrowBend(Vector4[] line, Vector3[] places)
    {
        var tip = Maths.Normal((line[^1] - line[^2]).AsVector3()) * TipCm;
        // With its own widths, places beside the thin tail would count as part of the thicker middle.
        line = [.. line.Append(line[^1] + new Vector4(tip, 0)).Select(static point => point with { W = HalfWidthCm })];
        sides = [Find(line, places, 1), Find(line, places, -1)];
    }

    static (int, float, float)[] Find(Vector4[] line, Vector3[] places, int side) =>
    [
        .. from vertex in Enumerable.Range(0, places.Length)
           where places[vertex].X * side > 0 && places[vertex].Y > 0
           let place = Brows.PlaceOn(line, places[vertex])
           let share = Ease.SmoothStep(1 - place.Beside / FadeCm)
           where share > 0
           select (vertex, place.Along, share),
    ];

    public void Apply(Vector3[] offsets)
    {
        foreach (var side in sides)
        {
            var bent = Array.ConvertAll(side, place =>
            {
                var sum = Vector3.Zero;
                var total = 0f;
                foreach (var (vertex, along, share) in side)
                {
                    var weight = share * MathF.Max(0, 1 - MathF.Abs(along - place.Along) / Stiffness);
                    sum += offsets[vertex] * weight;
                    total += weight;
                }
                return Vector3.Lerp(offsets[place.Vertex], sum / total, place.Share);
            });
            for (var i = 0; i < bent.Length; i++) offsets[side[i].Vertex] = bent[i];
        }
    }
}
