/*
 * Tests the channel box by clicking, typing and dragging in its cells, then reading the transform
 * of the selected object, the texts shown or the reply to a message. Cell finds a cell by row and
 * index, ValueOf builds on it, and Enter and SetChannel run a whole edit up to the Enter key. Most
 * tests select an object first, because the rows show its channels. The limit view and the layer
 * list replace the normal rows, so tests that open one switch back before they end. Layers live
 * outside the panel, so tests that rely on their number clear them first.
 */
using System.Numerics;
using Google.Protobuf;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Xunit;
using static RuruzAdi.ChannelBoxButtonLimitButtons;
using ChannelEdit = Tovix3.EditChannelBoxNode.Types.OperType;
using LayerRow = RuruzAdi.ChannelBoxDisplayLayerButtons;
using NodeEdit = Tovix3.EditCurSelectNodes.Types.OperType;

namespace Tovix.Tests;

public sealed class ChannelBoxViewTests() : FloatingPanelTest<ChannelBoxView>(UIEvent.SHOW_CHANNEL_BOX)
{
    /// <summary>
    /// Single throws if no row or more than one has the name; channel rows go by their label and
    /// layer rows by their ID. The cell is looked up anew on each call, because a change of
    /// selection can destroy the cells.
    /// </summary>
    static Control Cell(string row, int index) =>
        Panel.Object.AllBelow<ChannelBoxComponentBase>().Single(r => r.Object.Name == row).Transform.Child($"cell{index}")!.Get<Control>()!;

    /// <summary>
    /// This index belongs to a normal row. The bare ValueCell used elsewhere comes from the static
    /// using and belongs to a limit row, so call this only while the normal rows are shown.
    /// </summary>
    static Control ValueOf(string row) => Cell(row, ChannelBoxButtonCombine.ValueCell);
    static string TextIn(Control cell) => Texts(cell)[0];

    /// <summary>Types one key per frame, as a user does.</summary>
    static void Enter(Control cell, string text)
    {
        // A cell that is already being edited is not clicked again, so a caller can open the edit
        // in its own way first, as the double click test does.
        if (!UiEvents.Editing) Click(cell);
        Assert.True(UiEvents.Editing);
        // An empty text would send no key at all, so Backspace deletes the preselected number
        // instead.
        if (text == "") Ui.Key(Key.Backspace);
        foreach (var key in text) Ui.Type($"{key}");
        Ui.Key(Key.Enter);
        Settle();
    }

    static void SetChannel(string row, string text)
    {
        Click(row);
        Enter(ValueOf(row), text);
    }

    [Fact]
    public void A_double_click_on_a_value_selects_the_whole_number() => RunWithPanel(() =>
    {
        var node = Select(AddLocator("box_parent(Clone)"));
        SetChannel("平移X", "-0.75");
        Frames(60);   // Otherwise the next click would be the third.
        var value = ValueOf("平移X").Node.Middle();
        Ui.Tap(value);
        Ui.Tap(value);
        // Typing replaces only what is selected, so the result is 3 only if all of -0.75 was
        // covered. With just the "75" selected it would be -0.3.
        Enter(ValueOf("平移X"), "3");
        Assert.Equal(3, node.Transform.Position.X);
    });

    [Theory]
    [InlineData(false), InlineData(true)]
    public void No_row_is_selected_when_it_opens_again(bool isMultiSelect) => RunWithPanel(() =>
    {
        Select(AddLocator("box"));
        if (isMultiSelect) Click("多选");
        Click(Cell("平移X", ChannelBoxButtonCombine.LabelCell));
        // Hiding and showing are posted back to back, with no Settle between them in which the
        // panel could tidy up.
        EventManager.Post(UIEvent.SHOW_CHANNEL_BOX, false);
        EventManager.Post(UIEvent.SHOW_CHANNEL_BOX, true);
        Settle();
        // Cells and buttons hold their selected state separately, so both kinds are searched.
        var selected = Panel.Object.AllBelow<ChannelBoxToggle>().Where(static toggle => toggle.isSelected);
        Assert.Empty(selected);
        Assert.DoesNotContain(Panel.Object.AllBelow<CommonButton>(), static b => b.CurrentState() == ButtonState.Selected);
    });

