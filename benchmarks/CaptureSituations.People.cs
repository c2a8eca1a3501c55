using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;

namespace Tovix.Benchmarks;

/// <summary>Situations in which it matters whose body is followed, and which of its joints are in the picture.</summary>
sealed partial class CaptureSituations
{
    const int SecondsOfPassing = 9;
    const float MetersApart = 0.45f;   // of two people from the middle between them. Nearer, one hides the other.
    const int SecondsAtBorder = 6;
    const int FilmPicturesPerSecond = 30;

    // Of somebody in front, one for each of the first ways to hold a hand near the head.
    static readonly int[] FrontDegrees = [0, 25, -25, 45];

    /// <summary>Somebody fills the picture down to the waist. Others are whole, but far behind.</summary>
    void StandInFront()
    {
        var missed = 0;
        var people = stage.ShowAll();
        stage.IsInRoom = false;
        foreach (var front in people)
        {
            var others = people.Except([front]).ToArray();
            others[0].LibraryPose("handsOnHips");
            others[1].LibraryPose("armsCrossed");
            foreach (var (i, degrees) in FrontDegrees.Index())
            {
                var side = i % 2 == 0 ? 1 : -1;
                front.Actor.Transform.Rotation = Quaternion.Identity;
                front.Actor.Transform.Position = new(0.12f * side, 0, 0);
                others[0].Actor.Transform.Position = new(-0.6f * side, 0, -2.2f);
                others[1].Actor.Transform.Position = new(-1.3f * side, 0, -2.8f);
                front.LibraryPose("relaxed");
                HandNearHead.All[i].Apply(front);
                Aim(front, degrees: 0, bottom: Middle(front, BonePath.LeftUpLeg).Y + 0.1f);
                front.Actor.Transform.Rotation = Maths.AngleAxis(degrees, Vector3.UnitY);
                BenchHost.Frame();
                Follow($"in front {front.Actor.index} {i}", stage.Camera.Photograph());
                // Only the others have legs in the picture.
                if (captured.Seen.Body is not { } body || body[LandmarkIds.Pose.LEFT_KNEE].Visibility > 0) missed++;
            }
            front.Actor.Transform.Rotation = Quaternion.Identity;
        }
        foreach (var figure in people) figure.Actor.Transform.Position = default;
        stage.IsInRoom = true;
        Limits.PrintRow($"people in front who are not copied, of {people.Length * FrontDegrees.Length}", missed, 0);
    }

    /// <summary>Two people walk around each other, so that each hides the other in turn.</summary>
    void PassEachOther()
    {
        var people = stage.ShowAll()[..2];
        stage.ShowAll()[2].Actor.Object.Active = false;
        people[0].LibraryPose("cheering");
        people[1].LibraryPose("handsOnHips");
        stage.Camera.Aim(people[0].Actor, new(0, 0.95f, 0), distance: 3.4f, degrees: 0);
        captured.Reset();
        var changes = 0;
        int? followed = null;
        for (var i = 0; i < SecondsOfPassing * PicturesPerSecond; i++)
        {
            var (z, x) = MathF.SinCos(i * MathF.Tau / 6 / PicturesPerSecond);
            people[0].Actor.Transform.Position = new(x, 0, z * 0.4f);
            people[1].Actor.Transform.Position = new(-x, 0, -z * 0.4f);
            BenchHost.Frame();
            var picture = stage.Camera.Photograph();
            captured.Follow(picture, 1f / PicturesPerSecond);
            if (i % PicturesPerSecond == 0) Save($"passing {i:000}", picture);
            if (captured.Seen.Body is not { } body || MathF.Abs(x) < MetersApart) continue;
            var errors = Array.ConvertAll(people, figure =>
                Studio.LimbErrors(Studio.TruePoints(figure.Actor, stage.Camera), body).DefaultIfEmpty().Average());
            var seen = errors[0] < errors[1] ? 0 : 1;
            if (seen != (followed ?? seen)) changes++;
            followed = seen;
        }
        foreach (var figure in people) figure.Actor.Transform.Position = default;
        Limits.PrintRow("two who pass each other: changes between them", changes, 0);
    }

    /// <summary>Somebody sways a little and moves their arms, so that an elbow is now and then outside the picture.</summary>
    void MoveElbowAcrossBorder()
    {
        const float Distance = 1.6f;
        var figure = stage.ShowOnly("tomo");
        var low = figure.LibraryPose("handsOnHips");
        var high = figure.LibraryPose("cheering");
        figure.Show(Shoot.Between(low, high, 0.5f));
        var elbow = figure.Actor.rig.GetBindingNode(BonePath.LeftForeArm)!.Position;
        var toBorder = Distance * MathF.Tan(Shot.FieldOfView / 2 * Maths.Radians) * Shot.Width / Shot.Height * MathF.Sign(elbow.X);
        captured.Reset();
        var largestJump = 0f;
        Vector3? before = null;
        for (var i = 0; i < SecondsAtBorder * FilmPicturesPerSecond; i++)
        {
            figure.Show(Shoot.Between(low, high, 0.5f - 0.5f * MathF.Cos(i * 0.025f)));
            var sway = 0.15f * MathF.Sin(i * 0.08f);
            stage.Camera.Aim(figure.Actor, new(elbow.X - toBorder - sway * MathF.Sign(elbow.X), 1.35f, elbow.Z), Distance, degrees: 0);
            var picture = stage.Camera.Photograph();
            captured.Follow(picture, 1f / FilmPicturesPerSecond);
            if (i % FilmPicturesPerSecond == 0) Save($"elbow {i:000}", picture);
            var hand = captured.Actor.rig.Figure.Bone(HumanBone.LeftHand)!.Position;
            // The figure first has to reach the pose.
            if (before is { } last && i > FilmPicturesPerSecond) largestJump = MathF.Max(largestJump, Vector3.Distance(last, hand));
            before = hand;
        }
        Limits.PrintRow("an elbow at the border: cm that the hand jumps", largestJump * 100, 3);
    }
}
