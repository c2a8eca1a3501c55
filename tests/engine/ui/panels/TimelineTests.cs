/*
 * Drives the timeline panel through taps on its slider and button, and compares the texts shown
 * with the animation data of the selected figure. Each test runs inside RunWithPanel and selects
 * its object first, since there is no progress to scrub without an animated figure.
 */
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class TimelineTests() : FloatingPanelTest<TimeLineViewNew>(UIEvent.SHOW_TIME_LINE_PANEL)
{
    [Fact]
    public void It_plays_and_scrubs_the_selected_animation() => RunWithPanel(() =>
    {
        Assert.Contains("请选择资源", Texts());
        Select(AddLocator("still"));
        Assert.Contains("该资源\n无动画", Texts());

        var actor = Select(AddActor());
        TimeLineOperation State() => TimeLineCom.Get.GetAnimationData(actor.index);
        Ui.Tap(((RectNode)Panel.Object.Below<CommonSlider>()!.Transform).Middle());
        Settle();
        Assert.Equal(0.5f, State().Progress, 0.01f);
        Assert.Subset(Texts().ToHashSet(), new HashSet<string> { "mira", "0.60", "1.20" });

        // The button is found by the name of its present state, so a click on "暂停" starts the
        // animation and one on "播放" stops it.
        Click("暂停");
        Assert.True(State().IsPlay);
        Frames(15);
        Assert.DoesNotContain("0.60", Texts());
        Click("播放");
        Assert.False(State().IsPlay);
    });

    [Fact]
    public void The_knob_returns_if_the_figure_is_locked() => RunWithPanel(() =>
    {
        Select(AddActor()).SetIsLock(true);
        var slider = Panel.Object.Below<CommonSlider>()!;
        var start = slider.circle.LocalPosition;
        // On an unlocked figure this tap would set the progress to 0.5 and leave the knob in the
        // middle.
        Ui.Tap(((RectNode)slider.Transform).Middle());
        Settle();
        Assert.Equal(start, slider.circle.LocalPosition);
    });

    [Fact]
    public void It_stays_above_the_rows_of_the_bottom_menu() => RunWithPanel(() =>
    {
        var before = Panel.rect.Position.Y;
        Tap("添加角色");
        Assert.Equal(Grid.Step * LayerModel.Canvas.Scale, Panel.rect.Position.Y - before, 0.01f);
    });
}