    [Fact]
    public void A_typed_value_moves_the_object_and_a_limit_pulls_it_back() => RunWithPanel(() =>
    {
        var node = Select(AddLocator("box_parent(Clone)"));
        // The panel shows the name without its "_parent(Clone)" ending.
        Assert.Contains("box", Texts());
        SetChannel("平移X", "2.5");
        Assert.Equal(2.5f, node.Transform.Position.X);

        Click("限制变换");
        Assert.DoesNotContain("可见性", Texts());
        // The maximum is typed while the limit is still off. The click on MaxCell switches it on,
        // and only then does the value drop from 2.5 to 1.
        Enter(Cell("平移X", MaxValueCell), "1");
        Click(Cell("平移X", MaxCell));
        Assert.Equal("1.00", TextIn(Cell("平移X", ValueCell)));
        var reply = Ask(Method.EditChannelBoxNode, new EditChannelBoxNode { OperType = EditChannelBoxNode.Types.OperType.GetData });
        // Axis[0] is 平移X. The data behind the row must hold the clamped value and the limit too,
        // not only the text in the cell.
        Assert.True(reply.TranInfo.Axis[0] is { CurValue: 1, MaxValue: 1, IsLimitMax: true });

        SaveAndReload();
        // The object is looked up by name after loading, since node still refers to the one from
        // before.
        Select(Named("box_parent(Clone)"));
        Assert.True(Cell("平移X", MaxCell) is ChannelBoxToggle { isSelected: true });
        Click("限制变换");
        Assert.Equal("1.00", TextIn(ValueOf("平移X")));
    });

    [Fact]
    public void One_click_on_a_number_lets_it_be_typed_over_and_one_drag_changes_it() => RunWithPanel(() =>
    {
        var node = Select(AddLocator("box"));
        Click(ValueOf("平移Y"));
        // A comma counts as the decimal point, so "2,5" gives 2.5.
        foreach (var key in "2,5") Ui.Type($"{key}");
        Ui.Key(Key.Enter);
        // A drag changes a translation by 0.05 per pixel, so 40 pixels to the left take Z from 0
        // to -2. The drag also moves the selection to its own cell, away from 平移Y.
        DragBy(ValueOf("平移Z").Node, new(-40, 0));
        Assert.Equal(new(0, 2.5f, -2), node.Transform.Position);
        Assert.True(ValueOf("平移Z") is ChannelBoxValue { isSelected: true });
        Assert.True(ValueOf("平移Y") is ChannelBoxValue { isSelected: false });
    });

    [Fact]
    public void Typing_that_is_taken_back_leaves_the_object_exactly_where_it_was() => RunWithPanel(() =>
    {
        var node = Select(AddLocator("box"));
        // The cell shows two decimals, so this number reads as 0.12. Escape must restore the
        // stored number; writing the old text back would move the object to 0.12.
        node.Transform.Position = new(0.123456f, 0, 0);
        Settle();
        Click(ValueOf("平移X"));
        Ui.Type("7");
        Settle();
        // The object follows the digits before Enter is pressed, so there is a change for Escape
        // to take back.
        Assert.Equal(7, node.Transform.Position.X);
        Input.Send(new() { Kind = InputKind.KeyDown, Key = Key.Escape });
        Settle();
        Assert.Equal(0.123456f, node.Transform.Position.X);
    });

