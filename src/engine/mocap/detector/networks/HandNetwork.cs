using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi.Vision;

/// <summary>
/// A whole-body model that the user supplies, in the form of RTMW and DWPose: for each of 133 points, one row of scores along x and one
/// along y. Only the hands are read.
/// </summary>
sealed class HandNetwork : IDisposable
{
    const int ModelPoints = 133;
    const int FirstHandPoint = 91;
    const float MinScore = 0.3f;
    const float BodyMargin = 1.5f;

    readonly ImageNetwork network;

    /// <summary>Throws unless a trial run shows that the model has the expected form.</summary>
    public HandNetwork(byte[] model)
    {
        network = new(model, mean: new(123.675f, 116.28f, 103.53f), deviation: new(58.395f, 57.12f, 57.375f));
        try
        {
            var shapes = Array.ConvertAll(network.Run(new(1, 1), default), static output => output.Shape);
            if (shapes is [[1, ModelPoints, > 0], [1, ModelPoints, > 0]]) return;
            var found = string.Join(" ", shapes.Select(static shape => $"[{string.Join(", ", shape)}]"));
            throw new InvalidDataException($"输出是 {found}，应为 [1, {ModelPoints}, X] [1, {ModelPoints}, Y]");
        }
        catch
        {
            network.Dispose();
            throw;
        }
    }

    /// <summary>The points of the left hand, then those of the right.</summary>
    public KeyPoint[] Detect(Pixels picture, KeyPoint[] body)
    {
        var crop = Crop.Around(KeyPoint.VisiblePositions(body), BodyMargin, network.Aspect);
        var outputs = network.Run(picture, crop);
        var points = new KeyPoint[2 * Detection.HandPoints];
        for (var i = 0; i < points.Length; i++)
        {
            var x = Peak(outputs[0].Values, FirstHandPoint + i);
            var y = Peak(outputs[1].Values, FirstHandPoint + i);
            var position = crop.ToPicture(new Vector2(x.Position, y.Position));
            if (MathF.Min(x.Score, y.Score) >= MinScore && Crop.IsInside(picture, position, border: 1)) points[i] = new(position, 1);
        }
        return points;
    }

    public void Dispose() => network.Dispose();

    /// <summary>The highest score in a point's row, and its position from 0 to 1.</summary>
    static (float Position, float Score) Peak(float[] rows, int point)
    {
        var length = rows.Length / ModelPoints;
        var row = rows.AsSpan(point * length, length);
        var best = 0;
        for (var i = 1; i < length; i++)
            if (row[i] > row[best]) best = i;
        return ((best + 0.5f) / length, row[best]);
    }
}
