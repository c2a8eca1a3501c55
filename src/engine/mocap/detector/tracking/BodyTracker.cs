using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi.Vision;

/// <summary>Finds one person and follows them from picture to picture with a square crop.</summary>
sealed class BodyTracker(string weightsFolder) : IDisposable
{
    const int MaxCandidates = 3;

    // In sizes of the face, which is measured from the brows to the chin.
    const float FacesInCrop = 7;
    const float FacesToMiddle = 2;

    const float CropTolerance = 0.04f;   // relative to the side of the crop
    const float MetersToNeighbor = 0.3f;
    const float ClarityOfNeighbor = 0.6f;   // relative to the person; whoever walks past is seen from the side
    const float SecondsBetweenGlances = 0.3f;   // at the whole picture, for company

    // Where a photograph shows no legs, the looks at it come nearer by that part of the crop, twice each. Small hands are seen badly.
    const float StepNearer = 0.1f;
    const int Steps = 5;

    const float ClarityToKeep = 0.85f;   // relative to the look before
    const float MuchClearer = 1.1f;

    readonly BodyNetwork network = new(weightsFolder);
    FollowedPerson person = new();
    VisibilityFilter visibility = new();
    Crop crop;
    bool isMirrored;
    bool isAlone;
    int looks;
    float secondsToGlance;
    (int, int) pictureSize;

    /// <summary>Whether somebody else hides the person. Then it is better to see nobody than to change to another.</summary>
    public bool IsWaiting => person.IsHidden || person.IsCovered;

    /// <summary>By how much a photograph is turned to see the person upright.</summary>
    public float Radians => crop.Radians;

    /// <summary>The network's points, of which both shoulders count as visible; or null.</summary>
    public KeyPoint[]? Track(Pixels picture, float seconds) => Follow(picture, seconds) ?? (IsWaiting ? null : Find(picture));

    public void Forget()
    {
        person = new();
        visibility = new();
    }

    /// <summary>Finds the same person again, or nobody.</summary>
    /// <param name="seconds">The time since the previous picture.</param>
    public KeyPoint[]? Follow(Pixels picture, float seconds)
    {
        isAlone = false;   // Somebody may join them at any time.
        if (pictureSize != (picture.Width, picture.Height)) Forget();   // another film
        pictureSize = (picture.Width, picture.Height);
        person.Advance(seconds);
        if (person.Last == null) return null;
        // Among others, somebody is often seen in only one of both views. Now and then, the network also loses half of somebody in one.
        var found = FindSame(picture, out var others);
        if (found == null || found.Clarity < ClarityToKeep * person.Last.Clarity)
            found = new[] { found, FindSame(picture, out others) }.MaxBy(static look => look?.Clarity);
        if (found == null)
        {
            person.Miss(picture);
            return null;
        }
        // The network hardly sees anybody beside the middle of a crop.
        secondsToGlance -= seconds;
        if (secondsToGlance <= 0)
        {
            secondsToGlance = SecondsBetweenGlances;
            others = [.. others, .. Crowd.Glance(network, picture)];
        }
        var minDistance = MetersToNeighbor * found.PixelsPerMeter;
        var company = others.Where(other => Vector2.Distance(other.Chest, found.Chest) > minDistance).ToArray();
        var hasCompany = company.Any(other => other.Clarity > ClarityOfNeighbor * found.Clarity);
        person.See(found, picture, hasCompany, isBehind: company.Any(other => other.Covers(found)));
        if (!person.IsCovered) return Accept(found, picture);
        MoveCrop(found.Points);
        return null;
    }

    /// <summary>Finds the person in front.</summary>
    /// <param name="face">One that is in the picture. Where little more than a face is, the body is easier to find with it.</param>
    public KeyPoint[]? Find(Pixels picture, Crop? face = null) =>
        Crowd.InFront(FindAll(picture, face), picture) is { } found ? Start(found, picture) : null;

    /// <summary>Finds the person in front, and returns the photograph without anybody else.</summary>
    public Pixels FindAlone(Pixels photograph, Crop? face)
    {
        Forget();
        pictureSize = (photograph.Width, photograph.Height);
        var people = FindAll(photograph, face);
        if (Crowd.InFront(people, photograph) is not { } found) return photograph;
        var alone = Crowd.ShowOnly(found, people, photograph);
        if (people.Count > 1) alone = Crowd.ShowOnly(found, Crowd.FindBeside(network, found, alone), alone);
        isAlone = alone == photograph;
        Start(Turned(found, alone), alone);
        return alone;
    }