    [Fact]
    public void Digits_act_as_if_the_number_had_come_at_once() => RunWithPanel(() =>
    {
        var cube = Select(AddLocator("box"));
        cube.Transform.LocalScale = new(2, 0.5f, 1);
        cube.SetIsUniformScale(true);
        Settle();
        // Uniform scale keeps the proportions: X goes from 2 to 0.5, a factor of 0.25, so Y
        // becomes 0.125 and Z 0.25. The first digit alone reads as 0, and a scale of 0 has lost
        // the proportions, so each further digit has to count from the scale at the start of the
        // edit.
        Enter(ValueOf("缩放X"), "0.5");
        Near(new(0.5f, 0.125f, 0.25f), cube.Transform.LocalScale);

        var figure = AddActor();
        ObjSelectCom.Get.ClearAndAddSelectEntity(figure.rig.GetIK(IKtype.LeftHand)!.Transform, ObjType.IK, startOpt: true);
        Settle();
        Click(ValueOf("平移Y"));
        // Here the whole number comes as one text and gives the expected pose. After the undo the
        // same number comes key by key.
        Ui.Type("0.9");
        Ui.Key(Key.Enter);
        Settle();
        var expected = Elbow();
        OperStackCom.Get.Undo();
        Settle();
        // Makes sure that the undo has moved the elbow away; otherwise the last comparison could
        // pass without any effect of the typing.
        Assert.True(Vector3.Distance(expected, Elbow()) > 0.01f);
        Enter(ValueOf("平移Y"), "0.9");
        Near(expected, Elbow());

        // The typed number fixes only the handle of the hand. The bend of the arm that follows
        // from it could still depend on the steps in between, so the elbow is compared.
        Vector3 Elbow() => Bone(figure, BonePath.LeftForeArm).Position;
    });

    [Fact]
    public void Digits_and_numbers_that_come_in_one_frame_act_one_by_one() => RunWithPanel(() =>
    {
        var cube = Select(AddLocator("box"));
        cube.Transform.LocalScale = new(2, 0.5f, 1);
        cube.SetIsUniformScale(true);
        Settle();
        Click(ValueOf("缩放X"));
        // Input.Send is used without a frame after each key, unlike Enter, so the digits arrive
        // together.
        foreach (var key in "0.5") Input.Send(new() { Kind = InputKind.Text, Text = $"{key}" });
        Ui.Key(Key.Enter);
        Settle();
        Near(new(0.5f, 0.125f, 0.25f), cube.Transform.LocalScale);

        Click(ValueOf("平移X"));
        // The 1 must reach X before the Tab moves on, and Y must join the 2 and the 3 to 23,
        // although its edit began among keys that came together.
        Input.Send(new() { Kind = InputKind.Text, Text = "1" });
        Input.Send(new() { Kind = InputKind.KeyDown, Key = Key.Tab });
        Ui.Type("2");
        Ui.Type("3");
        Ui.Key(Key.Enter);
        Settle();
        Near(new(1, 23, 0), cube.Transform.Position);
    });

    [Fact]
    public void Tab_goes_on_to_the_next_number() => RunWithPanel(() =>
    {
        var node = Select(AddLocator("box"));
        Click(ValueOf("平移X"));
        // The third Tab leads from 平移Z to 旋转X, so the order of the rows goes on across the kinds
        // of channel.
        foreach (var number in "123")
        {
            Ui.Type($"{number}");
            Ui.Key(Key.Tab);
        }
        Settle();
        Assert.Equal(new(1, 2, 3), node.Transform.Position);
        Assert.True(ValueOf("旋转X") is ChannelBoxValue { isSelected: true });
        Ui.Key(Key.Escape);
    });

    [Fact]
    public void A_limit_that_is_switched_on_leaves_the_object_as_it_is() => RunWithPanel(() =>
    {
        var node = Select(AddLocator("box"));
        node.Transform.LocalScale = new(2);
        Settle();
        Click("限制变换");
        // No maximum was typed, so switching the limit on takes the present value 2 as the
        // maximum. The minimum is taken in the same way at 1, which leaves the range 1 to 2, and a
        // typed 3 ends at 2.
        Click(Cell("缩放X", MaxCell));
        Assert.Equal(2, node.Transform.LocalScale.X);
        Assert.Equal("2.00", TextIn(Cell("缩放X", MaxValueCell)));
        Enter(Cell("缩放X", ValueCell), "1");
        Click(Cell("缩放X", MinCell));
        Assert.Equal(1, node.Transform.LocalScale.X);
        Enter(Cell("缩放X", ValueCell), "3");
        Assert.Equal(2, node.Transform.LocalScale.X);
        Click("限制变换");
    });

