using RuruzAdi.Vision;
using Xunit;

namespace Tovix.Tests;

public sealed class KeyPointTests
{
    [Fact]
    public void The_mean_of_a_photograph_is_between_its_runs_and_outlasts_one_that_sees_nobody()
    {
        KeyPoint[]? mean = null;
        for (var run = 1; run <= 20; run++) mean = KeyPoint.Mean(mean, run == 9 ? null : [new(new(run % 2 * 10, 0), 1)], run);
        Assert.InRange(mean![0].Position.X, 4, 6);
    }
}
