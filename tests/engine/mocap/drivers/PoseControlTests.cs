/*
 * Gives a pose control landmarks that end with the hips and checks that the left hand of the
 * skeleton it drives still moves.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class PoseControlTests : FigureTest
{
    // Detectors of the upper body end with the hips.
    [Fact]
    public void Landmarks_without_legs_move_the_arms() => Run(() =>
    {
        var control = AddActor().rig.Transform.Add<TDPoseControl>();
        control.Init();
        // Indices 0 to 24, so nothing below the hips exists. Odd points lie 0.1 beside the even
        // ones.
        var body = Enumerable.Range(0, 25).Select(static i => new Landmark(new Vector3(0.1f * (i % 2), -0.05f * i, 0), 1)).ToArray();
        // The driven skeleton is the one humanoid that belongs to no actor.
        var skeleton = SceneObject.All<Humanoid>().Single(static figure => figure.Object.Above<ArchiveActor>() == null);
        var hand = skeleton.Bone(HumanBone.LeftHand)!;
        var before = hand.Position;
        control.SetNormalList(body);
        Frames(3);
        Assert.True(Vector3.Distance(before, hand.Position) > 0.1f);
    });
}
