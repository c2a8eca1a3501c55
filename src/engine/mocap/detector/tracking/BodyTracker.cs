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
    const float FaceWeight = 0.6f;   // The crop around a face often leaves out legs that are in the picture.

    // In sizes of the face, which is measured from the brows to the chin.
    const float FacesInCrop = 7;
    const float FacesToMiddle = 2;

    // Relative to the side of the crop.
    const float Margin = 1.2f;
    const float SearchMargin = 1.7f;
    const float CropTolerance = 0.04f;

    // How much somebody can seem to change between two pictures: the way of most points in metres, and the colour of the clothes. In
    // company, whoever differs more is somebody else, who hides the person. The longer that takes, the less is known.
    const float MaxChange = 1;
    const float MaxChangeInCompany = 0.3f;
    const float UsualChange = 0.05f;   // Below it, the person who is seen most clearly is the most alike.
    const float ChangePerColor = 0.006f;   // on a scale of 0 to 255
    const float ColorBlendPerPicture = 0.2f;
    const float VelocityBlendPerPicture = 0.3f;
    const float DoubtPerPicture = 0.05f;
    const float MetersToNeighbor = 0.3f;
    const int PicturesInCompany = 30;
    const int PicturesBetweenLooks = 10;   // at the whole picture, for company
    const int PicturesToWait = 30;

    // An arm before the lens can look like somebody, but less clearly than the person did. A person who is half hidden hardly changes.
    const float ShareOfClarity = 0.75f;
    const float SurelyClear = 0.5f;   // An arm reaches about 0.35.
    const float MaxChangeIfUnclear = 0.15f;
    const float ForgottenPerPicture = 0.005f;   // Once the person is lost, others are found in the end who are never as clear.

    readonly BodyNetwork network = new(weightsFolder);
    VisibilityFilter visibility = new();
    Crop crop;
    KeyPoint[]? previous;
    bool isMirrored;
    Vector2 velocity;   // in pixels per picture
    Vector3 clothes;
    float usualClarity;
    int picturesHidden;
    int picturesAlone;
    int picturesFollowed;
    (int, int) pictureSize;

    /// <summary>Whether somebody else hides the person. Then it is better to see nobody than to change to another.</summary>
    public bool IsWaiting => previous != null && picturesHidden > 0;

    /// <summary>How far somebody may be from the expected place, relative to somebody who was seen in the last picture.</summary>
    float Doubt => 1 + DoubtPerPicture * picturesHidden;

    /// <summary>The network's points, of which both shoulders count as visible; or null.</summary>
    public KeyPoint[]? Track(Pixels picture) => Follow(picture) ?? (IsWaiting ? null : Find(picture));

    /// <summary>Finds the same person again, or nobody.</summary>
    public KeyPoint[]? Follow(Pixels picture)
    {
        if (pictureSize != (picture.Width, picture.Height))
        {
            // another film
            previous = null;
            usualClarity = 0;
        }
        pictureSize = (picture.Width, picture.Height);
        if (previous == null)
        {
            usualClarity *= 1 - ForgottenPerPicture;
            return null;
        }
        var way = velocity * (picturesHidden + 1);
        var view = IsWaiting ? new(crop.Center + way, crop.Size * Doubt) : crop;
        // Every second picture is seen as in a mirror. The network makes other mistakes there, and the filters keep what both views have in
        // common.
        isMirrored = !isMirrored;
        var people = Look(view, previous[LinkModel.Nose].Position + way);
        // In a crop that has grown, somebody beside its middle is found, but not seen clearly.
        if (IsWaiting && people.Length > 0)
            people = Look(new(crop.Center + Chest(people[0]) - Chest(previous), crop.Size), people[0][LinkModel.Nose].Position);
        var raw = people.FirstOrDefault();
        var isInCompany = picturesAlone < PicturesInCompany;
        var maxChange = raw == null || !IsClear(raw) ? MaxChangeIfUnclear : isInCompany ? MaxChangeInCompany : MaxChange;
        if (raw == null || Change(picture, raw, way) > maxChange)
        {
            var mayComeBack = isInCompany && picturesHidden < PicturesToWait && Crop.IsInside(picture, Chest(previous) + way, border: 0);
            if (mayComeBack) picturesHidden++;
            else previous = null;
            return null;
        }
        var minDistance = MetersToNeighbor * PixelsPerMeter(raw);
        var minClarity = ShareOfClarity * Clarity(raw);
        // The network hardly sees anybody beside the middle of a crop.
        if (picturesFollowed++ % PicturesBetweenLooks == 0)
            people = [.. people, .. Everybody(picture).Select(static person => person.Raw)];
        var seesNeighbor = people.Any(other => Clarity(other) > minClarity && Vector2.Distance(Chest(other), Chest(raw)) > minDistance);
        picturesAlone = seesNeighbor ? 0 : picturesAlone + 1;
        velocity = Vector2.Lerp(velocity, (Chest(raw) - Chest(previous)) / (picturesHidden + 1), VelocityBlendPerPicture);
        clothes = Vector3.Lerp(clothes, ColorOfClothes(picture, raw), ColorBlendPerPicture);
        usualClarity = MathF.Max(usualClarity, Clarity(raw));
        picturesHidden = 0;
        return previous = Accept(raw, picture);

        KeyPoint[][] Look(Crop place, Vector2 nose)
        {
            var found = network.DetectAll(picture, isMirrored ? place.Mirrored : place, MaxCandidates, nose);
            if (isMirrored) found = Array.ConvertAll(found, LinkModel.WithSidesSwapped);
            return [.. found.Where(IsPerson).OrderBy(person => MathF.Max(Change(picture, person, way), UsualChange) / Clarity(person))];
        }
    }

    /// <summary>Finds the person in front.</summary>
    /// <param name="face">One that is in the picture. Where little more than a face is, the body is easier to find with it.</param>
    public KeyPoint[]? Find(Pixels picture, Crop? face = null)
    {
        previous = null;
        var bestScore = 0f;
        foreach (var (place, raw) in Everybody(picture)) Consider(place, raw, weight: 1);
        if (face is { } known)
        {
            var body = new Crop(known.ToPicture(new(0.5f, 0.5f + FacesToMiddle)), known.Size * FacesInCrop);
            Consider(body, network.DetectAll(picture, body, 1, known.Center)[0], FaceWeight);
        }
        return previous == null ? null : Start(previous, picture);

        void Consider(Crop place, KeyPoint[] raw, float weight)
        {
            var aside = Chest(raw).X / picture.Width * 2 - 1;
            var clarity = Clarity(raw);
            var score = clarity * clarity * PixelsPerMeter(raw) * weight / (1 + aside * aside);
            if (score <= bestScore || !IsPerson(raw) || !IsClear(raw)) return;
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

    /// <summary>Those whom the network finds in the whole picture, each seen from nearby.</summary>
    IEnumerable<(Crop Place, KeyPoint[] Raw)> Everybody(Pixels picture) =>
        from person in network.DetectAll(picture, Crop.Whole(picture), MaxCandidates)
        where person.Any(IsUsable)
        let place = CropAround(person)
        select (place, network.DetectAll(picture, place, 1, person[LinkModel.Nose].Position)[0]);

    static bool IsUsable(KeyPoint point) => point.Score >= ScoreToShapeCrop;

    static bool IsPerson(KeyPoint[] raw) =>
        raw.Select(static point => point.Score).OrderDescending().Take(PointsInPersonScore).Average() >= PersonScore
        && MathF.Max(raw[LinkModel.Shoulder].Score, raw[LinkModel.Shoulder + 1].Score) >= ShoulderScore;

    /// <summary>How sure the network is of somebody's points, on average.</summary>
    static float Clarity(KeyPoint[] raw) => raw.Average(static point => point.Score);

    bool IsClear(KeyPoint[] raw) => Clarity(raw) >= MathF.Min(SurelyClear, usualClarity * ShareOfClarity);

    /// <summary>How large somebody is, whatever part of them is in the picture.</summary>
    static float PixelsPerMeter(KeyPoint[] raw)
    {
        // The median, because limbs of a neighbour are too far away, and some point at the camera.
        var sizes = LinkModel.Body.Links.Where(link => IsUsable(raw[link.From]) && IsUsable(raw[link.To]))
            .Select(link => link.In(raw).Length() / link.Meters).Order().ToArray();
        return sizes.Length == 0 ? 0 : sizes[sizes.Length / 2];
    }

    static Vector2 Chest(KeyPoint[] raw) => (raw[LinkModel.Shoulder].Position + raw[LinkModel.Shoulder + 1].Position) / 2;

    static Vector2 Hips(KeyPoint[] raw) => (raw[LinkModel.Hip].Position + raw[LinkModel.Hip + 1].Position) / 2;

    /// <param name="way">How far the person has probably moved since they were seen.</param>
    float Change(Pixels picture, KeyPoint[] raw, Vector2 way)
    {
        // They may also have stopped.
        var share = Math.Clamp(Vector2.Dot(Chest(raw) - Chest(previous!), way) / MathF.Max(1, way.LengthSquared()), 0, 1);
        var steps = raw.Zip(previous!, (now, before) => Vector2.Distance(now.Position, before.Position + way * share)).Order();
        return steps.ElementAt(raw.Length / 2) / PixelsPerMeter(previous!) / Doubt
            + Vector3.Distance(ColorOfClothes(picture, raw), clothes) * ChangePerColor;
    }

    /// <summary>The mean colour between the shoulders and the hips.</summary>
    static Vector3 ColorOfClothes(Pixels picture, KeyPoint[] raw)
    {
        const int Samples = 8;
        var (left, right) = (raw[LinkModel.Shoulder].Position, raw[LinkModel.Shoulder + 1].Position);
        var toHips = Hips(raw) - Chest(raw);
        var sum = Vector4.Zero;
        for (var row = 1; row <= Samples; row++)
            for (var column = 1; column <= Samples; column++)
            {
                var place = Vector2.Lerp(left, right, column / (Samples + 1f)) + toHips * row / (Samples + 1);
                if (!Crop.IsInside(picture, place, border: 0)) continue;
                var pixel = ((picture.Height - 1 - (int)place.Y) * picture.Width + (int)place.X) * 4;
                sum += new Vector4(picture.Bytes[pixel], picture.Bytes[pixel + 1], picture.Bytes[pixel + 2], 1);
            }
        return sum.AsVector3() / MathF.Max(1, sum.W);
    }

    KeyPoint[] Start(KeyPoint[] raw, Pixels picture)
    {
        visibility = new();
        isMirrored = false;
        picturesHidden = 0;
        velocity = default;
        picturesAlone = PicturesInCompany;   // The next look is a closer one, which may differ.
        clothes = ColorOfClothes(picture, raw);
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
