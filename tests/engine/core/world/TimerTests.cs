using Tovix.Platform;
using Xunit;

namespace Tovix.Tests;

public sealed class TimerTests : EngineTest
{
    static GlobalTimeCom Timers => GlobalTimeCom.Get;

    static void Pass(int ms, int frames = 1)
    {
        for (var i = 0; i < frames; i++) Loop.Step(ms / 1000.0);
    }

    [Theory]
    [InlineData(50, 1, 16, 3, new int[0])]
    [InlineData(50, 1, 16, 4, new[] { 1 })]
    [InlineData(50, 1, 16, 40, new[] { 1 })]
    [InlineData(50, 0, 16, 40, new int[0])]
    [InlineData(100, -1, 20, 16, new[] { 1, 2, 3 })]
    [InlineData(-1, -1, 20, 3, new[] { 1, 2, 3 })]
    [InlineData(100, 1, 2000, 2, new int[0])]   // a long frame counts as 49 ms
    [InlineData(100, 1, 2000, 3, new[] { 1 })]
    public void Calls_come_at_the_multiples_of_the_interval(int interval, int most, int frameMs, int frames, int[] expected) => Run(() =>
    {
        var calls = new List<int>();
        Assert.True(Timers.AddTimer("test", interval, most, calls.Add));
        Pass(frameMs, frames);
        Timers.RemoveTimerByKey("test");
        Assert.Equal(expected, calls);
    });

    [Fact]
    public void Asking_again_restarts_the_wait() => Run(() =>
    {
        var calls = 0;
        for (var i = 0; i < 10; i++)
        {
            Timers.AddTimer("te" + "st", 50, 1, _ => calls++);
            Pass(20);
        }
        Assert.Equal(0, calls);
        Pass(20, 10);
        Assert.Equal(1, calls);
        Assert.False(Timers.RemoveTimerByKey("test"));   // went by itself
    });

    [Fact]
    public void The_latest_runs_first_and_one_that_fails_hinders_nobody() => Run(() =>
    {
        LoggedErrors.Expect("on purpose");
        var calls = "";
        Timers.AddTimer("a", 50, 1, _ => calls += "a");
        Timers.AddTimer("b", 50, 1, _ => throw new InvalidOperationException("on purpose"));
        Timers.AddTimer("c", 50, 1, _ => { calls += "c"; Timers.RemoveTimerByKey("a"); Timers.AddTimer("d", 50, 1, _ => calls += "d"); });
        Pass(40, 2);
        Assert.Equal("c", calls);
        Pass(40, 2);
        Assert.Equal("cd", calls);
    });

    [Fact]
    public void Frames_follow_without_delay_while_a_timer_runs() => Run(() =>
    {
        Assert.True(ComesToRest());
        Timers.AddTimer("test", 500, 1, _ => { });
        Pass(20);
        Assert.True(Loop.Busy);
        Timers.RemoveTimerByKey("test");
        Assert.True(ComesToRest());

        // What earlier tests began may still come in from other threads. Not busy, the window would sleep.
        static bool ComesToRest() => SpinWait.SpinUntil(static () => { Pass(20); return !Loop.Busy; }, TimeSpan.FromSeconds(30));
    });

    [Fact]
    public void Short_intervals_are_refused() => Run(() =>
    {
        Assert.False(Timers.AddTimer("test", 49, 1, _ => { }));
        Assert.False(Timers.AddTimer("test", -2, 1, _ => { }));
    });
}