    [Fact]
    public void The_delete_key_clears_the_highlighted_number_and_not_the_object() => RunWithPanel(() =>
    {
        var node = Select(AddLocator("box"));
        SetChannel("平移X", "2.5");
        Click("平移X");
        Click("平移X");
        // Delete opens the edit of the highlighted number without a click into its cell. If it
        // deleted the object instead, there would be no number left to type over.
        Ui.Key(Key.Delete);
        Assert.True(UiEvents.Editing);
        Ui.Type("3");
        Ui.Key(Key.Enter);
        Settle();
        Assert.Equal(3, node.Transform.Position.X);
    });

    [Fact]
    public void Incomplete_numbers_do_not_act_as_limits_or_get_clamped() => RunWithPanel(() =>
    {
        var node = Select(AddLocator("box"));
        SetChannel("平移X", "20");
        Click("限制变换");
        Enter(Cell("平移X", MaxValueCell), "25");
        Click(Cell("平移X", MaxCell));
        // The limit is on by now, so the half-typed "3" of "30" must not act yet: as a maximum it
        // would pull the value from 20 down to 3.
        Enter(Cell("平移X", MaxValueCell), "30");
        Assert.Equal(20, node.Transform.Position.X);

        Enter(Cell("平移X", MinValueCell), "5");
        Click(Cell("平移X", MinCell));
        // The range is now 5 to 30. On the way to 12 the cell reads "1", which must not be turned
        // into 5 before the 2 follows. 99 ends at the maximum and 2 at the minimum.
        foreach (var (typed, expected) in new[] { ("12", 12), ("99", 30), ("2", 5) })
        {
            Enter(Cell("平移X", ValueCell), typed);
            Assert.Equal(expected, node.Transform.Position.X);
            Assert.Equal($"{expected}.00", TextIn(Cell("平移X", ValueCell)));
        }
        Click("限制变换");
    });

    /// <summary>
    /// None of these texts is a usable number, although .NET can parse "NaN" as a float. The cell
    /// must go back to 3, and the drag must count from there: 40 pixels to the left take off 2 and
    /// leave 1.
    /// </summary>
    [Theory]
    [InlineData("")]
    [InlineData("-")]
    [InlineData("NaN")]
    public void A_drag_continues_from_the_last_valid_number(string invalid) => RunWithPanel(() =>
    {
        var node = Select(AddLocator("box"));
        SetChannel("平移Y", "3");
        Enter(ValueOf("平移Y"), invalid);
        Assert.Equal("3.00", TextIn(ValueOf("平移Y")));
        DragBy(ValueOf("平移Y").Node, new(-40, 0));
        Assert.Equal(1, node.Transform.Position.Y);
        Assert.False(UiEvents.Editing);
        Assert.True(ValueOf("平移Y") is ChannelBoxValue { isSelected: true });
    });

    [Fact]
    public void A_typed_number_a_drag_and_a_reset_of_a_figure_are_one_undo_step_each() => RunWithPanel(() =>
    {
        var figure = Select(AddActor());
        SetChannel("平移X", "12.5");
        DragBy(ValueOf("平移X").Node, new(-40, 0));
        Click("重置变换", "重置平移");
        // The steps come back from the newest to the oldest: undoing the reset gives 10.5, undoing
        // the drag 12.5 and undoing the typed number 0. A step for each digit or mouse move would
        // show other values in between.
        foreach (var expected in new[] { 10.5f, 12.5f, 0 })
        {
            OperStackCom.Get.Undo();
            Settle();
            Assert.Equal(expected, figure.Transform.Position.X);
        }
        OperStackCom.Get.Redo();
        Settle();
        Assert.Equal("12.50", TextIn(ValueOf("平移X")));
    });

    [Fact]
    public void A_bone_with_joint_limits_changes_the_saved_figure_only_when_it_is_edited() => RunWithPanel(() =>
    {
        var figure = AddActor();
        var before = figure.tranInfo.Clone();
        ObjSelectCom.Get.ClearAndAddSelectEntity(Bone(figure, BonePath.LeftForeArm), ObjType.FK, startOpt: true);
        Settle();
        Assert.Contains("FK", Texts());
        // Showing the channels of a bone must not add anything to the data of the figure. Only the
        // click on "启用", which forbids the channel, creates the single child entry.
        Assert.Equal(before.Childs, figure.tranInfo.Childs);
        Click("旋转X", "启用");
        Assert.Contains(Assert.Single(figure.tranInfo.Childs).Axis, static channel => channel.IsForbidden);
    });

