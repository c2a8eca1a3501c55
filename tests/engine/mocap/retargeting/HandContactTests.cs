using Tovix.Benchmarks;
using Xunit;
using Xunit.Abstractions;

namespace Tovix.Tests;

public sealed class HandContactTests(ITestOutputHelper output) : StudioTest
{
    // Processors compute slightly different points, which can move a hand by a centimetre. If only the directions of the arms are followed,
    // nine hands are misplaced.
    const float MaxError = 0.065f;   // in metres
    const int MaxMisplaced = 1;

    [WeightsFact]
    public void Hands_that_touch_the_head_in_a_picture_do_so_on_the_figure_and_raised_ones_stay_off_it() => Run(() =>
    {
        var follower = AddActor();
        follower.Transform.Position = new(0, 0, -20);
        using var captured = new CapturedFigure(follower, new PosedFigure(follower).LibraryPose("relaxed"));
        var camera = Studio.NewCamera();
        var misplaced = new List<string>();
        foreach (var id in new[] { "mira", "tomo", "piko" })
        {
            var figure = new PosedFigure(AddActor(id));
            foreach (var hand in HandNearHead.All)
            {
                captured.FollowPhotograph(hand.Photograph(figure, camera));
                var error = hand.Error(figure.Actor, follower);
                output.WriteLine($"{hand.Name} {id}: {error} m");
                if (error > MaxError) misplaced.Add($"{hand.Name} {id}");
            }
            figure.Actor.Transform.Position = new(50, 0, 0);
        }
        Assert.True(misplaced.Count <= MaxMisplaced, string.Join(", ", misplaced));
    });
}
