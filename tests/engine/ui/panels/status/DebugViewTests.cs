/*
 * Checks that the debug panel shows the menus of a type picked by hand, starts on the type of the
 * current selection, and can turn the screen.
 */
using RuruzAdi;
using Tovix.Platform;
using Xunit;

namespace Tovix.Tests;

public sealed class DebugViewTests() : FloatingPanelTest<DebugView>(UIEvent.SHOW_DEBUG_VIEW)
{
    [Fact]
    public void It_shows_the_menus_of_any_type_and_opens_on_the_current_one() => RunWithPanel(() =>
    {
        Click("单选\n道具");
        Assert.Contains("替换道具", Captions(TopRow(0)));
        Click("关闭");
        Select(AddLocator("a"));
        EventManager.Post(UIEvent.SHOW_DEBUG_VIEW, true);
        Assert.True(((Toggle)Find("单选\n定位器")).IsOn);
    });

    [Fact]
    public void Turning_the_screen_hides_the_toolbar_until_it_is_switched_on() => RunWithPanel(() =>
    {
        Click("横竖屏切换");
        Frames(10);
        // The toolbar is not showing at this point, so the search must include hidden objects.
        Assert.False(Assert.Single(SceneObject.All<LeftBar>(hidden: true)).isShowing);
        Tap("关闭浮动");
        Assert.True(SceneObject.All<LeftBar>()[0].isShowing);
    });
}
