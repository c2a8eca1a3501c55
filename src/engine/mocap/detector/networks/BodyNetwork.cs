using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi.Vision;

/// <summary>Runs MoveNet Thunder and decodes its four heads into the points of one person.</summary>
sealed class BodyNetwork(string weightsFolder) : IDisposable
{
    const int GridSide = BodyGraph.InputSide / 4;
    const int CellCount = GridSide * GridSide;
    const float DistanceBias = 1.8f;
    const float MinPersonScore = 0.1f;
    const int PeakRadius = 2;
    // In grid cells. Two peaks with their noses nearer to each other are the same person.
    const float DistanceBetweenPeople = 5;
    // At this distance from the expected place, a nose or a joint loses two thirds of its score. Joints lose little nearby, where they
    // usually are, and all of it at a neighbour's.
    const float NoseFalloff = 3;
    const float JointFalloff = 5;

    readonly ImageNetwork network = new(BodyGraph.Build(weightsFolder), mean: new(127.5f), deviation: new(127.5f));

    /// <summary>
    /// The points of one person, in the order of <see cref="LinkModel.Body"/>, with raw scores: of the one whose nose is nearest to a place
    /// in the picture, or of the one nearest to the middle of the crop.
    /// </summary>
    public KeyPoint[] Detect(Pixels picture, Crop crop, Vector2? nose = null)
    {
        var outputs = network.Run(picture, crop);
        var heatmaps = outputs[1].Values;
        var regressions = outputs[2].Values;
        var offsets = outputs[3].Values;
        var (center, isAlone) = FindPerson(outputs[0].Values, regressions, nose is { } position ? crop.ToCrop(position) * GridSide : null);
        var points = new KeyPoint[LinkModel.BodyKeyPoints];
        for (var i = 0; i < LinkModel.BodyKeyPoints; i++)
        {
            var heatmap = heatmaps.AsSpan(i * CellCount, CellCount);
            var cell = BestCell(heatmap, Displace(center, regressions, i), isAlone);
            points[i] = new(crop.ToPicture(Displace(cell, offsets, i) / GridSide), ImageNetwork.Sigmoid(heatmap[cell]));
        }
        return points;
    }

    public void Dispose() => network.Dispose();

    static Vector2 PositionOf(int cell) => new(cell % GridSide, cell / GridSide);

    /// <summary>Adds a point's vector to the position of a cell. The field has two planes per point, y before x.</summary>
    static Vector2 Displace(int cell, float[] field, int point) =>
        PositionOf(cell) + new Vector2(field[(2 * point + 1) * CellCount + cell], field[2 * point * CellCount + cell]);

    /// <summary>The cell in the middle of the person whose nose is there, or of the one in the middle of the crop.</summary>
    static (int Cell, bool IsAlone) FindPerson(float[] centerMap, float[] regressions, Vector2? nose)
    {
        var peaks = Enumerable.Range(0, CellCount).Where(cell => IsPeak(centerMap, cell)).ToArray();
        var person = nose is { } expected
            ? peaks.MaxBy(cell => Score(cell) * MathF.Exp(-Vector2.Distance(NoseOf(cell), expected) / NoseFalloff))
            : BestCell(centerMap, new(GridSide / 2), isAlone: true);
        return (person, !peaks.Any(cell => Score(cell) > MinPersonScore && !IsSamePerson(cell)));

        float Score(int cell) => ImageNetwork.Sigmoid(centerMap[cell]);
        Vector2 NoseOf(int cell) => Displace(cell, regressions, LinkModel.Nose);
        bool IsSamePerson(int cell) => Vector2.Distance(NoseOf(cell), NoseOf(person)) < DistanceBetweenPeople;
    }

    static bool IsPeak(float[] map, int cell)
    {
        var (row, column) = Math.DivRem(cell, GridSide);
        for (var y = Math.Max(0, row - PeakRadius); y <= Math.Min(GridSide - 1, row + PeakRadius); y++)
            for (var x = Math.Max(0, column - PeakRadius); x <= Math.Min(GridSide - 1, column + PeakRadius); x++)
                if (map[y * GridSide + x] > map[cell]) return false;
        return true;
    }

    /// <summary>
    /// The cell with the highest score, weighted by its nearness to the expected position. A joint of somebody who is alone may be far from
    /// there, as in a high kick. In company, that would be a neighbour's.
    /// </summary>
    static int BestCell(ReadOnlySpan<float> logits, Vector2 expected, bool isAlone)
    {
        var best = 0;
        var bestScore = 0f;
        for (var cell = 0; cell < CellCount; cell++)
        {
            var distance = Vector2.Distance(PositionOf(cell), expected);
            var nearness = isAlone ? 1 / (distance + DistanceBias) : MathF.Exp(-distance * distance / (JointFalloff * JointFalloff));
            var score = ImageNetwork.Sigmoid(logits[cell]) * nearness;
            if (score <= bestScore) continue;
            best = cell;
            bestScore = score;
        }
        return best;
    }
}