    /// <summary>
    /// While a value is held the scroll view is off, so that a drag changes the number and does not
    /// move the list. When the cell goes while still held, the view must come back at once, as the
    /// release can no longer reach that cell.
    /// </summary>
    [Fact]
    public void The_list_does_not_scroll_while_a_value_is_held() => RunWithPanel(() =>
    {
        Select(AddLocator("box"));
        Click("平移Y");
        var scroll = Panel.Object.Below<ScrollView>()!;
        var cell = ValueOf("平移Y").Node.Middle();
        Ui.Press(cell);
        Assert.False(scroll.Enabled);
        Select(AddLocator("other"));   // destroys the cell before the release
        Assert.True(scroll.Enabled);
        Ui.Release(cell);
    });

    [Fact]
    public void A_drag_ends_with_its_cell() => RunWithPanel(() =>
    {
        // The other object stands at X = 0, and the second move comes when the rows already belong
        // to it. A drag that carried over would show at 0.05 per pixel, as -1 for 20 pixels or -2
        // for 40.
        var other = AddLocator("other");
        Select(AddLocator("box"));
        Click("平移X");
        var start = ValueOf("平移X").Node.Middle();
        Ui.Press(start);
        Ui.Move(start - new Vector2(20, 0));
        Select(other);
        Ui.Move(start - new Vector2(40, 0));
        Ui.Release(start);
        Assert.Equal(0, other.Transform.Position.X);
    });

    [Fact]
    public void The_numbers_follow_the_object_in_every_frame_and_vanish_with_it() => RunWithPanel(() =>
    {
        var node = Select(AddLocator("box"));
        // The position is set directly, so the panel has to notice it by itself. -0.001 rounds to
        // zero and must lose its minus sign as well.
        foreach (var (z, text) in new[] { (0.25f, "0.25"), (-0.001f, "0.00"), (-7, "-7.00") })
        {
            node.Transform.Position = new(0, 0, z);
            Frames();
            Assert.Equal(text, TextIn(ValueOf("平移Z")));
        }
        Send(Method.DelObject, new DelObject());
        Settle();
        Assert.DoesNotContain("平移Z", Texts());
        // OrderBy puts names that fail the condition first and keeps the panel's order within both
        // groups, so only the order between the groups is left unchecked.
        Assert.Equal(["关闭", "限制变换", "通道盒", "多选"],
            Panel.Object.AllBelow<CommonButton>().Where(static b => b.CurrentState() != ButtonState.Disable)
                .Select(static b => b.Record.name).OrderBy(static name => name is "通道盒" or "多选"));
    });

    [Fact]
    public void One_number_goes_to_all_selected_cells_but_not_to_a_forbidden_channel() => RunWithPanel(() =>
    {
        var node = Select(AddLocator("box"));
        Click("平移Y", "启用");
        Assert.Contains("禁用该通道", Texts());
        Click("多选");
        foreach (var row in new[] { "平移X", "平移Y", "平移Z" }) Click(ValueOf(row));
        Enter(Find("多选输入"), "-2.5");
        Assert.Equal(new(-2.5f, 0, -2.5f), node.Transform.Position);
        // Escape must take the 7 back in all the selected cells, not just in the input.
        Click(Find("多选输入"));
        Ui.Type("7");
        Ui.Key(Key.Escape);
        Settle();
        Assert.Equal(new(-2.5f, 0, -2.5f), node.Transform.Position);

        Click("限制变换", "多选");
        Click(Cell("旋转X", MaxValueCell));
        Click(Cell("旋转Y", MaxValueCell));
        Enter(Cell("旋转Y", MaxValueCell), "5");
        // Axis holds the three translation channels first, so this takes the rotation. X and Y
        // were both selected and both get 5, though it was typed into Y; Z keeps 0.
        Assert.Equal([5, 5, 0], node.tranInfo.Axis.Skip(3).Take(3).Select(static channel => channel.MaxValue));
        Click("限制变换");
    });

