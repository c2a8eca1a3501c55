/*
 * Seats a figure with crossed legs, leans it back, lifts it, and checks that grounding brings the
 * lowest point of its skin to the floor.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Benchmarks;
using Tovix.Platform;
using Xunit;

namespace Tovix.Tests;

public sealed class GroundingTests : StudioTest
{
    const float Tolerance = 0.02f;   // in metres

    [Theory]
    [InlineData(0, false)]
    [InlineData(30, false)]
    [InlineData(70, false)]
    [InlineData(0, true)]
    public void Somebody_who_sits_on_the_ground_rests_on_the_seat_or_on_the_hands_below_it(float degreesBack, bool onHands) => Run(() =>
    {
        var actor = AddActor();
        var figure = new PosedFigure(actor);
        figure.LibraryPose("crossLegged");
        // A height of -1 puts the hands below the seat, so that they touch the ground first.
        foreach (var isLeft in new[] { true, false }) figure.PlaceHand(isLeft, new(0.4f, onHands ? -1 : 0, 0), elbow: Vector3.UnitX);
        var hips = actor.rig.Figure.Bone(HumanBone.Hips)!;
        hips.Rotation = Maths.AngleAxis(-degreesBack, Vector3.UnitX) * hips.Rotation;
        // Lifted by a metre, so that the test can't pass without being set down.
        hips.Position += Vector3.UnitY;
        Grounding.SetDown(actor.rig.Figure, onHands);
        Frames();   // The skin follows.
        Assert.InRange(FigureSkin.LowestY(actor), -Tolerance, Tolerance);
    });
}
