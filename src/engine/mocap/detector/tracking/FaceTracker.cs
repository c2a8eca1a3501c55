using System.Numerics;
using Tovix.Platform;
using static RuruzAdi.Vision.ImageNetwork;

namespace RuruzAdi.Vision;

/// <summary>Finds the clearest face and follows it from picture to picture.</summary>
sealed class FaceTracker(string weightsFolder) : IDisposable
{
    const float MinBoxScore = 0.5f;
    const float SearchMargin = 1.6f;
    const float PointsMargin = 1.25f;

    // The points crowd together, and the face seems to lie on its side, where it is too small or blurred to tell them apart.
    const float MinShareOfBox = 0.5f;

    const int MaxLooks = 3;                // at a new face, each after turning it level
    const float SettledRadians = 0.2f;     // It has settled once a look changes its lean by less.

    // The sizes that the box network was trained with, in grid cells.
    static readonly Vector2[] Anchors =
    [
        new(1.603231f, 2.094468f), new(6.041143f, 7.080126f), new(2.882459f, 3.518061f), new(4.266906f, 5.178857f),
        new(9.041765f, 10.66308f),
    ];

    readonly ImageNetwork fineBoxes = BoxNetwork(weightsFolder, 416);
    readonly ImageNetwork coarseBoxes = BoxNetwork(weightsFolder, 160);
    readonly ImageNetwork pointNetwork = new(FaceGraphs.Points(weightsFolder), new(122.782f, 117.001f, 104.298f), new(255));
    Crop? previous;

    /// <summary>A square around the face that was found last, from the brows to the chin and level with the eyes.</summary>
    public Crop? Face => previous is { } crop ? crop with { Size = crop.Size / PointsMargin } : null;

    /// <summary>The usual 68 face points, or null. If the body shows where the head is, the rest of the picture is not searched.</summary>
    public KeyPoint[]? Track(Pixels picture, Crop? head)
    {
        // The box is checked in every picture, because the point network sees a face in anything.
        if (FindBox(picture, head) is not { } box)
        {
            previous = null;
            return null;
        }
        var points = DetectPoints(picture, box);
        if (previous == null) points = LookAgain(picture, points);
        if (points == null) return null;
        previous = LevelCrop(points);
        if (Face!.Value.Size.X > box.Size.X * MinShareOfBox) return Array.ConvertAll(points, static position => new KeyPoint(position, 1));
        previous = null;
        return null;
    }

    public void Forget() => previous = null;

    public void Dispose()
    {
        fineBoxes.Dispose();
        coarseBoxes.Dispose();
        pointNetwork.Dispose();
    }

    static ImageNetwork BoxNetwork(string weightsFolder, int inputSide) =>
        new(FaceGraphs.Boxes(weightsFolder, inputSide), new(117.001f, 114.697f, 97.404f), new(255));

    Crop? FindBox(Pixels picture, Crop? head)
    {
        if (previous is { } face && IsSameHead(face, head) && BoxNear(face) is { } followed) return followed;
        if (head is { } hint) return BoxNear(hint);
        return BestBox(fineBoxes, picture, Crop.Whole(picture)) ?? BestBox(coarseBoxes, picture, Crop.Whole(picture));

        Crop? BoxNear(Crop crop) => BestBox(coarseBoxes, picture, crop with { Size = crop.Size * SearchMargin });
    }

    static bool IsSameHead(Crop face, Crop? head) =>
        head is not { } hint || Vector2.Distance(face.Center, hint.Center) < hint.Size.X / 2;

    static Crop? BestBox(ImageNetwork network, Pixels picture, Crop crop)
    {
        var (shape, values) = network.Run(picture, crop)[0];
        var gridSide = (int)shape[3];
        var cells = gridSide * gridSide;
        var bestRank = 0f;
        Crop? best = null;
        for (var anchor = 0; anchor < Anchors.Length; anchor++)
            for (var cell = 0; cell < cells; cell++)
            {
                // Five planes per anchor: x, y, width, height, score.
                var box = values.AsSpan(anchor * 5 * cells + cell);
                var score = Sigmoid(box[4 * cells]);
                if (score <= MinBoxScore) continue;
                var center = new Vector2(cell % gridSide + Sigmoid(box[0]), cell / gridSide + Sigmoid(box[cells])) / gridSide;
                var size = Vector2.Exp(new(box[2 * cells], box[3 * cells])) * Anchors[anchor] / gridSide * crop.Size;
                var side = MathF.Max(size.X, size.Y);
                var aside = 2 * center.X - 1;
                var rank = score * side / (1 + aside * aside);
                if (rank <= bestRank) continue;
                bestRank = rank;
                best = new(crop.ToPicture(center), new(side), crop.Radians);
            }
        return best;
    }

    /// <summary>Looks at a new face until it is level. One that leans further with each look is too blurred, and gives null.</summary>
    Vector2[]? LookAgain(Pixels picture, Vector2[] points)
    {
        for (var look = 0; look < MaxLooks; look++)
        {
            var crop = LevelCrop(points);
            points = DetectPoints(picture, crop);
            if (MathF.Abs(MathF.IEEERemainder(LevelCrop(points).Radians - crop.Radians, MathF.Tau)) < SettledRadians) return points;
        }
        return null;
    }

    Vector2[] DetectPoints(Pixels picture, Crop crop) =>
        [.. pointNetwork.Run(picture, crop)[0].Values.Chunk(2).Select(xy => crop.ToPicture(new(xy)))];

    /// <summary>A square around the face, rotated so that the corners of the eyes are level.</summary>
    public static Crop LevelCrop(Vector2[] face)
    {
        var eyeLine = face[42] + face[45] - face[36] - face[39];
        var radians = MathF.Atan2(eyeLine.Y, eyeLine.X);
        var square = Crop.Around(face.Select(point => Vector2.Transform(point, Matrix3x2.CreateRotation(-radians))), PointsMargin);
        return new(Vector2.Transform(square.Center, Matrix3x2.CreateRotation(radians)), square.Size, radians);
    }
}
