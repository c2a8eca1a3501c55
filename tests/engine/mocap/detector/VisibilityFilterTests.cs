/*
 * Feeds hand-made key points to a stateful visibility filter and checks whether the knees come out
 * as visible. SeesKnee builds one frame per call and passes it to the filter in the field, so the
 * number and order of the calls are part of what a test says. Putting a new filter in the field
 * stands for a person who has just been found. xUnit makes a new instance of the class for each
 * case, so nothing is remembered between tests.
 */
using System.Numerics;
using RuruzAdi.Vision;
using Tovix.Platform;
using Xunit;

namespace Tovix.Tests;

public sealed class VisibilityFilterTests
{
    static readonly Pixels Picture = new(200, 200);

    VisibilityFilter filter = new();

    [Fact]
    public void A_knee_must_be_seen_for_a_while_but_vanishes_at_once()
    {
        Assert.False(SeesKnee(0.1f));
        // One good frame in ten must not add up: the nine bad ones in between take back whatever
        // the good one gained.
        for (var i = 0; i < 100; i++) Assert.False(SeesKnee(i % 10 == 0 ? 0.8f : 0.1f));   // the edge of a table
        // The results of these five are ignored, as the test leaves open when the knee appears, as
        // long as the sixth good frame shows it.
        for (var i = 0; i < 5; i++) SeesKnee(0.8f);
        Assert.True(SeesKnee(0.8f));
        Assert.False(SeesKnee(0.1f));
    }

    [Theory]
    [InlineData(0.9f, false)]   // An arm has come before it.
    [InlineData(0.5f, true)]
    public void A_knee_vanishes_when_it_is_suddenly_seen_half_as_well(float usualScore, bool stays)
    {
        // The first score becomes the usual one. 0.35 is less than half of 0.9 but more than half
        // of 0.5, so the knee stays in the second case.
        Assert.True(SeesKnee(usualScore));
        Assert.Equal(stays, SeesKnee(0.35f));
    }

    [Fact]
    public void Somebody_who_has_just_been_found_is_seen_at_once_but_not_with_joints_on_the_edge_of_the_picture()
    {
        Assert.True(SeesKnee(0.8f));
        filter = new();
        Assert.False(SeesKnee(0.8f, y: 199));
    }

    [Fact]
    public void A_joint_that_moves_a_little_near_the_edge_of_the_picture_stays_seen_or_unseen()
    {
        Assert.True(SeesKnee(0.8f, y: 194));
        Assert.True(SeesKnee(0.8f, y: 197));
        Assert.False(SeesKnee(0.8f, y: 199));
        // Twenty frames are far more than the six that suffice in the middle of the picture, so it
        // is the edge that keeps the joint unseen, not a wait.
        for (var i = 0; i < 20; i++) Assert.False(SeesKnee(0.8f, y: 197));
    }

    [Fact]
    public void The_knee_of_somebody_whose_hips_are_below_the_picture_is_seen_only_with_more_of_the_legs()
    {
        Assert.True(SeesKnee(0.8f, hipY: 199));
        filter = new();
        Assert.False(SeesKnee(0.8f, hipY: 199, otherLegScore: 0.1f));
        filter = new();
        Assert.True(SeesKnee(0.8f, hipY: 100, otherLegScore: 0.1f));
    }

    [Theory]
    [InlineData(118, 0.8f, 180, 0.1f, false)]   // A hand lies before the hips.
    [InlineData(118, 0.8f, 122, 0.8f, false)]   // Both hands are held before the lens.
    [InlineData(118, 0.8f, 199, 0.8f, false)]   // The picture ends below the hips.
    [InlineData(150, 0.1f, 180, 0.8f, false)]   // A hand lies on a table.
    [InlineData(118, 0.8f, 180, 0.8f, true)]   // A thigh points at the lens.
    public void What_looks_like_legs_of_somebody_at_a_table_is_not_seen(
        float kneeY, float kneeScore, float ankleY, float ankleScore, bool isLeg)
    {
        var raw = new KeyPoint[LinkModel.BodyKeyPoints];
        for (var side = 0; side < 2; side++)
        {
            var x = side == 0 ? 115 : 85;
            raw[LinkModel.Shoulder + side] = new(new(x, 60), 0.9f);
            raw[LinkModel.Hip + side] = new(new(x, 115), 0.6f);
            raw[LinkModel.Knee + side] = new(new(x, kneeY), kneeScore);
            raw[LinkModel.Ankle + side] = new(new(x, ankleY), ankleScore);
        }
        var seen = filter.Apply(new(Crop.Whole(Picture), raw), Picture);
        // The end of a range is exclusive, so this stops before the ankles.
        Assert.All(seen[LinkModel.Knee..LinkModel.Ankle], knee => Assert.Equal(isLeg, knee.IsVisible));
    }

    bool SeesKnee(float score, float y = 150, float hipY = 100, float otherLegScore = 0.9f)
    {
        var raw = new KeyPoint[LinkModel.BodyKeyPoints];
        Array.Fill(raw, new(new Vector2(100), 0.9f));
        // The order matters: this overwrites the scores from the knees on, and the lines below
        // then replace the hips and the one knee under test.
        Array.Fill(raw, new(new Vector2(100), otherLegScore), LinkModel.Knee, LinkModel.BodyKeyPoints - LinkModel.Knee);
        raw[LinkModel.Hip] = raw[LinkModel.Hip + 1] = new(new(100, hipY), 0.9f);
        raw[LinkModel.Knee] = new(new(100, y), score);
        return filter.Apply(new(Crop.Whole(Picture), raw), Picture)[LinkModel.Knee].IsVisible;
    }
}
