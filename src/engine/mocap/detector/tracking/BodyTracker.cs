using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi.Vision;

/// <summary>Finds one person and follows them from picture to picture with a square crop.</summary>
sealed class BodyTracker(string weightsFolder) : IDisposable
{
    const float ShoulderScore = 0.1f;
    const float ScoreToShapeCrop = 0.25f;
    const float PersonScore = 0.36f;
    const int PointsInPersonScore = 7;
    const int MaxCandidates = 3;
    const float FaceWeight = 0.8f;   // The crop around a face often leaves out legs that are in the picture.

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
    public KeyPoint[]? Follow(Pixels picture)
    {
        if (previous == null) return null;
        // Every second picture is seen as in a mirror. The network makes other mistakes there, and the filters keep what both views have in
        // common.
        isMirrored = !isMirrored;
        var raw = network.Detect(picture, isMirrored ? crop.Mirrored : crop, previous[LinkModel.Nose].Position);
        if (isMirrored) raw = LinkModel.WithSidesSwapped(raw);
        return previous = IsPerson(raw) ? Accept(raw, picture) : null;
    }

    /// <summary>Finds the person who is seen best.</summary>
    /// <param name="face">One that is in the picture. Where little more than a face is, the body is easier to find with it.</param>
    public KeyPoint[]? Find(Pixels picture, Crop? face = null)
    {
        previous = null;
        var bestScore = 0f;
        foreach (var person in network.DetectAll(picture, Crop.Whole(picture), MaxCandidates))
            if (person.Any(IsUsable)) Look(CropAround(person), person[LinkModel.Nose].Position, weight: 1);
        if (face is { } known)
        {
            var body = new Crop(known.ToPicture(new(0.5f, 0.5f + FacesToMiddle)), known.Size * FacesInCrop);
            Look(body, known.Center, FaceWeight);
        }
        return previous == null ? null : Start(previous, picture);

        void Look(Crop place, Vector2 nose, float weight)
        {
            var raw = network.Detect(picture, place, nose);
            var score = raw.Average(static point => point.Score) * weight;
            if (score <= bestScore || !IsPerson(raw)) return;
            bestScore = score;
            crop = place;
            previous = raw;
        }
    }

    /// <summary>Finds somebody who was last seen in that crop.</summary>
    public KeyPoint[]? Track(Pixels picture, Crop lastCrop)
    {
        crop = lastCrop;
        var raw = network.Detect(picture, crop);
        return previous = IsPerson(raw) ? Start(raw, picture) : null;
    }

    /// <summary>Wider while a joint is missing; otherwise the crop would close in on the others and never find it again.</summary>
    public static Crop CropAround(KeyPoint[] raw)
    {
        var isComplete = raw.Skip(LinkModel.Shoulder).All(IsUsable);
        return Crop.Around(raw.Where(IsUsable).Select(static point => point.Position), isComplete ? Margin : SearchMargin);
    }

    public void Dispose() => network.Dispose();

    static bool IsUsable(KeyPoint point) => point.Score >= ScoreToShapeCrop;

    static bool IsPerson(KeyPoint[] raw) =>
        raw.Select(static point => point.Score).OrderDescending().Take(PointsInPersonScore).Average() >= PersonScore
        && MathF.Max(raw[LinkModel.Shoulder].Score, raw[LinkModel.Shoulder + 1].Score) >= ShoulderScore;

    KeyPoint[] Start(KeyPoint[] raw, Pixels picture)
    {
        visibility = new();
        isMirrored = false;
        return Accept(raw, picture);
    }

    KeyPoint[] Accept(KeyPoint[] raw, Pixels picture)
    {
        var points = visibility.Apply(raw, picture, crop);

        // Every move of the crop shifts the points a little, so it stays for as long as it nearly fits.
        var ideal = CropAround(raw);
        var misfit = Vector2.Distance(crop.Center, ideal.Center) + MathF.Abs(crop.Size.X - ideal.Size.X) / 2;
        if (misfit > CropTolerance * crop.Size.X) crop = ideal;
        return points;
    }
}