    [Fact]
    public void Locked_channels_are_marked_and_take_no_numbers() => RunWithPanel(() =>
    {
        Select(AddLocator("box"));
        // The request for SetAxisLock names no channel and acts on the selected row, so one is
        // selected first. SetLock acts on the object and marks 9 channels, three each for
        // translation, rotation and scale.
        Click("平移X");
        AssertLocked(channels: 0);
        foreach (var (method, request, channels) in new (Method, Func<bool, IMessage>, int)[]
        {
            (Method.EditChannelBoxNode, static isOn => new EditChannelBoxNode { OperType = ChannelEdit.SetAxisLock, OptBool = isOn }, 1),
            (Method.EditCurSelectNodes, static isOn => new EditCurSelectNodes { OperType = NodeEdit.SetLock, OptBool = isOn }, 9),
        })
        {
            Send(method, request(true));
            Settle();
            AssertLocked(channels);
            Send(method, request(false));
            Settle();
            AssertLocked(channels: 0);
        }

        static void AssertLocked(int channels)
        {
            Assert.Equal(channels, Texts().Count(static text => text == "锁定"));
            Click(ValueOf("平移X"));
            Assert.Equal(channels == 0, UiEvents.Editing);
            // An edit that did open is closed here, or it would still be open when the next
            // request is sent.
            if (UiEvents.Editing) Ui.Key(Key.Enter);
        }
    });

    [Fact]
    public void Channels_lose_their_marks_as_soon_as_the_constraint_is_deleted() => RunWithPanel(() =>
    {
        var source = AddLocator("source");
        var node = Select(AddLocator("box"));
        // TargetIndex names the constrained object, while CstIndex and OptValue both name the
        // source.
        Send(Method.EditConstraintNode, new EditConstraintNode
        {
            TargetIndex = node.index,
            CstType = ConstraintType.CstParent,
            OperType = EditConstraintNode.Types.OperType.AddSlider,
            Node = new() { IsOn = true, Sliders = { new ConstraintSlider { CstIndex = source.index, Value = 100 } } },
            OptValue = source.index,
        });
        Settle();
        Assert.Contains("约束关系", Texts());
        Click("平移X", "全部删除");
        Assert.DoesNotContain("约束关系", Texts());
    });

    [Fact]
    public void Visibility_is_typed_or_flicked_and_the_top_bar_follows() => RunWithPanel(() =>
    {
        var node = Select(AddLocator("box"));
        SetChannel("可见性", "0");
        Assert.Equal((false, false, "隐藏"), (node.Object.Active, IsOn("隐藏/显示"), TextIn(ValueOf("可见性"))));
        // Visibility has two states, so 0.5 leaves the object hidden, and the drag to the right
        // switches it over to shown.
        Enter(ValueOf("可见性"), "0.5");
        Assert.False(node.Object.Active);
        DragBy(ValueOf("可见性").Node, new(30, 0));
        Assert.Equal((true, true, "显示"), (node.Object.Active, IsOn("隐藏/显示"), TextIn(ValueOf("可见性"))));
    });

    [Fact]
    public void The_reset_row_resets_one_kind_of_channel() => RunWithPanel(() =>
    {
        var node = Select(AddLocator("box"));
        SetChannel("平移X", "2");
        SetChannel("缩放X", "3");
        Click("重置变换", "重置平移");
        Assert.Equal(("0.00", "3.00"), (TextIn(ValueOf("平移X")), TextIn(ValueOf("缩放X"))));
        Assert.Equal(0, node.Transform.Position.X);
    });