    /// <summary>Looks once more at the person who was found in a photograph. They cannot have moved.</summary>
    public KeyPoint[]? LookAgain(Pixels photograph)
    {
        if (person.Last == null) return null;
        // In a film, the less certain of two views decides. The looks at a photograph vote.
        visibility = new();
        var comesNearer = isAlone && !person.Last.Points[LinkModel.Knee..].Any(DetectedPerson.IsUsable);
        var size = comesNearer ? 1 - looks++ / 2 % Steps * StepNearer : 1;
        var found = LookAgain(photograph, out _, size);
        // Now and then, the network loses half of somebody though the crop hardly differs.
        if (found == null || !person.IsSame(found, photograph) || found.Clarity < ClarityToKeep * person.Last.Clarity) found = person.Last;
        person.See(found, photograph, hasCompany: false);
        return Crowd.HideCutArms(Accept(found, photograph), found.PixelsPerMeter, photograph);
    }

    /// <summary>Finds somebody who was last seen in that crop.</summary>
    public KeyPoint[]? Track(Pixels picture, Crop lastCrop)
    {
        Forget();
        var found = new DetectedPerson(lastCrop, network.Detect(picture, lastCrop));
        return found.IsSomebody ? Start(found, picture) : null;
    }

    public void Dispose() => network.Dispose();

    List<DetectedPerson> FindAll(Pixels picture, Crop? face)
    {
        var people = Crowd.Find(network, picture);
        if (face is { } known)
        {
            var owner = BodyBelow(known, picture);
            if (owner.IsSomebody && !owner.IsTooSmallFor(known)) people.RemoveAll(person => person.IsTooSmallFor(known));
            Crowd.Add(people, owner);
        }
        return people.FindAll(person.IsClear);
    }

    /// <summary>The network sees people who are upside down or lie more clearly if the photograph is turned.</summary>
    DetectedPerson Turned(DetectedPerson found, Pixels photograph)
    {
        var clearest = found;
        for (var quarters = 1; quarters < 4; quarters++)
        {
            var place = found.Place with { Radians = quarters * MathF.PI / 2 };
            var turned = new DetectedPerson(place, network.DetectAll(photograph, place, 1, found.Nose)[0]);
            var isUpright = MathF.Cos(DetectedPerson.LeanOfTrunk(turned.Points) - place.Radians) > 0.5f;
            if (isUpright && turned.Clarity > MathF.Max(clearest.Clarity, MuchClearer * found.Clarity)) clearest = turned;
        }
        return clearest;
    }

    DetectedPerson? FindSame(Pixels picture, out IEnumerable<DetectedPerson> others) =>
        LookAgain(picture, out others) is { } found && person.IsSame(found, picture) ? found : null;

    /// <summary>The one who is most like the person, in the place where they should be now.</summary>
    /// <param name="size">How much of the crop is looked at.</param>
    DetectedPerson? LookAgain(Pixels picture, out IEnumerable<DetectedPerson> others, float size = 1)
    {
        // Every second picture is seen as in a mirror. The network makes other mistakes there, and the filters keep what both views have in
        // common.
        isMirrored = !isMirrored;
        var last = person.Last!;
        var view = crop with { Size = crop.Size * size };
        if (person.IsHidden) view = new(crop.Center + person.Way, crop.Size * person.Doubt);
        var people = Look(view, last.Nose + person.Way);
        // In a crop that has grown, somebody beside its middle is found, but not seen clearly.
        if (person.IsHidden && person.MostAlike(people, picture) is { } returning)
            people = Look(new(crop.Center + returning.Chest - last.Chest, crop.Size), returning.Nose);
        others = people;
        return person.MostAlike(people, picture);

        DetectedPerson[] Look(Crop place, Vector2 nose)
        {
            var found = network.DetectAll(picture, isMirrored ? place.Mirrored : place, MaxCandidates, nose, isAlone);
            if (isMirrored) found = Array.ConvertAll(found, LinkModel.WithSidesSwapped);
            return [.. found.Select(points => new DetectedPerson(place, points)).Where(static other => other.IsSomebody)];
        }
    }

    DetectedPerson BodyBelow(Crop face, Pixels picture)
    {
        var place = new Crop(face.ToPicture(new(0.5f, 0.5f + FacesToMiddle)), face.Size * FacesInCrop);
        return new(place, network.DetectAll(picture, place, 1, face.Center)[0]);
    }

    // The visibility filter goes on. What has hidden the person, such as an arm before the lens, may look like knees in the first picture.
    KeyPoint[] Start(DetectedPerson found, Pixels picture)
    {
        isMirrored = false;
        looks = 0;
        crop = found.Place;
        person.Start(found, picture);
        return Accept(found, picture);
    }

    KeyPoint[] Accept(DetectedPerson found, Pixels picture)
    {
        var points = visibility.Apply(found, picture);
        MoveCrop(found.Points);
        return points;
    }

    /// <summary>Every move of the crop shifts the points a little, so it stays for as long as it nearly fits.</summary>
    void MoveCrop(KeyPoint[] raw)
    {
        var ideal = DetectedPerson.CropAround(raw) with { Radians = crop.Radians };
        var misfit = Vector2.Distance(crop.Center, ideal.Center) + MathF.Abs(crop.Size.X - ideal.Size.X) / 2;
        if (misfit > CropTolerance * crop.Size.X) crop = ideal;
    }
}
