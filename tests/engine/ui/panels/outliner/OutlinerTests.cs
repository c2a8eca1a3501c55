/*
 * Drives the outliner panel as a user would and compares its rows with the scene. Rows and Listed
 * turn the panel into text: a row's label, preceded by a dash for each 40 units of left inset, so
 * a nested scene reads as "outer -inner --a". A test builds objects, waits with Settle for the
 * rows to catch up, clicks captions or taps the viewport, then reads Listed, Highlighted or the
 * scene's own selection. Most bodies run inside RunWithPanel, which the base class pairs with the
 * event named in the constructor.
 */
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Xunit;
using LayerEdit = Tovix3.DisplayLayerOperation.Types.OperType;

namespace Tovix.Tests;

public sealed class OutlinerTests() : FloatingPanelTest<OverView>(UIEvent.SHOW_OVER_VIEW)
{
    /// <summary>
    /// Sorted by the row's own index, so what the tests read does not depend on the order of the
    /// nodes in the tree.
    /// </summary>
    static IEnumerable<OverViewButton> Rows => Panel.Object.AllBelow<OverViewButton>().OrderBy(static row => row.index);
    static string[] Highlighted => [.. Rows.Where(static row => row.isSelected).Select(static row => Texts(row)[0])];

    /// <summary>The rows after those of the default camera and light, with a dash for each level of indentation.</summary>
    static string Listed => string.Join(' ',
        Rows.Skip(2).Select(static row => new string('-', (int)(row.Node.InsetLow.X / 40)) + Texts(row)[0]));

    /// <summary>
    /// Members are added in argument order, which is the order the list is expected to show. Settle
    /// comes last, so a caller can read Listed straight away.
    /// </summary>
    static void Group(string name, params ArchiveBase[] members)
    {
        var group = AssetsCom.Get.AddGroup()!.Get<ArchiveGroup>()!;
        group.Object.Name = name;
        foreach (var member in members) group.AddToGroup(member);
        Settle();
    }

    /// <summary>
    /// Suffixes go before the length is judged: the 19 characters of the first name become "chair".
    /// Twelve characters pass whole; the thirteenth causes a cut to three dots and the last eight
    /// characters. A constraint's name gives a fixed label without its number.
    /// </summary>
    [Theory]
    [InlineData("chair_parent(Clone)", "chair")]
    [InlineData("123456789012", "123456789012")]
    [InlineData("1234567890123", "...67890123")]
    [InlineData("ParentConstraint1", " 约束\n 节点")]
    public void Names_are_trimmed_for_display(string name, string label) => Assert.Equal(label, OverViewButton.LabelOf(name));

    [Fact]
    public void The_viewport_and_the_outliner_follow_each_other() => RunWithPanel(() =>
    {
        var actor = AddActor();
        // Moved 50 units away, so that the later tap on the figure does not land on this locator.
        AddLocator("far").Transform.Position = new(0, 0, 50);
        Settle();
        Assert.Equal("mira far", Listed);
        Click("far");
        Assert.Equal(["far"], SelectedNames());

        // A point 1.2 above the figure's origin, projected to pixels, so the tap hits its body in
        // the viewport and bypasses the rows.
        var chest = LayerCom.Get.mainCamera.ToPixel(actor.Transform.Position + new System.Numerics.Vector3(0, 1.2f, 0));
        Ui.Tap(new(chest.X, chest.Y));
        Settle();
        Assert.Equal(["mira"], Highlighted);
        Click("mira");
        Assert.Empty(SelectedNames());
        Assert.Empty(Highlighted);
    });

    [Fact]
    public void A_second_click_in_the_same_frame_deselects() => RunWithPanel(() =>
    {
        AddLocator("a");
        Settle();
        var at = Find("a").Node.Middle();
        // Both presses and releases go out in a single Send, with no frame stepped in between by
        // the test. The second click must therefore see the selection made by the first, or "a"
        // would stay selected.
        var press = new InputEvent { Kind = InputKind.Down, Position = at };
        var release = new InputEvent { Kind = InputKind.Up, Position = at };
        Ui.Send(press, release, press, release);
        Settle();
        Assert.Empty(SelectedNames());
    });

    [Fact]
    public void Folds_nest_and_are_lifted_in_multi_selection() => RunWithPanel(() =>
    {
        Group("inner", AddLocator("a"));
        Group("outer", Named("inner"), AddLocator("b"));
        Assert.Equal("outer -inner --a -b", Listed);
        // A pair of clicks on a group's row toggles its fold. Inner is folded first, then outer,
        // which hides everything below it.
        Click("inner", "inner", "outer", "outer");
        Assert.Equal("outer", Listed);
        Click("多选");
        Assert.Equal("outer -inner --a -b", Listed);
        // With multi-selection off, the folds are back in force. The pair of clicks opens outer
        // again, while inner has kept its own fold, so "a" stays out of the list.
        Click("多选", "outer", "outer");
        Assert.Equal("outer -inner -b", Listed);
    });

