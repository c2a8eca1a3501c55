using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi.Vision;

/// <summary>Finds one person and follows them from picture to picture with a square crop.</summary>
sealed class BodyTracker(string weightsFolder) : IDisposable
{
    const float ScoreToAppear = 0.3f;
    const float ScoreToStay = 0.2f;
    const float ShoulderScore = 0.15f;   // Nobody is found without both shoulders, and those of people who lie have low scores.
    const float ScoreToShapeCrop = 0.1f;
    const float HipScoreWithoutLegs = 0.7f;
    const float LegScore = 0.5f;
    const float PersonScore = 0.4f;
    const int PointsInPersonScore = 7;

    // Relative to the side of the crop.
    const float Margin = 1.2f;
    const float SearchMargin = 1.7f;
    const float CropTolerance = 0.04f;
    const float PictureBorder = 0.02f;
    const float HipBorder = 0.05f;

    readonly BodyNetwork network = new(weightsFolder);
    Crop crop;
    KeyPoint[]? previous;

    /// <summary>The network's points, of which at least both shoulders are visible; or null.</summary>
    public KeyPoint[]? Track(Pixels picture)
    {
        if (previous != null) previous = DetectInCrop(picture);
        return previous ??= Search(picture);
    }

    /// <summary>The same for somebody who was last seen in that crop.</summary>
    public KeyPoint[]? Track(Pixels picture, Crop lastCrop)
    {
        previous = null;
        crop = lastCrop;
        return previous = DetectInCrop(picture);
    }

    /// <summary>Wider while a joint is missing; otherwise the crop would close in on the others and never find it again.</summary>
    public static Crop CropAround(KeyPoint[] raw)
    {
        var isComplete = raw.Skip(LinkModel.Shoulder).All(IsUsable);
        return Crop.Around(raw.Where(IsUsable).Select(static point => point.Position), isComplete ? Margin : SearchMargin);

        static bool IsUsable(KeyPoint point) => point.Score >= ScoreToShapeCrop;
    }

    public void Dispose() => network.Dispose();

    KeyPoint[]? Search(Pixels picture)
    {
        var coarse = network.Detect(picture, Crop.Whole(picture));
        if (MathF.Min(coarse[LinkModel.Shoulder].Score, coarse[LinkModel.Shoulder + 1].Score) < ScoreToShapeCrop) return null;
        crop = CropAround(coarse);
        return DetectInCrop(picture);
    }

    KeyPoint[]? DetectInCrop(Pixels picture)
    {
        var raw = network.Detect(picture, crop);
        var seesHips = SeesHips(picture, raw);
        var points = new KeyPoint[raw.Length];
        for (var i = 0; i < raw.Length; i++)
        {
            var threshold = i is LinkModel.Shoulder or LinkModel.Shoulder + 1 ? ShoulderScore
                : previous?[i].IsVisible == true ? ScoreToStay : ScoreToAppear;
            // The network puts a joint that has left the picture on its edge, often with a fair score.
            var isInside = Crop.IsInside(picture, raw[i].Position, PictureBorder * crop.Size.X);
            var isVisible = raw[i].Score >= threshold && isInside && (i is not (LinkModel.Hip or LinkModel.Hip + 1) || seesHips);
            points[i] = raw[i] with { IsVisible = isVisible };
        }
        var score = raw.Select(static point => point.Score).OrderDescending().Take(PointsInPersonScore).Average();
        if (score < PersonScore || !points[LinkModel.Shoulder].IsVisible || !points[LinkModel.Shoulder + 1].IsVisible) return null;

        // Every move of the crop shifts the points a little, so it stays for as long as it nearly fits.
        var ideal = CropAround(raw);
        var misfit = Vector2.Distance(crop.Center, ideal.Center) + MathF.Abs(crop.Size.X - ideal.Size.X) / 2;
        if (misfit > CropTolerance * crop.Size.X) crop = ideal;
        return points;
    }

    /// <summary>
    /// The network guesses hips that are behind a desk or below the picture. A guess is too high, which looks like a bow, so hips at the
    /// picture's edge never count, and others must be clearly visible unless there are legs below them.
    /// </summary>
    bool SeesHips(Pixels picture, KeyPoint[] raw)
    {
        var hips = raw[LinkModel.Hip..LinkModel.Knee];
        if (!hips.All(hip => Crop.IsInside(picture, hip.Position, HipBorder * crop.Size.X))) return false;
        var seesLegs = raw[LinkModel.Knee..].Any(static point => point.Score >= LegScore);
        return seesLegs || hips.All(static hip => hip.Score >= HipScoreWithoutLegs);
    }
}
