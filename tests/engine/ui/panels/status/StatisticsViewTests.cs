/*
 * Checks that the statistics panel's counts change as an actor is added and deleted.
 */
using RuruzAdi;
using Xunit;

namespace Tovix.Tests;

public sealed class StatisticsViewTests() : FloatingPanelTest<StatisticsView>(UIEvent.SHOW_STATISTICS_VIEW)
{
    /// <summary>
    /// Relies on a caption being directly followed by its number in the panel's texts.
    /// </summary>
    static string CountOf(string caption) => Texts()[Array.IndexOf(Texts(), caption) + 1];

    [Fact]
    public void The_counts_follow_the_scene() => RunWithPanel(() =>
    {
        Assert.Equal(("3", "0", "2"), (CountOf("个数"), CountOf("角色"), CountOf("摄像机")));
        Select(AddActor());
        Assert.Equal(("4", "1"), (CountOf("个数"), CountOf("角色")));
        Tap("删除");
        Assert.Equal("0", CountOf("角色"));
        Click("关闭");
        Assert.False(Panel.isShowing);
    });
}
