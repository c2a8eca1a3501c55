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
        });
        Process.Start("kill", ["-TERM", $"{Environment.ProcessId}"]).WaitForExit();
        Stage.WaitUntil(() => isLong ? inFrame.Count > 0 : EndSignals.IsWaiting);
        var thread = Thread.CurrentThread;
        using (new Timer(_ => thread.Interrupt(), null, dueTime: 10_000, Timeout.Infinite))   // if the program sleeps for ever
            Loop.Step(0.02);
        Assert.Equal(isLong ? [false, true] : [true], inFrame);
        Assert.False(EndSignals.IsWaiting);
        EndSignals.Release();
    });
}
