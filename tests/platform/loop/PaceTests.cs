using System.Diagnostics;
using Xunit;

namespace Tovix.Platform.Tests;

public class PaceTests
{
    [Fact]
    public void Work_for_times_of_rest_runs_once_a_second_after_the_last_change() => Stage.Run(() =>
    {
        Changes.Next();
        Pace.Frame();
        var runs = 0;
        Pace.AtRest = () => runs++;
        var sinceChange = Stopwatch.StartNew();
        while (runs == 0 && sinceChange.Elapsed.TotalSeconds < 20) Pace.Frame();
        Assert.InRange(sinceChange.Elapsed.TotalSeconds, 1, 19);
        Changes.Next();
        for (var i = 0; i < 15; i++) Pace.Frame();
        Assert.Equal(1, runs);
    });
}
