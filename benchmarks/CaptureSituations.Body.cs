using RuruzAdi;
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
            table.Transform.Position = new(hips.X, hips.Y + 0.15f - TableHeight, hips.Z - 0.65f);
            foreach (var degrees in new[] { 130, 180, 220 })
            {
                Aim(figure, degrees, bottom: hips.Y - 0.1f);
                Follow($"turned away {id} {degrees}", stage.Camera.Photograph());
                largestTwist = Math.Max(largestTwist, Twist());
            }
        }
        table.Destroy();
        Limits.PrintRow("turned away behind a table: degrees of twist", largestTwist, MaxTwistDegrees);
    }

    /// <summary>The angle between shoulders and hips, about the axis of the trunk.</summary>
    float Twist()
    {
        var figure = captured.Actor.rig.Figure;
        var shoulders = figure.Bone(RightUpperArm)!.Position - figure.Bone(LeftUpperArm)!.Position;
        var hips = figure.Bone(RightUpperLeg)!.Position - figure.Bone(LeftUpperLeg)!.Position;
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
            var height = FigureSkin.LowestY(captured.Actor);
            lowest = Math.Min(lowest, height);
            highest = Math.Max(highest, height);
        });
        Limits.PrintRow("sitting or lying on the ground: cm below it", -lowest * 100, GroundMeters * 100);
        Limits.PrintRow("sitting or lying on the ground: cm above it", highest * 100, GroundMeters * 100);
    }

    /// <summary>Shows every figure in these poses from three sides, from head to foot.</summary>
    void FollowAll(string[] poses, Action measure)
    {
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