    [Fact]
    public void The_buttons_act_on_the_selection() => RunWithPanel(() =>
    {
        var a = AddLocator("a");
        AddLocator("b");
        Settle();
        Click("多选", "a", "b", "打组", "多选");
        // The button gives the new group its name, so the test reads it from the parent of a
        // member.
        var group = a.Transform.Parent!.Object.Name;
        // These captions name the present state, not the action: clicking "显示" hides the object,
        // and clicking "隐藏" brings it back. "解锁" likewise locks it.
        Click("a", "显示");
        Assert.False(a.Object.Active);
        Assert.Equal($"{group} -a -b", Listed);
        Click("隐藏", "解锁");
        Assert.True(a.Object.Active && a.tranInfo.IsLock && IsOn("解锁/锁定"));
        // Ungrouping must keep the members, as "b" is then deleted by itself and "a" is left
        // without a dash.
        Click(group, "解组", "b", "删除");
        Assert.Equal("a", Listed);
    });

    [Fact]
    public void An_object_in_a_hidden_layer_is_called_hidden_and_a_tip_says_what_shows_it() => RunWithPanel(() =>
    {
        var tips = new List<string>();
        using var listener = EventManager.AddEventListener(UIEvent.SHOW_TIPS, (tip, _) => tips.Add(tip));
        var a = AddLocator("a");
        Settle();
        Click("a");
        Send(Method.DisplayLayerOperation, new DisplayLayerOperation { OperType = LayerEdit.CreateSelected });
        Settle();
        // The layer just created is taken to be the last in the list.
        var layer = DisplayLayerCom.Get.GetData()[^1].LayerID;
        Send(Method.DisplayLayerOperation, new DisplayLayerOperation { OperType = LayerEdit.Show, LayerID = layer });
        Settle();
        // The button is found by its hidden caption, although the object was hidden through its
        // layer. The click cannot bring the object back; it yields exactly one tip, which mentions
        // the display layer.
        Click("隐藏");
        Assert.False(a.Object.Active);
        Assert.Contains("显示层", Assert.Single(tips));
        Assert.False(IsOn("隐藏/显示"));
    });

    [Fact]
    public void A_loaded_scene_is_listed_as_it_was_before_saving() => RunWithPanel(() =>
    {
        AddActor();
        var early = AddLocator("early");
        var child = AddLocator("child");
        var group = AssetsCom.Get.AddGroup()!.Get<ArchiveGroup>()!;
        // "late" joins the group before "early" although it was created after it, so a list
        // rebuilt in creation order would fail the comparison after loading.
        group.AddToGroup(AddLocator("late"));
        group.AddToGroup(early);
        child.Transform.SetParent(early.Transform);
        Settle();
        var before = Listed;
        Assert.EndsWith("-late -early --child", before);
        SaveAndReload();
        Assert.Equal(before, Listed);
        // Shows that the rows built after loading are tied to the reloaded objects.
        Click("late");
        Assert.Equal(["late"], SelectedNames());
    });

    [Fact]
    public void A_long_list_has_only_the_visible_rows_and_scrolls_to_the_selection() => RunWithPanel(() =>
    {
        for (var i = 0; i < 500; i++) AddLocator($"n{i}");
        Select(Named("n400"));
        Assert.Equal(["n400"], Highlighted);
        // Counting hidden rows too proves that the other rows do not exist, rather than being
        // merely inactive. Some 500 objects share 10 to 13 rows.
        Assert.InRange(Panel.Object.AllBelow<OverViewButton>(hidden: true).Count(), 10, 13);
        // Three places before the selected object, so this row can be clicked only if the list has
        // scrolled there.
        Click("n397");
        Assert.Equal(["n397"], SelectedNames());
    });

    [Fact]
    public void The_top_bar_and_the_floating_switch_know_whether_it_is_open() => RunWithPanel(() =>
    {
        Select(AddLocator("a"));
        Deselect();
        Assert.True(IsOn("大纲"));
        Click("关闭");
        Assert.False(IsOn("大纲"));
        // Switches floating panels off and on again; a panel closed beforehand must not come back.
        Tap("关闭浮动/显示浮动", "关闭浮动/显示浮动");
        Assert.False(Panel.isShowing);
    });

    [Fact]
    public void Loading_keeps_the_order_of_a_scene_with_a_room() => RunWithPanel(() =>
    {
        AddLocator("a");
        Send(Method.AddScene, new AddScene { Id = "room", Path = "bg/room" });
        Settle();
        AddLocator("b");
        Settle();
        Assert.Equal(3, Listed.Split(' ').Length);
        var before = Listed;
        // The second round saves a scene that was itself loaded, which catches an order that
        // changes with repeated saving.
        for (var i = 0; i < 2; i++)
        {
            SaveAndReload();
            Settle();
            Assert.Equal(before, Listed);
        }
    });
}
