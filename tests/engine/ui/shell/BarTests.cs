/*
 * Checks the top and bottom menu bars by posting interface events and selection changes, then
 * reading the rows back. Rows collects the button groups of one bar in row order, and Names and
 * SelectedNames reduce a row to text. ResetInterface opens each test with a started interface and
 * a reset scene, and closes it again so that added rows, locks or lights do not reach the next
 * test. The cases cover depth of rows, locking, selection, hiding the interface and layout.
 */
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

/// <summary>The two menu bars and how they follow the selection.</summary>
public class BarTests : EngineTest
{
    static NewRuruzAdiView Bars => Assert.Single(SceneObject.All<NewRuruzAdiView>());

    /// <summary>
    /// Sorted by row number, so index 0 is the base row and higher indexes are the deeper menus
    /// opened from it.
    /// </summary>
    static ButtonGroup[] Rows(string area) =>
        [.. Bars.Transform.Child(area)!.Object.AllBelow<ButtonGroup>().OrderBy(static r => r.curRow)];

    static string[] Names(ButtonGroup row) => [.. row.Buttons.Select(static b => b.Object.Name)];

    /// <summary>
    /// The name doubles as the event's argument, and the button keeps it as its object name, which
    /// is how the tests recognise a row.
    /// </summary>
    static ButtonParams[] Row(string name, IWidgetKey? key = null, ButtonType type = ButtonType.ExtendToggle) =>
        [new(name, type, ButtonState.UnSelected, newEvent: key, eventParms: name)];

    static void Select(ObjType type) => EventManager.Post(MODEL_EVENT.SELECT_TYPE, type);

    static void AddBottomRow(int row, string name) => EventManager.Post(UIEvent.MAIN_UI_ADD_ROW_BOTTOM, row, Row(name));

    static void ResetInterface()
    {
        StartInterface();
        // Cleared before the reset is posted; otherwise a finish message left from earlier could
        // end the wait too soon.
        Received.Clear();
        EventManager.Post(MainEvent.SCENE_RESET);
        WaitFor(Method.LoadTovixSceneFinished);
    }

    [Fact]
    public void Adding_a_row_removes_the_deeper_ones_and_refreshing_keeps_them() => Run(() =>
    {
        ResetInterface();
        for (var i = 0; i < 4; i++) AddBottomRow(i, $"{i}");
        // Replaces the content of row 1 with a text field. Unlike adding a row, this must leave
        // rows 2 and 3 in place.
        EventManager.Post<int, object>(UIEvent.MAIN_UI_REFRESH_ROW_BOTTOM, 1, new BaseButtonCombine[] { TextField.Create("x") });
        Assert.Equal([0, 1, 2, 3], Rows("bottom").Select(r => r.curRow));
        Frames();
        var heights = Rows("bottom").Select(r => r.Transform.Position.Y).ToArray();
        Assert.Equal(heights.Order(), heights);   // Row 0 lies at the window's edge.

        // Adding at 2 drops the old rows 2 and 3. Row 1 reads as an empty text below because it
        // holds a text field and no button.
        AddBottomRow(2, "new");
        Assert.Equal(["0", "", "new"], Rows("bottom").Select(r => r.Buttons.FirstOrDefault()?.Object.Name ?? ""));
        // Removing row 1 takes row 2 with it. Row numbers -1 and 16 are out of range and must
        // change nothing, which leaves row 0.
        EventManager.Post(UIEvent.MAIN_UI_REMOVE_ROW_BOTTOM, 1);
        EventManager.Post(UIEvent.MAIN_UI_REMOVE_ROW_BOTTOM, -1);
        AddBottomRow(16, "outside");
        Assert.Equal("0", Assert.Single(Rows("bottom")).Buttons[0].Object.Name);
        ResetInterface();
    });

    [Fact]
    public void A_locked_menu_ignores_changes_and_shows_the_selection_once_unlocked() => Run(() =>
    {
        ResetInterface();
        var before = Names(Rows("bottom")[0]);
        EventManager.Post(UIEvent.MAIN_UI_LOCK_MENU, true);
        // Counts messages that speak of the lock. The refused row and the selection together must
        // give exactly one.
        var refusals = 0;
        void Count(string text) => refusals += text.Contains("上锁") ? 1 : 0;
        EventManager.AddEventListener(UIEvent.IMMEDIATE_COMMAND, Count);
        AddBottomRow(0, "refused");
        Select(ObjType.Prop);
        EventManager.RemoveEventListener(UIEvent.IMMEDIATE_COMMAND, Count);
        Assert.Equal(1, refusals);
        Assert.Equal(before, Names(Rows("bottom")[0]));
        // Unlocking applies the selection made in the meantime: both bars now show the menus of a
        // prop, while the refused row is gone for good.
        EventManager.Post(UIEvent.MAIN_UI_LOCK_MENU, false);
        Assert.Equal("动作", Names(Rows("bottom")[0])[0]);
        Assert.Equal("替换道具", Names(Rows("top")[0])[0]);
        ResetInterface();
    });

