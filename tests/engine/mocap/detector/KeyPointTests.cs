/*
 * Checks how several runs on one photograph are combined into one set of points.
 */
using RuruzAdi.Vision;
using Xunit;

namespace Tovix.Tests;

public sealed class KeyPointTests
{
    [Fact]
    public void A_point_of_a_photograph_is_where_most_runs_see_it_and_not_between_two_places()
    {
        // The first point averages 0 and 1 to 0.5. The second is at 400 in four runs and at 600 in
        // six, so 600 wins instead of 520. The last is scattered and hidden in one run.
        var runs = Enumerable.Range(0, 10).Select(static run => new KeyPoint[]
        {
            new(new(run % 2, 0), 1),
            new(new(run % 3 == 0 ? 400 : 600, 300), 0.5f),
            new(new(1000, 1000), 1),
            new(new(500, run < 4 ? 500 : 50 * run), 0.5f, IsVisible: run < 9),
        });
        var points = KeyPoint.Combine([.. runs], isCovered: true)!;
        Assert.Equal(0.5f, points[0].Position.X, 0.01f);
        Assert.Equal(600, points[1].Position.X, 0.01f);
        Assert.True(points[1].IsVisible);
        Assert.False(points[3].IsVisible);
        Assert.True(KeyPoint.Combine([.. runs])![3].IsVisible);
        Assert.Null(KeyPoint.Combine([]));
    }
}
