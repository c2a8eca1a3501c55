using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

/// <summary>The program's own menu bars.</summary>
public class BarTests : EngineTest
{
    static NewRuruzAdiView Bars => Assert.Single(SceneObject.All<NewRuruzAdiView>());

    static ButtonGroup[] Rows(string area) => [.. Bars.Transform.Child(area)!.Object.AllBelow<ButtonGroup>().OrderBy(static r => r.curRow)];

    static string[] Names(ButtonGroup row) => [.. row.Buttons.Select(static b => b.Object.Name)];

    static ButtonParams[] Row(string name, IWidgetKey? key = null, ButtonType type = ButtonType.ExtendToggle) =>
        [new(name, type, ButtonState.UnSelected, newEvent: key, eventParms: name)];

    static void Select(ObjType type) => EventManager.Post(MODEL_EVENT.SELECT_TYPE, type);

    static void Bottom(int row, string name) => EventManager.Post(UIEvent.MAIN_UI_ADD_ROW_BOTTOM, row, Row(name));

    static void Fresh()
    {
        StartInterface();
        Heard.Clear();
        EventManager.Post(MainEvent.SCENE_RESET);
        WaitFor(Method.LoadTovixSceneFinished);
    }

    [Fact]
    public void A_row_takes_those_beyond_it_away() => Run(() =>
    {
        Fresh();
        for (var i = 0; i < 4; i++) Bottom(i, $"{i}");
        EventManager.Post<int, object>(UIEvent.MAIN_UI_REFRESH_ROW_BOTTOM, 1, new BaseButtonCombine[] { TextField.Create("x") });
        Assert.Equal([0, 1, 2, 3], Rows("bottom").Select(r => r.curRow));
        Frames();
        var heights = Rows("bottom").Select(r => r.Transform.Position.Y).ToArray();
        Assert.Equal(heights.Order(), heights);   // row 0 at the window's edge

        Bottom(2, "new");
        Assert.Equal(["0", "", "new"], Rows("bottom").Select(r => r.Buttons.FirstOrDefault()?.Object.Name ?? ""));
        EventManager.Post(UIEvent.MAIN_UI_REMOVE_ROW_BOTTOM, 1);
        EventManager.Post(UIEvent.MAIN_UI_REMOVE_ROW_BOTTOM, -1);
        Bottom(16, "outside");
        Assert.Equal("0", Assert.Single(Rows("bottom")).Buttons[0].Object.Name);
        Fresh();
    });

    [Fact]
    public void A_locked_menu_stays_and_catches_up_when_it_is_unlocked() => Run(() =>
    {
        Fresh();
        var before = Names(Rows("bottom")[0]);
        EventManager.Post(UIEvent.MAIN_UI_LOCK_MENU, true);
        var refusals = 0;
        void Count(string text) => refusals += text.Contains("上锁") ? 1 : 0;
        EventManager.AddEventListener(UIEvent.IMMEDIATE_COMMAND, Count);
        Bottom(0, "refused");
        Select(ObjType.Prop);
        EventManager.RemoveEventListener(UIEvent.IMMEDIATE_COMMAND, Count);
        Assert.Equal(1, refusals);
        Assert.Equal(before, Names(Rows("bottom")[0]));
        EventManager.Post(UIEvent.MAIN_UI_LOCK_MENU, false);
        Assert.Equal("动作", Names(Rows("bottom")[0])[0]);
        Assert.Equal("替换道具", Names(Rows("top")[0])[0]);
        Fresh();
    });

    [Fact]
    public void Handles_keep_the_actors_rows() => Run(() =>
    {
        Fresh();
        Select(ObjType.Actor);
        Select(ObjType.IK);
        Assert.Equal("手势", Names(Rows("bottom")[0])[1]);
        Select(ObjType.Note3D);
        Assert.Equal("替换角色", Names(Rows("top")[0])[0]);
        Fresh();
    });

    [Fact]
    public void Switched_off_the_interface_is_one_button_that_brings_everything_back() => Run(() =>
    {
        Fresh();
        UiTree.Tap("显示UI");
        Frames(2);
        Assert.Equal(["关闭UI"], Names(Assert.Single(Rows("top"))));
        Assert.Empty(Rows("bottom"));
        Assert.Empty(SceneObject.All<LeftBar>());
        Select(ObjType.Prop);   // seen when it is back
        Assert.Empty(Rows("bottom"));
        UiTree.Tap("关闭UI");
        Frames(2);
        Assert.Equal("动作", Names(Assert.Single(Rows("bottom")))[0]);
        Assert.Single(SceneObject.All<LeftBar>());
        Fresh();
    });

    [Fact]
    public void A_selected_light_stands_lit_in_the_list_above_its_button() => Run(() =>
    {
        Fresh();
        Select(ObjType.Actor);   // its row must not stay under the lights
        Send(Method.CreateLight, new CreateLight { LType = TXLightType.Point });
        WaitFor(Method.SelectObject);
        Frames(2);
        var light = Assert.Single(LightCom.Get.GetLightIds(), static l => l.GetTXLightType() == TXLightType.Point);
        Assert.Equal(["灯光"], Lit(Rows("bottom")[0]));
        Assert.Equal(["新建", "环境光"], Names(Rows("bottom")[1]).Take(2));
        Assert.Equal([light.Object.Name], Lit(Rows("bottom")[1]));
        Assert.Equal("类型", Names(Rows("bottom")[2])[0]);

        Assert.Contains("灯光开关", Lit(Rows("top")[0]));
        EventManager.Post(UIEvent.MAIN_UI_ON_TOP_BUTTON_CLICK, false, "灯光开关");
        Frames(2);
        Assert.False(light.thisLight.Enabled);
        EventManager.Post(UIEvent.MAIN_UI_UPDATE_TOP_SHOW);
        Assert.DoesNotContain("灯光开关", Lit(Rows("top")[0]));
        Fresh();
    });

    [Theory]
    [InlineData(320, 200)]
    [InlineData(640, 270)]
    [InlineData(225, 400)]
    public void Bars_and_toolbar_leave_each_other_free_in_every_window(int width, int height) => Run(() =>
    {
        Fresh();
        Screen.Resize(width, height);
        Frames();
        Select(ObjType.Actor);
        for (var i = 1; i < 4; i++) Bottom(i, $"{i}");
        Frames();
        var cells = UiTree.Read().FindAll(static i => i.Enabled == true);
        Assert.All(cells, static i => Assert.True(i.Reach, i.Path));
        foreach (var (i, cell) in cells.Index())
            Assert.DoesNotContain(cells.Skip(i + 1), other => BoxOf(cell).Intersect(BoxOf(other)).Size is { X: > 1, Y: > 1 });
        Screen.Resize(Stage.Width, Stage.Height);
        Fresh();
    });

    static Rect BoxOf(UiItem item) => new(item.Rect[0], item.Rect[1], item.Rect[2], item.Rect[3]);

    static string[] Lit(ButtonGroup row) => [.. row.Buttons.Where(static b => b.CurrentState() == ButtonState.Selected).Select(static b => b.Object.Name)];
}
