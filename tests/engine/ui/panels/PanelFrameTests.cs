/*
 * Checks that floating panels, toolbar rows, menu rows and the mini view keep out of each other's
 * way. The base class opens the outliner, and RunWithAllPanels adds a window size, a selected
 * figure and the other panels, then undoes the size and the panels. Layout is judged in two ways:
 * by asking the UI tree whether buttons can be reached, and by comparing rectangles.
 * PanelFrame.Covers works in canvas units, so pixel values are divided by the canvas scale first.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class PanelFrameTests() : FloatingPanelTest<OverView>(UIEvent.SHOW_OVER_VIEW)
{
    static readonly EventKey<bool>[] otherPanels =
    [
        UIEvent.SHOW_CHANNEL_BOX, UIEvent.SHOW_CONTROL_PANEL, UIEvent.SHOW_TIME_LINE_PANEL, UIEvent.SHOW_STATISTICS_VIEW,
    ];

    void RunWithAllPanels(int width, int height, Action test) => RunWithPanel(() =>
    {
        // Kept so that the finally block can restore the window even when the test fails.
        var size = Screen.Size;
        try
        {
            Screen.Resize(width, height);
            Select(AddActor());
            foreach (var key in otherPanels) EventManager.Post(key, true);
            Settle();
            test();
        }
        finally
        {
            foreach (var key in otherPanels) EventManager.Post(key, false);
            Screen.Resize((int)size.X, (int)size.Y);
            Settle();
        }
    });

    static UiItem[] AssertAllReachable()
    {
        // Disabled items and those without text are left out. The item's path is the failure
        // message, so a covered button is named.
        UiItem[] buttons = [.. UiTree.Read().Where(static item => item is { Enabled: true, Text.Length: > 0 })];
        Assert.All(buttons, static item => Assert.True(item.Reach, item.Path));
        return buttons;
    }

    [Theory]
    [InlineData(640, 400)]
    [InlineData(640, 360)]
    [InlineData(400, 640)]
    public void The_mini_view_finds_a_place_clear_of_the_panels_and_the_figure(int width, int height) =>
        RunWithAllPanels(width, height, () =>
        {
            var toolbar = Assert.Single(SceneObject.All<LeftPanel>());
            toolbar.SetRestart();
            // The actor that RunWithAllPanels selected is released by its index before the mini
            // view opens.
            Send(Method.UnSelectObject, new UnSelectObject { Object = ObjSelectCom.Get.Selected[0].archiveBase!.index });
            Settle();
            UiTree.Tap("小窗");
            Settle();
            // The frame is read and the mini view closed before the assertions, so a failure does
            // not leave it open.
            var picture = new Rect(LayerCom.Get.miniFrame.Anchored, LayerCom.Get.miniFrame.Size);
            var scale = LayerModel.Canvas.Scale;
            toolbar.CloseMiniView();
            Assert.False(PanelFrame.Covers(new(picture.Min / scale, picture.Size / scale)));
            // The picture must lie wholly to one side of the middle tenth. At a width of 640 it
            // starts beyond 352 or ends before 288.
            Assert.True(picture.Min.X > 0.55f * width || picture.Max.X < 0.45f * width);
        });

    [Theory]
    [InlineData(640, 400)]
    [InlineData(640, 360)]
    [InlineData(400, 640)]
    public void With_all_panels_open_every_button_is_reachable_and_the_middle_is_free(int width, int height) =>
        RunWithAllPanels(width, height, () =>
        {
            // Requiring a known button keeps the reachability check from passing on a list that
            // lacks the panels.
            Assert.Contains(AssertAllReachable(), static item => item.Text == "可见性");
            var hits = new List<RectNode>();
            // No node may be hit at the centre of the screen, so the pointer reaches the scene
            // there.
            UiEvents.HitAll(Screen.Size / 2, hits);
            Assert.Empty(hits);
        });

    [Fact]
    public void A_row_of_the_toolbar_opens_beyond_the_outliner() => Run(() =>
    {
        UiTree.Tap("视图");
        Settle();
        var row = (RectNode)Assert.Single(SceneObject.All<LeftPanel>()).Object.Below<ButtonGroup>()!.Transform;
        // The row's place without the outliner. It must return to exactly this place once the
        // outliner closes.
        var beside = row.Anchored;
        EventManager.Post(UIEvent.SHOW_OVER_VIEW, true);
        Settle();
        AssertAllReachable();
        EventManager.Post(UIEvent.SHOW_OVER_VIEW, false);
        Settle();
        Assert.Equal(beside, row.Anchored);
        UiTree.Tap("视图");
    });

    [Fact]
    public void A_row_of_the_toolbar_moves_out_of_the_way_of_the_menu_rows() => Run(() =>
    {
        UiTree.Tap("单选");
        Tap("摄像机", "c_1", "功能", "视图", "快捷", "框显视图");
        Settle();
        Assert.Contains(AssertAllReachable(), static item => item.Text == "框显脸部");
        // The first 多选 is a choice in the open row. The second reopens the row from the toolbar
        // button, which now shows that caption, and 单选 restores the initial mode.
        foreach (var mode in new[] { "多选", "多选", "单选" })   // A choice closes the row.
        {
            UiTree.Tap(mode);
            Settle();
        }
    });

    [Fact]
    public void Open_panels_draw_nothing_at_rest() => RunWithAllPanels(640, 400, () =>
    {
        Frames(300);   // The selection's highlight fades.
        // Clears what was recorded during the wait, so that just the next 60 frames are judged. A
        // single recorded stage in them fails the test.
        Stages.Reset();
        Frames(60);
        Assert.Empty(Stages.All);
    });

    [Fact]
    public void A_panel_is_dragged_by_its_plate_and_stays_clear_of_the_bars() => RunWithPanel(() =>
    {
        var docked = Panel.rect.Anchored;
        // The distance is larger than the window allows, so the panel has to be stopped at the
        // bars with its buttons still reachable.
        DragBy(new(-500, -500));
        AssertAllReachable();
        // The orientation event sends a moved panel back to its docked place.
        EventManager.Post(MODEL_EVENT.CHANGE_ORIENTATION, false);
        Assert.Equal(docked, Panel.rect.Anchored);
    });

    [Fact]
    public void A_moved_panel_makes_way_for_one_that_opens_in_its_place() => RunWithPanel(() =>
    {
        DragBy(new(260, 0));   // to the place of the channel box
        EventManager.Post(UIEvent.SHOW_CHANNEL_BOX, true);
        Settle();
        var overlap = AreaOf(Panel.rect).Intersect(AreaOf(Assert.Single(SceneObject.All<ChannelBoxView>()).rect)).Size;
        // Panels overlap only if the intersection is positive on both axes, so touching edges are
        // allowed.
        Assert.False(overlap is { X: > 0, Y: > 0 }, $"{overlap}");
        EventManager.Post(UIEvent.SHOW_CHANNEL_BOX, false);
        EventManager.Post(MODEL_EVENT.CHANGE_ORIENTATION, false);
    });

    /// <summary>
    /// The X scale is applied to both axes, which assumes uniform scaling. A 200 by 100 panel at
    /// scale 0.5 covers 100 by 50.
    /// </summary>
    static Rect AreaOf(RectNode panel) => new(panel.Anchored, panel.Size * panel.LocalScale.X);

    static void DragBy(Vector2 pixels)
    {
        // A point half a gap inside the panel's edge, where the pointer takes hold of the plate
        // and not of a control.
        var edge = Panel.rect.ToWorld(new(Grid.Gap / 2, Grid.Step, 0));
        var from = new Vector2(edge.X, edge.Y);
        Ui.Drag(from, from + pixels);
        Settle();
    }

    [Fact]
    public void Panels_make_way_for_the_rows_of_the_menus() => RunWithPanel(() =>
    {
        EventManager.Post(UIEvent.SHOW_TIME_LINE_PANEL, true);
        Tap("灯光", "dir_0", "阴影", "新建重启", "互动插画");
        // Guards the checks below, which would prove little with few rows open.
        Assert.True(OpenRows().Count() > 8);
        Assert.False(AreaOf(Panel.rect).Min.Y < AreaOf(Assert.Single(SceneObject.All<TimeLineViewNew>()).rect).Max.Y);
        EventManager.Post(UIEvent.SHOW_TIME_LINE_PANEL, false);
        // This query is lazy and runs in Assert.All, after the time line has been closed.
        var rows = OpenRows().SelectMany(static open => ButtonsOf(open.Row)).Select(static button => (RectNode)button.Transform);
        var scale = LayerModel.Canvas.Scale;
        // Each button is tested by a rectangle of one unit at its middle, converted to canvas
        // units.
        Assert.All(rows, button => Assert.False(PanelFrame.Covers(new(button.Middle() / scale, Vector2.One))));
        Menu.Top.Remove(1);
    });
}