    [Fact]
    public void The_layer_list_follows_the_layers() => RunWithPanel(() =>
    {
        DisplayLayerCom.Get.Clear();
        AssetsCom.Get.LoadAsset("basic_mat", "mat/basic/basic_mat");
        var first = Select(AddLocator("first"));
        // The area button is named after the area on show, so "通道盒" leads to the layers and "显示层"
        // back. "选定新建" makes a layer that holds the selected object, so ids[0] contains first, and
        // second is added to ids[1] below.
        Click("通道盒", "选定新建", "新建");
        var ids = DisplayLayerCom.Get.GetData().Select(static layer => $"{layer.LayerID}").ToArray();
        Click(Cell(ids[1], LayerRow.NameCell));
        Select(AddLocator("second"));
        Click("添加选定");

        foreach (var cell in new[] { LayerRow.LockCell, LayerRow.ShowCell, LayerRow.BorderCell }) Click(Cell(ids[0], cell));
        Assert.False(first.Object.Active);
        // After a switch to the channels and back, the row must still show all three marks.
        Click("显示层", "通道盒");
        Assert.Equal(["显示层" + ids[0], "锁定", "隐藏", "法线"], Texts(Panel.Object.Below<LayerRow>()));

        var area = Panel.Object.Below<ChannelBoxDisplayLayerArea>()!;
        // Each call must toggle the state that the layer has at that moment, so two calls leave it
        // unlocked. If both went by what the row last showed, it would end up locked.
        for (var i = 0; i < 2; i++) area.OnBtnClick(ids[1], LayerRow.LockCell);   // by two fingers in one frame
        Settle();
        Assert.False(DisplayLayerCom.Get.GetData()[1].IsLock);

        Click("多选", "显示层" + ids[0], "显示层" + ids[1], "选定全部");
        Assert.Equal(["first", "second"], SelectedNames());
        // Deleting a hidden layer has to show its objects again, as no row would be left to do it
        // with.
        Click("删除层");
        Assert.Empty(Panel.Object.AllBelow<LayerRow>());
        Assert.True(first.Object.Active);
        Click("显示层");
    });

    [Theory]
    [InlineData(false), InlineData(true)]
    public void No_layer_is_chosen_when_it_opens_again(bool isMultiSelect) => RunWithPanel(() =>
    {
        DisplayLayerCom.Get.Clear();
        Click("通道盒", "新建");
        if (isMultiSelect) Click("多选");
        Click(Cell($"{DisplayLayerCom.Get.GetData()[0].LayerID}", LayerRow.NameCell));
        EventManager.Post(UIEvent.SHOW_CHANNEL_BOX, false);
        EventManager.Post(UIEvent.SHOW_CHANNEL_BOX, true);
        Settle();
        var buttons = Panel.Object.AllBelow<CommonButton>();
        // The delete button needs a chosen layer, so its disabled state shows that the choice
        // itself is gone and not only the mark on the row.
        Assert.Equal(ButtonState.Disable, buttons.Single(static b => b.Record.name == "删除层").CurrentState());
        Assert.DoesNotContain(buttons, static b => b.CurrentState() == ButtonState.Selected);
        Click("显示层");
    });

    [Fact]
    public void A_posted_choice_without_a_layer_deselects_everything() => RunWithPanel(() =>
    {
        Select(AddLocator("box"));
        Click("通道盒");
        var button = Panel.Object.AllBelow<CommonButton>().Single(static b => b.Record.name == "选定全部").Record;
        // Posting the button's own event with its own parameters runs the handler without a tap.
        // With no layer chosen there is nothing to select, and the box selected before must be
        // dropped.
        EventManager.Post((EventKey<bool, object>)button.newEvent!, true, button.eventParms!);
        Settle();
        Click("显示层");
        Assert.Empty(SelectedNames());
    });

    [Fact]
    public void The_channels_are_back_after_the_layers_were_shown_over_the_limits() => RunWithPanel(() =>
    {
        Select(AddLocator("box"));
        Click("限制变换");
        // Each event names the area to leave, as a click on the area button would. The panel thus
        // goes to the layers and back before it can settle, and must end with normal rows, not
        // limit rows.
        foreach (var area in (string[])["通道盒", "显示层"]) EventManager.Post(UIEvent.CHANNEL_BOX_CHANGE_AREA, true, (object)area);
        Settle();
        Assert.Equal("0.00", TextIn(ValueOf("平移X")));
        Assert.Empty(Panel.Object.AllBelow<ChannelBoxButtonLimitButtons>());
    });
}
