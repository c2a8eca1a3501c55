using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi.Vision;

/// <summary>Finds one person and follows them from picture to picture with a square crop.</summary>
sealed class BodyTracker(string weightsFolder) : IDisposable
{
    const float ShoulderScore = 0.1f;
    const float ScoreToShapeCrop = 0.25f;
    const float PersonScore = 0.4f;
    const float KnownPersonScore = 0.36f;   // of somebody whose face was found, or who was there before
    const int PointsInPersonScore = 7;

    // In sizes of the face, which is measured from the brows to the chin.
    const float FacesInCrop = 7;
    const float FacesToMiddle = 2;

    // Relative to the side of the crop.
    const float Margin = 1.2f;
    const float SearchMargin = 1.7f;
    const float CropTolerance = 0.04f;

    readonly BodyNetwork network = new(weightsFolder);
    VisibilityFilter visibility = new();
    Crop crop;
    KeyPoint[]? previous;
    bool isMirrored;

    /// <summary>The network's points, of which both shoulders count as visible; or null.</summary>
    public KeyPoint[]? Track(Pixels picture) => Follow(picture) ?? Find(picture);

    /// <summary>Finds the same person again, or nobody.</summary>
    public KeyPoint[]? Follow(Pixels picture) =>
        previous = previous == null ? null : DetectInCrop(picture, previous[LinkModel.Nose].Position);

    /// <summary>Finds somebody in the middle of the picture.</summary>
    public KeyPoint[]? Find(Pixels picture)
    {
        var coarse = network.Detect(picture, Crop.Whole(picture));
        if (MathF.Min(coarse[LinkModel.Shoulder].Score, coarse[LinkModel.Shoulder + 1].Score) < ShoulderScore) return null;
        if (!coarse.Any(IsUsable)) return null;
        crop = CropAround(coarse);
        return previous = DetectInCrop(picture);
    }

    /// <summary>Finds the person to whom a face belongs.</summary>
    public KeyPoint[]? Find(Pixels picture, Crop face)
    {
        crop = new(face.ToPicture(new(0.5f, 0.5f + FacesToMiddle)), face.Size * FacesInCrop);
        return previous = DetectInCrop(picture, face.Center);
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
    }

    public void Dispose() => network.Dispose();

    static bool IsUsable(KeyPoint point) => point.Score >= ScoreToShapeCrop;

    /// <param name="nose">Where it is likely to be, if this person is already known.</param>
    KeyPoint[]? DetectInCrop(Pixels picture, Vector2? nose = null)
    {
        // Every second picture is seen as in a mirror. The network makes other mistakes there, and the filters keep what both views have in
        // common.
        isMirrored = previous != null && !isMirrored;
        var raw = network.Detect(picture, isMirrored ? crop.Mirrored : crop, nose);
        if (isMirrored) raw = LinkModel.WithSidesSwapped(raw);
        var score = raw.Select(static point => point.Score).OrderDescending().Take(PointsInPersonScore).Average();
        if (score < (nose == null ? PersonScore : KnownPersonScore)) return null;
        if (MathF.Max(raw[LinkModel.Shoulder].Score, raw[LinkModel.Shoulder + 1].Score) < ShoulderScore) return null;
        if (previous == null) visibility = new();
        var points = visibility.Apply(raw, picture, crop);

        // Every move of the crop shifts the points a little, so it stays for as long as it nearly fits.
        var ideal = CropAround(raw);
        var misfit = Vector2.Distance(crop.Center, ideal.Center) + MathF.Abs(crop.Size.X - ideal.Size.X) / 2;
        if (misfit > CropTolerance * crop.Size.X) crop = ideal;
        return points;
    }
}
