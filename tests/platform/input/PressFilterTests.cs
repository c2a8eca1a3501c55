/*
 * Feeds one PressFilter a series of presses and releases with times in nanoseconds and checks
 * which it drops. The calls build on each other, so their order matters.
 */
using System.Numerics;
using Tovix.Platform;
using Xunit;

namespace Tovix.Tests;

public sealed class PressFilterTests
{
    const ulong Ms = 1_000_000;

    [Fact]
    public void Only_a_click_replayed_in_its_place_is_dropped()
    {
        var filter = new PressFilter();
        var place = new Vector2(20, 30);
        Assert.True(filter.Accepts(0, isDown: true, place, 100 * Ms));
        Assert.True(filter.Accepts(0, isDown: false, place, 101 * Ms));
        // Only 0.15 ms after the accepted release at the same place, so it is dropped, and its
        // release with it.
        Assert.False(filter.Accepts(0, isDown: true, place, 101 * Ms + 150_000));
        Assert.False(filter.Accepts(0, isDown: false, place, 102 * Ms));
        // A different first argument, or a place one unit away, makes it a new press.
        Assert.True(filter.Accepts(1, isDown: true, place, 102 * Ms));
        Assert.True(filter.Accepts(0, isDown: true, place + Vector2.UnitX, 102 * Ms));
        Assert.True(filter.Accepts(0, isDown: false, place, 103 * Ms));
        Assert.False(filter.Accepts(0, isDown: true, place, 100 * Ms));   // with the time of the original press
        Assert.False(filter.Accepts(0, isDown: false, place, 101 * Ms));
        // 37 ms after the last accepted release, the same place is accepted again.
        Assert.True(filter.Accepts(0, isDown: true, place, 140 * Ms));
        Assert.True(filter.Accepts(0, isDown: false, place, 160 * Ms));
    }
}
