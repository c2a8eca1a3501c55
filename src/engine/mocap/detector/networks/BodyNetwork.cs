using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi.Vision;

/// <summary>Runs MoveNet Thunder and decodes its four heads into the points of one person.</summary>
sealed class BodyNetwork(string weightsFolder) : IDisposable
{
    const int GridSide = BodyGraph.InputSide / 4;
    const int CellCount = GridSide * GridSide;
    const float DistanceBias = 1.8f;

    readonly ImageNetwork network = new(BodyGraph.Build(weightsFolder), mean: new(127.5f), deviation: new(127.5f));

    /// <summary>
    /// The points of the person nearest to the middle of the crop, in the order of <see cref="LinkModel.Body"/>, with raw scores.
    /// </summary>
    public KeyPoint[] Detect(Pixels picture, Crop crop)
    {
        var outputs = network.Run(picture, crop);
        var centerMap = outputs[0].Values;
        var heatmaps = outputs[1].Values;
        var regressions = outputs[2].Values;
        var offsets = outputs[3].Values;
        var center = BestCell(centerMap, new(GridSide / 2));
        var points = new KeyPoint[LinkModel.BodyKeyPoints];
        for (var i = 0; i < LinkModel.BodyKeyPoints; i++)
        {
            var heatmap = heatmaps.AsSpan(i * CellCount, CellCount);
            var cell = BestCell(heatmap, Displace(center, regressions, i));
            points[i] = new(crop.ToPicture(Displace(cell, offsets, i) / GridSide), ImageNetwork.Sigmoid(heatmap[cell]));
        }
        return points;
    }

    public void Dispose() => network.Dispose();

    static Vector2 PositionOf(int cell) => new(cell % GridSide, cell / GridSide);

    /// <summary>Adds a point's vector to the position of a cell. The field has two planes per point, y before x.</summary>
    static Vector2 Displace(int cell, float[] field, int point) =>
        PositionOf(cell) + new Vector2(field[(2 * point + 1) * CellCount + cell], field[2 * point * CellCount + cell]);

    /// <summary>The cell with the highest score, weighted by the inverse distance from the expected position.</summary>
    static int BestCell(ReadOnlySpan<float> logits, Vector2 expected)
    {
        var best = 0;
        var bestScore = 0f;
        for (var cell = 0; cell < CellCount; cell++)
        {
            var score = ImageNetwork.Sigmoid(logits[cell]) / (Vector2.Distance(PositionOf(cell), expected) + DistanceBias);
            if (score <= bestScore) continue;
            best = cell;
            bestScore = score;
        }
        return best;
    }
}
