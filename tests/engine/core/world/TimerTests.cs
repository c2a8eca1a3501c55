/*
 * Checks the keyed timers of GlobalTimeCom by stepping the loop with chosen frame lengths instead
 * of waiting for real time. A timer has a key, an interval in milliseconds and a maximum count,
 * and its callback receives the number of the call. Tests that leave a timer pending remove it by
 * its key.
 */
using Tovix.Platform;
using Tovix.Platform.Tests;
using Xunit;

namespace Tovix.Tests;

public sealed class TimerTests : EngineTest
{
    static void Pass(int ms, int frames = 1)
    {
        // Loop.Step takes seconds; dividing by 1000.0 avoids integer division, which would turn 16
        // ms into 0.
        for (var i = 0; i < frames; i++) Loop.Step(ms / 1000.0);
    }

    /// <summary>
    /// Three frames of 16 ms make 48 ms, short of 50, and the fourth makes 64. A count of 0 never
    /// fires and -1 has no limit: 16 frames of 20 ms make 320 ms, so three calls at 100. An
    /// interval of -1 fires on each frame.
    /// </summary>
    [Theory]
    [InlineData(50, 1, 16, 3, new int[0])]
    [InlineData(50, 1, 16, 4, new[] { 1 })]
    [InlineData(50, 1, 16, 40, new[] { 1 })]
    [InlineData(50, 0, 16, 40, new int[0])]
    [InlineData(100, -1, 20, 16, new[] { 1, 2, 3 })]
    [InlineData(-1, -1, 20, 3, new[] { 1, 2, 3 })]
    [InlineData(100, 1, 2000, 2, new int[0])]   // a long frame counts as 49 ms
    [InlineData(100, 1, 2000, 3, new[] { 1 })]
    public void Fires_at_multiples_of_the_interval(int interval, int maxCount, int frameMs, int frames, int[] expected) => Run(() =>
    {
        var calls = new List<int>();
        Assert.True(GlobalTimeCom.Get.AddTimer("test", interval, maxCount, calls.Add));
        Pass(frameMs, frames);
        GlobalTimeCom.Get.RemoveTimerByKey("test");
        Assert.Equal(expected, calls);
    });

    [Fact]
    public void Adding_a_timer_again_restarts_it() => Run(() =>
    {
        var calls = 0;
        for (var i = 0; i < 10; i++)
        {
            GlobalTimeCom.Get.AddTimer("te" + "st", 50, 1, _ => calls++);
            // Each round adds only 20 ms before the timer starts over, so 50 ms is never reached
            // although 200 ms pass in all.
            Pass(20);
        }
        Assert.Equal(0, calls);
        Pass(20, 10);
        Assert.Equal(1, calls);
        Assert.False(GlobalTimeCom.Get.RemoveTimerByKey("test"));   // it removed itself
    });

    [Fact]
    public void The_newest_timer_runs_first_and_one_that_throws_does_not_stop_the_rest() => Run(() =>
    {
        LoggedErrors.Expect("on purpose");
        var calls = "";
        GlobalTimeCom.Get.AddTimer("a", 50, 1, _ => calls += "a");
        GlobalTimeCom.Get.AddTimer("b", 50, 1, _ => throw new InvalidOperationException("on purpose"));
        // Runs before "b" and "a" because it was added last. Removing "a" here, before its turn,
        // keeps it from firing in the same frame.
        GlobalTimeCom.Get.AddTimer("c", 50, 1, _ =>
        {
            calls += "c";
            GlobalTimeCom.Get.RemoveTimerByKey("a");
            GlobalTimeCom.Get.AddTimer("d", 50, 1, _ => calls += "d");
        });
        // Two frames of 40 ms reach 80 ms, past the interval of 50. "d" is added at that point and
        // needs two more frames.
        Pass(40, 2);
        Assert.Equal("c", calls);
        Pass(40, 2);
        Assert.Equal("cd", calls);
    });

    [Fact]
    public void The_loop_stays_awake_while_a_timer_runs() => Run(() =>
    {
        // The loop must be at rest first, or Busy could be true for some other reason than the
        // timer.
        ComeToRest();
        GlobalTimeCom.Get.AddTimer("test", 500, 1, _ => { });
        Pass(20);
        Assert.True(Loop.Busy);
        GlobalTimeCom.Get.RemoveTimerByKey("test");
        ComeToRest();

        // Work started by earlier tests may still be posted from other threads. The window sleeps unless the loop is busy.
        static void ComeToRest() => Stage.WaitUntil(static () =>
        {
            Pass(20);
            return !Loop.Busy;
        });
    });

    [Fact]
    public void Short_intervals_are_refused() => Run(() =>
    {
        // The values just outside the accepted ones: 50 is the shortest interval, and -1 is the
        // special case for each frame.
        Assert.False(GlobalTimeCom.Get.AddTimer("test", 49, 1, _ => { }));
        Assert.False(GlobalTimeCom.Get.AddTimer("test", -2, 1, _ => { }));
    });
}
