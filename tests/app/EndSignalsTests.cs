using System.Diagnostics;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Xunit;

namespace Tovix.App.Tests;

public class EndSignalsTests
{
    [Fact]
    public void A_signal_saves_in_a_frame_and_does_not_end_the_program_if_that_fails() => Stage.Run(() =>
    {
        var saves = 0;
        EndSignals.Handle(() =>
        {
            Assert.True(Window.IsDrawingThread);
            saves++;
            return false;
        });
        Process.Start("kill", ["-TERM", $"{Environment.ProcessId}"]).WaitForExit();
        Stage.WaitUntil(() => EndSignals.IsWaiting);
        Loop.Step(0.02);
        Assert.Equal((1, false), (saves, EndSignals.IsWaiting));
        EndSignals.Release();
    });
}
