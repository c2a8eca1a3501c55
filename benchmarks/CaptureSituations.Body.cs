/*
 * Tests the captured figure where hips, hands, ground contact or the whole body are hard to read
 * from the picture. Each test poses a figure on the shared stage, aims the camera, lets the
 * captured figure follow, and only then reads its bones or skin. It keeps the worst value over all
 * its pictures and prints that against a limit. FollowAll supplies the loop over figures, poses
 * and angles for the tests that show whole bodies, while CoverLens plays a film and therefore
 * resets the captured figure itself.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using static Tovix.Platform.HumanBone;

namespace Tovix.Benchmarks;

/// <summary>Situations in which the body itself says where its hidden or inexact parts have to be.</summary>
sealed partial class CaptureSituations
{
    /// <summary>Somebody behind a table that hides their hips.</summary>
    void TurnAway()
    {
        var table = AddTable();
        var largestTwist = 0f;
        foreach (var id in Stage.FigureIds)
        {
            var figure = stage.ShowOnly(id);
            figure.LibraryPose("relaxed");
            var hips = Middle(figure, BonePath.LeftUpLeg);
            // The top of the table comes 15 cm above the hips: hips at 0.9 m put its origin at
            // 0.31 m and its top at 1.05 m. It stands on the negative z side, where the camera is
            // at about 180 degrees.
            table.Transform.Position = new(hips.X, hips.Y + 0.15f - TableHeight, hips.Z - 0.65f);
            foreach (var degrees in new[] { 130, 180, 220 })
            {
                Aim(figure, degrees, bottom: hips.Y - 0.1f);
                Follow($"turned away {id} {degrees}", stage.Camera.Photograph());
                largestTwist = Math.Max(largestTwist, Twist());
            }
        }
        // AddTable expects a single prop in the scene, so each test has to remove its table.
        table.Destroy();
        Limits.PrintRow("turned away behind a table: degrees of twist", largestTwist, MaxTwistDegrees);
    }

    /// <summary>The angle between shoulders and hips, about the axis of the trunk.</summary>
    float Twist()
    {
        var figure = captured.Actor.rig.Figure;
        var shoulders = figure.Bone(RightUpperArm)!.Position - figure.Bone(LeftUpperArm)!.Position;
        var hips = figure.Bone(RightUpperLeg)!.Position - figure.Bone(LeftUpperLeg)!.Position;
        // The sign is dropped, so a twist to either side counts the same towards the limit.
        return MathF.Abs(PoseViewHelper.TwistDegrees(figure.Bone(UpperChest)!.Position - figure.Bone(Hips)!.Position, hips, shoulders));
    }

    void RestHands()
    {
        var deepest = 0f;
        var farthest = 0f;
        FollowAll(["handsOnHips", "onChair", "crossLegged"], () =>
        {
            foreach (var hand in new[] { LeftHand, RightHand })
            {
                // Depth is positive within the body and negative outside it. Both maxima start at
                // 0, so depths of 0.02 and -0.05 end as 2 cm within and 5 cm away.
                var depth = FigureSkin.Depth(captured.Actor, hand);
                deepest = Math.Max(deepest, depth);
                farthest = Math.Max(farthest, -depth);
            }
        });
        Limits.PrintRow("hands on hips or thighs: cm within them", deepest * 100, 3);
        Limits.PrintRow("hands on hips or thighs: cm away from them", farthest * 100, 6);
    }

    void LieOnGround()
    {
        var lowest = 0f;
        var highest = 0f;
        FollowAll(["leaningBack", "lyingSide"], () =>
        {
            // The ground is at height 0. As both extremes start there, a figure that only floats
            // reports 0 cm below it.
            var height = FigureSkin.LowestY(captured.Actor);
            lowest = Math.Min(lowest, height);
            highest = Math.Max(highest, height);
        });
        Limits.PrintRow("sitting or lying on the ground: cm below it", -lowest * 100, GroundMeters * 100);
        Limits.PrintRow("sitting or lying on the ground: cm above it", highest * 100, GroundMeters * 100);
    }

    /// <summary>Somebody else holds an arm before the lens for two seconds.</summary>
    void CoverLens()
    {
        const float MetersToArm = 0.22f;
        const float NearestMeters = 0.05f;
        const float HeightOfArm = 1.35f;
        var arm = Stage.AddFigure("tomo");
        arm.LibraryPose("relaxed");
        foreach (var isLeft in new[] { true, false }) arm.PlaceHand(isLeft, new(1.3f, 0, 0), elbow: -Vector3.UnitY);
        var near = stage.Camera.Near;
        // The arm is 22 cm from the lens, so the near plane has to be closer than that for it to
        // be drawn. The old value is put back after the film.
        stage.Camera.Near = NearestMeters;
        var performer = stage.ShowOnly("mira");
        performer.LibraryPose("relaxed");
        var largestTurn = 0f;
        foreach (var bottom in new[] { 0.9f, 0.5f })
        {
            Aim(performer, 0, bottom);
            var lens = stage.Camera.Transform.Position;
            captured.Reset();
            Vector3[]? before = null;
            for (var i = 0; i < 5 * PicturesPerSecond; i++)
            {
                var seconds = (float)i / PicturesPerSecond;
                // Rises from 0 to 1 between 0.6 and 1.2 s and falls back between 2.6 and 3.2 s. At
                // 2 s it is 1 - 0 = 1, at 4 s it is 1 - 1 = 0. At 0 the arm is 30 cm lower than at
                // 1.
                var cover = Maths.SmoothStep(0.6f, 1.2f, seconds) - Maths.SmoothStep(2.6f, 3.2f, seconds);
                arm.Actor.Transform.Position = new(0.5f, lens.Y - HeightOfArm - 0.3f * (1 - cover), lens.Z - MetersToArm);
                BenchHost.Frame();
                var picture = stage.Camera.Photograph();
                captured.Follow(picture, 1f / PicturesPerSecond);
                if (i % PicturesPerSecond == 0) Save($"covered {bottom} {i:000}", picture);
                // The reference is renewed until the picture at 7 / 15 s, before the arm starts to
                // rise. Later pictures are compared with that one and not with their predecessor,
                // so a slow drift adds up and shows.
                if (seconds < 0.5f) before = Legs();
                else largestTurn = Math.Max(largestTurn, before!.Zip(Legs(), Maths.Angle).Max());
            }
        }
        stage.Camera.Near = near;
        arm.Actor.Object.Destroy();
        Limits.PrintRow("an arm covers the lens: largest turn of a leg", largestTurn, 5);
    }

    /// <summary>Shows every figure in these poses from three sides, from head to foot.</summary>
    void FollowAll(string[] poses, Action measure)
    {
        // The callback runs straight after each picture, while the captured figure still has the
        // pose that belongs to it.
        foreach (var id in Stage.FigureIds)
        {
            var figure = stage.ShowOnly(id);
            foreach (var pose in poses)
            {
                figure.LibraryPose(pose);
                foreach (var degrees in new[] { -35, 0, 35 })
                {
                    stage.Camera.AimAtBody(figure.Actor, degrees);
                    Follow($"{pose} whole {id} {degrees}", stage.Camera.Photograph());
                    measure();
                }
            }
        }
    }
}