    [Fact]
    public void Selecting_a_handle_or_a_note_keeps_the_rows_of_the_figure() => Run(() =>
    {
        ResetInterface();
        Select(ObjType.Actor);
        // A handle belongs to the figure being edited, so the bottom bar must still offer the
        // figure's entries.
        Select(ObjType.IK);
        Assert.Equal("手势", Names(Rows("bottom")[0])[1]);
        Select(ObjType.Note3D);
        Assert.Equal("替换角色", Names(Rows("top")[0])[0]);
        ResetInterface();
    });

    [Fact]
    public void Switching_the_interface_off_leaves_one_button_that_restores_it() => Run(() =>
    {
        ResetInterface();
        UiTree.Tap("显示UI");
        Frames(2);
        Assert.Equal(["关闭UI"], Names(Assert.Single(Rows("top"))));
        Assert.Empty(Rows("bottom"));
        Assert.Empty(SceneObject.All<LeftBar>());
        Select(ObjType.Prop);   // Takes effect when the interface is restored.
        Assert.Empty(Rows("bottom"));
        UiTree.Tap("关闭UI");
        Frames(2);
        Assert.Equal("动作", Names(Assert.Single(Rows("bottom")))[0]);
        Assert.Single(SceneObject.All<LeftBar>());
        ResetInterface();
    });

    [Fact]
    public void Selecting_a_light_opens_the_light_list_and_highlights_it() => Run(() =>
    {
        ResetInterface();
        Select(ObjType.Actor);   // The figure's row must be replaced.
        // The light is created by message and selected by the engine, so the test waits for the
        // selection message before it reads the rows.
        Send(Method.CreateLight, new CreateLight { LType = TXLightType.Point });
        WaitFor(Method.SelectObject);
        Frames(2);
        var light = Assert.Single(LightCom.Get.GetLightIds(), static l => l.GetTXLightType() == TXLightType.Point);
        // Selecting the light fills three levels: the light entry in row 0, the list with this
        // light highlighted in row 1, and its settings in row 2.
        Assert.Equal(["灯光"], SelectedNames(Rows("bottom")[0]));
        Assert.Equal(["新建", "环境光"], Names(Rows("bottom")[1]).Take(2));
        Assert.Equal([light.Object.Name], SelectedNames(Rows("bottom")[1]));
        Assert.Equal("类型", Names(Rows("bottom")[2])[0]);

        Assert.Contains("灯光开关", SelectedNames(Rows("top")[0]));
        EventManager.Post(UIEvent.MAIN_UI_ON_TOP_BUTTON_CLICK, false, "灯光开关");
        Frames(2);
        Assert.False(light.thisLight.Enabled);
        // The top bar takes its highlights from the scene again on this event, so the button must
        // now agree with the disabled light.
        EventManager.Post(UIEvent.MAIN_UI_UPDATE_TOP_SHOW);
        Assert.DoesNotContain("灯光开关", SelectedNames(Rows("top")[0]));
        ResetInterface();
    });

    [Theory]
    [InlineData(320, 200)]
    [InlineData(640, 270)]
    [InlineData(950, 280)]
    [InlineData(225, 400)]
    public void The_bars_and_the_toolbar_do_not_overlap_at_any_window_size(int width, int height) => Run(() =>
    {
        ResetInterface();
        Screen.Resize(width, height);
        Frames();
        Select(ObjType.Actor);
        // The figure's menu supplies row 0; three more rows on top make the bar tall enough to
        // press against the toolbar in small windows.
        for (var i = 1; i < 4; i++) AddBottomRow(i, $"{i}");
        Frames();
        var cells = UiTree.Read().FindAll(static i => i.Enabled == true);
        Assert.All(cells, static i => Assert.True(i.Reach, i.Path));
        // Compares each pair once by skipping the cells already handled. An overlap counts when it
        // exceeds one unit in both directions, so cells that share an edge pass.
        foreach (var (i, cell) in cells.Index())
            Assert.DoesNotContain(cells.Skip(i + 1), other => BoxOf(cell).Intersect(BoxOf(other)).Size is { X: > 1, Y: > 1 });
        // The size goes back before the reset, so the interface is rebuilt for the normal stage.
        Screen.Resize(Stage.Width, Stage.Height);
        ResetInterface();
    });

    static Rect BoxOf(UiItem item) => new(item.Rect[0], item.Rect[1], item.Rect[2], item.Rect[3]);

    static string[] SelectedNames(ButtonGroup row) =>
        [.. row.Buttons.Where(static b => b.CurrentState() == ButtonState.Selected).Select(static b => b.Object.Name)];
}
