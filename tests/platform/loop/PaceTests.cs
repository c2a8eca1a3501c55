/*
 * Checks that Pace.AtRest runs once per change, and not before three seconds without another.
 */
using System.Diagnostics;
using Xunit;

namespace Tovix.Platform.Tests;

public class PaceTests
{
    [Fact]
    public void Work_for_times_of_rest_runs_once_after_each_change() => Stage.Run(() =>
    {
        var runs = 0;
        Pace.AtRest = () => runs++;
        try
        {
            for (var rest = 1; rest <= 2; rest++)
            {
                Changes.Next();
                var sinceChange = Stopwatch.StartNew();
                Pace.Frame(hurry: true);   // notices the change
                // The limit of 300 frames makes a missing call fail the test instead of hanging
                // it.
                for (var frames = 0; runs < rest && frames < 300; frames++) Pace.Frame();
                Assert.True(sinceChange.Elapsed.TotalSeconds >= 3);
                for (var i = 0; i < 5; i++) Pace.Frame();
                Assert.Equal(rest, runs);
            }
        }
        finally { Pace.AtRest = null; }
    });
}
