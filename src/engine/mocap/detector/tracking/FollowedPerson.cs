using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi.Vision;

/// <summary>What is known of the person who is followed. It tells whether somebody in the next picture is the same one.</summary>
sealed class FollowedPerson
{
    // How much somebody can seem to change between two pictures: the way of most points in metres, and the colour of the clothes. In
    // company, whoever differs more is somebody else, who hides the person. The longer that takes, the less is known.
    const float MaxChange = 1;
    const float MaxChangeInCompany = 0.3f;
    const float UsualChange = 0.05f;   // Below it, the person who is seen most clearly is the most alike.
    const float ChangePerColor = 0.006f;   // on a scale of 0 to 255
    const float ColorCutoffHz = 0.5f;
    const float ColorCutoffHzInCompany = 0.2f;   // or it would change to that of somebody who passes in front
    const float VelocityCutoffHz = 0.85f;
    const float DoubtPerSecond = 0.75f;
    const float SecondsInCompany = 2;
    const float SecondsToWait = 2;
    const float SecondsToReappear = 0.15f;   // Whoever is in front is not seen in every picture.

    // An arm before the lens can look like somebody, but less clearly than the person did. A person who is half hidden hardly changes.
    const float ShareOfClarity = 0.75f;
    const float ShareIfCovered = 0.8f;
    const float SurelyClear = 0.5f;   // An arm reaches about 0.35.
    const float MaxChangeIfUnclear = 0.15f;
    const float FadePerSecond = 0.3f;   // of the clarity that is expected, as the person may have turned or sat down
    const float ForgottenPerSecond = 0.075f;   // Once the person is lost, others are found in the end who are never as clear.

    Vector2 velocity;   // in pixels per second
    Vector3 clothes;
    float usualClarity;
    float recentClarity;
    float secondsPerPicture;
    float secondsSinceSeen;
    float secondsAlone;
    float secondsCovered;
    float secondsSinceBehind;
    bool isMissed;

    /// <summary>As they were seen last. Null for nobody.</summary>
    public DetectedPerson? Last { get; private set; }

    /// <summary>Whether somebody else hides the person. Then it is better to see nobody than to change to another.</summary>
    public bool IsHidden => Last != null && isMissed;

    /// <summary>Whether somebody passes before the person, whose limbs cannot be told from their own then.</summary>
    public bool IsCovered => Last != null && SeemsCovered && secondsCovered < SecondsToWait;

    /// <summary>How far the person has probably moved since they were seen.</summary>
    public Vector2 Way => velocity * secondsSinceSeen;

    /// <summary>How far they may be from the expected place, relative to somebody who was seen in the last picture.</summary>
    public float Doubt => isMissed ? 1 + DoubtPerSecond * secondsSinceSeen : 1;

    bool IsInCompany => secondsAlone < SecondsInCompany;

    bool SeemsCovered =>
        IsInCompany && (secondsSinceBehind < SecondsToReappear || Last!.Clarity < recentClarity * ShareIfCovered);

    public bool IsClear(DetectedPerson person) => person.Clarity >= MathF.Min(SurelyClear, usualClarity * ShareOfClarity);

    public void Start(DetectedPerson person, Pixels picture)
    {
        Last = person;
        isMissed = false;
        secondsSinceSeen = 0;
        velocity = default;
        recentClarity = person.Clarity;
        secondsAlone = SecondsInCompany;   // The next look is a closer one, which may differ.
        secondsSinceBehind = SecondsToReappear;
        secondsCovered = 0;
        clothes = ColorOfClothes(picture, person);
    }

    /// <summary>Call this before looking at the next picture of a film.</summary>
    public void Advance(float seconds)
    {
        secondsPerPicture = seconds;
        secondsSinceSeen += seconds;
        if (Last == null) usualClarity *= MathF.Exp(-ForgottenPerSecond * seconds);
    }

    /// <summary>The one who is most like the person, as far as the picture shows it.</summary>
    public DetectedPerson? MostAlike(IEnumerable<DetectedPerson> people, Pixels picture) =>
        people.MinBy(person => MathF.Max(Change(person, picture), UsualChange) / person.Clarity);

    public bool IsSame(DetectedPerson person, Pixels picture)
    {
        var maxChange = !IsClear(person) ? MaxChangeIfUnclear : IsInCompany ? MaxChangeInCompany : MaxChange;
        return Change(person, picture) <= maxChange;
    }

    /// <param name="isBehind">Whether somebody nearer to the camera hides some of their joints.</param>
    public void See(DetectedPerson person, Pixels picture, bool hasCompany, bool isBehind = false)
    {
        if (secondsSinceSeen > 0)   // No time passes between the looks at a photograph.
        {
            var step = (person.Chest - Last!.Chest) / secondsSinceSeen;
            velocity = Vector2.Lerp(velocity, step, KeyPointFilter.Blend(VelocityCutoffHz, secondsPerPicture));
        }
        secondsAlone = hasCompany ? 0 : secondsAlone + secondsPerPicture;
        var cutoffHz = IsInCompany ? ColorCutoffHzInCompany : ColorCutoffHz;
        clothes = Vector3.Lerp(clothes, ColorOfClothes(picture, person), KeyPointFilter.Blend(cutoffHz, secondsPerPicture));
        usualClarity = MathF.Max(usualClarity, person.Clarity);
        if (!IsCovered) recentClarity *= MathF.Exp(-FadePerSecond * secondsPerPicture);
        recentClarity = MathF.Max(recentClarity, person.Clarity);
        secondsSinceSeen = 0;
        isMissed = false;
        Last = person;
        secondsSinceBehind = isBehind ? 0 : secondsSinceBehind + secondsPerPicture;
        secondsCovered = Math.Clamp(secondsCovered + (SeemsCovered ? secondsPerPicture : -secondsPerPicture), 0, SecondsToWait);
    }

    /// <summary>Waits for somebody who can still come back, and forgets anybody else.</summary>
    public void Miss(Pixels picture)
    {
        isMissed = true;
        var mayComeBack = IsInCompany && secondsSinceSeen < SecondsToWait && Crop.IsInside(picture, Last!.Chest + Way, border: 0);
        if (!mayComeBack) Last = null;
    }

    float Change(DetectedPerson person, Pixels picture)
    {
        // They may also have stopped.
        var share = Math.Clamp(Vector2.Dot(person.Chest - Last!.Chest, Way) / MathF.Max(1, Way.LengthSquared()), 0, 1);
        var steps = person.Points.Zip(Last.Points, (now, before) => Vector2.Distance(now.Position, before.Position + Way * share)).Order();
        return steps.ElementAt(person.Points.Length / 2) / Last.PixelsPerMeter / Doubt
            + Vector3.Distance(ColorOfClothes(picture, person), clothes) * ChangePerColor;
    }

    /// <summary>The mean colour between the shoulders and the hips.</summary>
    static Vector3 ColorOfClothes(Pixels picture, DetectedPerson person)
    {
        const int Samples = 8;
        var (left, right) = (person.Points[LinkModel.Shoulder].Position, person.Points[LinkModel.Shoulder + 1].Position);
        var toHips = person.Hips - person.Chest;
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
}
