/*
 * Sends a real SIGTERM to the test process and checks when EndSignals calls the save handler. The
 * handlers return false, as for a failed save, which keeps the test process alive. Each test
 * releases the handler at its end.
 */
using System.Diagnostics;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Xunit;

namespace Tovix.App.Tests;

public class EndSignalsTests
{
    [Theory]
    [InlineData(false), InlineData(true)]
    public void A_signal_does_not_end_the_program_if_saving_fails_in_a_frame_or_during_a_long_one(bool isLong) => Stage.Run(() =>
    {
        var inFrame = new List<bool>();
        EndSignals.Handle(() =>
        {
            inFrame.Add(Window.IsDrawingThread);
            return false;
        }, static () => false);
        Process.Start("kill", ["-TERM", $"{Environment.ProcessId}"]).WaitForExit();
        // The long case runs no frame until the handler has been called outside the drawing
        // thread, which gives false and then true.
        Stage.WaitUntil(() => isLong ? inFrame.Count > 0 : EndSignals.IsWaiting);
        var thread = Thread.CurrentThread;
        // A hang becomes an exception after ten seconds.
        using (new Timer(_ => thread.Interrupt(), null, dueTime: 10_000, Timeout.Infinite))   // if the program sleeps for ever
            Loop.Step(0.02);
        Assert.Equal(isLong ? [false, true] : [true], inFrame);
        Assert.False(EndSignals.IsWaiting);
        EndSignals.Release();
    });

    [Fact]
    public void A_signal_lets_arrive_what_is_on_its_way() => Stage.Run(() =>
    {
        var framesToArrival = 3;
        var saves = 0;
        EndSignals.Handle(() =>
        {
            Assert.Equal(0, framesToArrival);
            saves++;
            return false;
        }, () => framesToArrival > 0 && framesToArrival-- > 0);
        Process.Start("kill", ["-TERM", $"{Environment.ProcessId}"]).WaitForExit();
        Stage.WaitUntil(() => EndSignals.IsWaiting);
        // The second callback returns true three times, counting 3 down to 0, then false; asked
        // once per frame, it permits the save in the fourth.
        for (var frame = 0; frame < 4; frame++) Loop.Step(0.02);
        Assert.Equal(1, saves);
        EndSignals.Release();
    });
}
