using System.Diagnostics;
using Tovix.Platform.Tests;
using Xunit;

namespace Tovix.App.Tests;

public class EndSignalsTests
{
    [Fact]
    public void A_signal_waits_for_the_frame_loop_instead_of_ending_the_process()
    {
        using var signals = new EndSignals(saveDuringFrame: static () => { });
        Assert.Equal(0, signals.Take());
        Process.Start("kill", ["-TERM", $"{Environment.ProcessId}"]).WaitForExit();
        var status = 0;
        Stage.WaitUntil(() => (status = signals.Take()) != 0);
        Assert.Equal((143, 0), (status, signals.Take()));
    }
}
