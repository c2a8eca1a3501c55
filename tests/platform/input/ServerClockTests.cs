/*
 * Checks how ServerClock turns 32-bit millisecond event times into local nanoseconds.
 */
using Tovix.Platform;
using Xunit;

namespace Tovix.Tests;

public sealed class ServerClockTests
{
    const ulong Ms = 1_000_000;

    [Fact]
    public void Events_that_are_read_together_after_a_slow_frame_keep_their_distance()
    {
        var clock = new ServerClock();
        Assert.Equal(5000 * Ms, clock.ToLocalNs(70_000, 5000 * Ms));
        // 60 ms after the first event, although it is read 400 ms later.
        Assert.Equal(5060 * Ms, clock.ToLocalNs(70_060, 5400 * Ms));
        Assert.Equal(5140 * Ms, clock.ToLocalNs(70_140, 5400 * Ms));
    }

    [Fact]
    public void A_late_first_event_and_a_restarted_server_clock_do_not_distort_later_times()
    {
        var clock = new ServerClock();
        clock.ToLocalNs(uint.MaxValue - 100, 5300 * Ms);
        // 100 ms after 5300 would be 5400, later than now, so the result is held at 5100.
        Assert.Equal(5100 * Ms, clock.ToLocalNs(uint.MaxValue, 5100 * Ms));
        // The counter wraps here: 901 ms have passed, not a negative time.
        Assert.Equal(6000 * Ms, clock.ToLocalNs(900, 6000 * Ms));
        Assert.Equal(6050 * Ms, clock.ToLocalNs(950, 6200 * Ms));
    }
}
