/*
 * Checks that repeated runs on a still picture are averaged until run 1 comes again.
 */
using RuruzAdi.Vision;
using Xunit;

namespace Tovix.Tests;

public sealed class KeyPointFilterTests
{
    [Fact]
    public void A_photograph_gives_the_mean_of_all_runs_and_the_next_one_starts_afresh()
    {
        var filter = new KeyPointFilter();
        var x = 0f;
        // Odd runs see 10 and even ones 0, so the mean is 5.
        for (var run = 1; run <= 20; run++) x = filter.ApplyToStill([new(new(run % 2 * 10, 0), 1)], run)![0].Position.X;
        Assert.InRange(x, 4, 6);
        Assert.Equal(50, filter.ApplyToStill([new(new(50, 0), 1)], run: 1)![0].Position.X);
    }
}
