using Tovix.Platform;
using Xunit;

namespace Tovix.Tests;

public sealed class PressFilterTests
{
    const ulong Ms = 1_000_000;

    [Fact]
    public void A_replayed_click_is_dropped_and_a_quick_double_click_is_not()
    {
        var filter = new PressFilter();
        Assert.True(filter.Accepts(0, isDown: true, 100 * Ms));
        Assert.True(filter.Accepts(0, isDown: false, 101 * Ms));
        Assert.False(filter.Accepts(0, isDown: true, 101 * Ms + 150_000));
        Assert.False(filter.Accepts(0, isDown: false, 102 * Ms));
        Assert.True(filter.Accepts(1, isDown: true, 102 * Ms));
        Assert.True(filter.Accepts(0, isDown: true, 140 * Ms));
        Assert.True(filter.Accepts(0, isDown: false, 160 * Ms));
    }
}
