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
}
