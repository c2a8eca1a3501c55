/*
 * Tilts the left hand of a sitting figure by 40 degrees either way about two axes, lays it on the
 * body, and measures how deep the fingertips remain in it.
 */
using RuruzAdi;
using Tovix.Benchmarks;
using Tovix.Platform;
using Xunit;
using static Tovix.Platform.HumanBone;

namespace Tovix.Tests;

public sealed class BodySurfaceTests : StudioTest
{
    const float MaxDepth = 0.02f;   // in metres; it includes the skin around a wrist, which is thicker than a finger

    [Fact]
    public void Hands_that_are_tilted_into_a_thigh_are_laid_on_it_with_all_their_fingers() => Run(() =>
    {
        var actor = AddActor();
        new PosedFigure(actor).LibraryPose("onChair");
        var figure = actor.rig.Figure;
        var hand = figure.Bone(LeftHand)!;
        var start = hand.Rotation;
        foreach (var axis in new[] { figure.Transform.Forward, figure.Transform.Right })
            foreach (var degrees in new[] { -40, 40 })
            {
                // Starts from the kept rotation, as laying the hand down changes it and the tilts
                // would otherwise add up.
                hand.Rotation = Maths.AngleAxis(degrees, axis) * start;
                BodySurface.Lay(figure, head: default, isLeft: true);
                // The length of the way out is the depth of the tip.
                foreach (var tip in new[] { LeftIndexDistal, LeftMiddleDistal, LeftRingDistal, LeftLittleDistal })
                    Assert.InRange(BodySurface.WayOut(figure, head: default, figure.Bone(tip)!.Position).Length(), 0, MaxDepth);
            }
    });
}
