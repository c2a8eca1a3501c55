/*
 * Checks the position menu on a chair and a ball that the base class places: moving and scaling,
 * axis locks, visibility, pivot, magnet and alignment. The tests tap captions or type into cells,
 * then compare transforms, component state and the texts in the rows. Several of them change one
 * value from two places and expect both to agree afterwards. The alignment tests first pick a
 * target in the viewport and then apply it with a separate button.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Tovix3.Native;
using Xunit;
using static Tovix3.EditSublineInfo.Types;

namespace Tovix.Tests;

/// <summary>The position menu with its axis locks and alignment.</summary>
public sealed class PositionMenuTests : PlacementMenuTest
{
    [Fact]
    public void The_rows_are_as_approved() => Run(() =>
    {
        AddChairAndBall();
        Tap("位置");
        // "位置" stands first in the list because it names both the menu and a branch in the menu's
        // first row.
        string[] buttons = ["位置", "平移", "显示", "显示效果", "轴心", "磁力", "磁力类型", "对齐", "对齐方式"];
        foreach (var button in buttons) TapAndRecord(button);
        AssertApproved(nameof(BottomMenuPositionInfo));
    });

    [Fact]
    public void A_locked_axis_keeps_its_value_through_save_and_load() => Run(() =>
    {
        var (chair, _) = AddChairAndBall();
        Tap("位置", "位置", "平移");
        Type("inputY", "0.5");
        // Here a pixel counts as 0.01, so 40 pixels take Z from 0 to 0.4. X is left alone and
        // keeps its -1.
        Drag("inputZ", 40);
        Near(new(-1, 0.5f, 0.4f), chair.Transform.Position);
        Tap("开关Y");

        SaveAndReload();
        Select(Named("chair"));
        Tap("位置", "位置", "平移");
        Assert.Equal(["-1.00", "0.50", "0.40"], [TextOf("inputX"), TextOf("inputY"), TextOf("inputZ")]);
        Assert.Equal([false, true], [IsOn("开关X"), IsOn("开关Y")]);
        // X serves as the counterpart: only the input of the locked axis may be disabled after
        // loading.
        Assert.Equal([false, true], [IsDisabled("inputX"), IsDisabled("inputY")]);
        Assert.True(ChannelBoxCom.Get.IsLock(Named("chair").Transform, SublineOptMode.Move, AxisType.Y));
    });

    [Fact]
    public void The_lock_row_follows_a_uniform_scale_and_still_works_after_a_reset() => Run(() =>
    {
        var (chair, _) = AddChairAndBall();
        Tap("位置", "位置", "缩放", "等比缩放");
        Type("inputX", "2");
        Assert.Equal("2.00", TextOf("inputZ"));
        Tap("重置缩放");
        Assert.Equal("1.00", TextOf("inputZ"));
        // The reset brings the scale back to 1 but leaves the uniform mode on, so typing 3 for Y
        // still sets all three axes.
        Type("inputY", "3");
        Near(new(3), chair.Transform.LocalScale);
    });

    [Theory]
    [InlineData("-")]
    [InlineData("")]
    public void What_is_no_number_moves_nothing_and_asks_for_one(string typed) => Run(() =>
    {
        var (chair, _) = AddChairAndBall();
        Tap("位置", "位置", "平移");
        BeginTyping("inputX", typed);
        // Typing an empty string changes nothing in the field, so Backspace clears it and Enter
        // then ends an empty input.
        if (typed == "") Ui.Key(Key.Backspace);
        Ui.Key(Key.Enter);
        Settle();
        Assert.Equal((-1, "-1.00"), (chair.Transform.Position.X, TextOf("inputX")));
        Assert.Single(Feedback, "请输入数字");
    });

    [Fact]
    public void A_number_that_a_click_on_a_button_ends_is_a_step_of_its_own() => Run(() =>
    {
        AddChairAndBall();
        Tap("位置", "位置", "平移");
        BeginTyping("inputX", "2");
        // The tap on delete ends the open input first, so the 2 is applied before the chair goes.
        // The first undo brings the chair back at 2, and the second takes back the number.
        Tap("删除");
        Undo();
        Assert.Equal(2, Named("chair").Transform.Position.X, 1e-3f);
        Undo();
        Assert.NotEqual(2, Named("chair").Transform.Position.X, 1e-3f);
    });

    [Fact]
    public void The_lock_row_follows_a_change_that_no_command_made() => Run(() =>
    {
        var (chair, _) = AddChairAndBall();
        Tap("位置", "位置", "平移");
        chair.Transform.Position = new(2, 0, 0);
        // The transform was written directly, so this report is the only sign from which the row
        // can learn of the change.
        EngineChangeCom.Get.Report();
        Frames();
        Assert.Equal("2.00", TextOf("inputX"));
    });

    [Fact]
    public void With_several_objects_the_rows_show_the_active_one() => Run(() =>
    {
        var (chair, ball) = AddChairAndBall();
        // The chair is still selected from the setup, so the selection is emptied before both
        // objects are chosen together.
        InputCom.Get.UnSelectTargetObject();
        ObjSelectCom.Get.ClearAndAddSelectEntitys([chair, ball]);
        Settle();
        Tap("位置", "位置", "平移");
        // 1.40 is the height of the ball, while the chair stands at 0, so the active object is the
        // last in the list.
        Assert.Equal("1.40", TextOf("inputY"));
        // The typed value is set on both objects as it is and not added as a difference: 0 and 1.4
        // both become 2.
        Type("inputY", "2");
        Assert.Equal([2, 2], [chair.Transform.Position.Y, ball.Transform.Position.Y]);
    });

    [Fact]
    public void The_three_visibility_buttons_agree() => Run(() =>
    {
        var (chair, _) = AddChairAndBall();
        Tap("位置", "显示", "显示_开关");
        Assert.Equal((false, "0", false), (chair.Object.Active, TextOf("显示_input"), IsOn(TopMenuInfo.VisibleLabel)));
        // Now the change comes from the number cell, and the switch and the button in the top bar
        // have to follow it.
        Type("显示_input", "1");
        Assert.Equal((true, true, true), (chair.Object.Active, IsOn("显示_开关"), IsOn(TopMenuInfo.VisibleLabel)));
        Tap("阴影投射");
        Assert.False(chair.Object.Below<Renderer>()!.CastShadows);
        Assert.False(IsOn("阴影投射"));
    });

    [Theory]
    [InlineData("磁力")]
    [InlineData("复制")]
    public void Pivot_adjustment_ends_when_another_menu_is_opened(string other) => Run(() =>
    {
        AddChairAndBall();
        Tap("位置", "轴心", "调整轴心");
        Assert.True(ModelSublineCom.Get.isChangeAxis);
        // The two cases are a neighboring branch of the same menu and a different top menu.
        Tap(other);
        Assert.False(ModelSublineCom.Get.isChangeAxis);
    });

    [Fact]
    public void The_pivot_key_and_the_pivot_button_agree() => Run(() =>
    {
        AddChairAndBall();
        Tap("位置", "轴心");
        // The key turns the adjustment on and the button turns it off, so each has to know what
        // the other did.
        Ui.Key(Key.T);
        Settle();
        Assert.Equal((true, true), (ModelSublineCom.Get.isChangeAxis, IsOn("调整轴心")));
        Tap("调整轴心");
        Assert.False(ModelSublineCom.Get.isChangeAxis);
    });

    [Fact]
    public void The_magnet_switch_and_the_magnet_types_agree() => Run(() =>
    {
        AddChairAndBall();
        Tap("位置", "磁力", "磁力平移", "磁力类型");
        Assert.True(IsOn("网格"));
        // The second tap on a type that is already chosen must leave it on, unlike a toggle.
        Tap("顶点", "顶点");
        Assert.Equal((MagnetismType.Vertex, true), (ModelSublineCom.Get.magnetismType, IsOn("顶点")));
        // Choosing no magnet also turns off the switch in the other row.
        Tap("无磁力");
        Assert.Equal((MagnetismType.None, false), (ModelSublineCom.Get.magnetismType, IsOn("磁力平移")));
    });

    [Fact]
    public void Aligning_copies_only_the_chosen_parts_of_the_target() => Run(() =>
    {
        var (chair, ball) = AddChairAndBall();
        // The target is turned so that the test can see whether the rotation is copied.
        ball.Transform.Euler = new(0, 40, 0);
        Tap("位置", "对齐", "对齐对象");
        TapInViewport(ball);
        Assert.Equal("target", BoundName(2));
        Tap("对齐");
        // At first only X is chosen: the chair goes from -1 to 0.3 and keeps its own Y and Z.
        Near(new(TargetPlace.X, 0, 0), chair.Transform.Position);
        Assert.Equal(InputMode.Standard, InputCom.Get.inputMode);

        // Z and rotation are chosen for this one alignment and switched off again after it. Y is
        // never chosen, so the chair stays at 0 although the target is at 1.4.
        Tap("对齐方式", "对齐Z", "对齐旋转", "对齐", "对齐Z", "对齐旋转");
        Near(TargetPlace with { Y = 0 }, chair.Transform.Position);
        Near(new Vector3(0, 40, 0), chair.Transform.Euler);
    });

    [Fact]
    public void Aligning_a_hand_says_that_only_whole_figures_can_be_aligned() => Run(() =>
    {
        var (_, ball) = AddChairAndBall();
        var mira = AddActor("mira");
        // The handle of the left hand is selected here, not the figure that it belongs to.
        ObjSelectCom.Get.ClearAndAddSelectEntity(mira.rig.GetIK(IKtype.LeftHand)!.Transform, ObjType.IK, startOpt: true);
        Settle();
        Tap("位置", "对齐", "对齐对象");
        TapInViewport(ball);
        Assert.Equal("", BoundName(2));
        var tips = new List<string>();
        // Listening begins after the pick, so the list holds only tips that come from the tap on
        // align.
        using var listener = EventManager.AddEventListener(UIEvent.SHOW_TIPS, (tip, _) => tips.Add(tip));
        Tap("对齐");
        Assert.Contains("整个角色", tips[^1]);
    });

    [Fact]
    public void Aligning_is_one_undo_step_and_the_row_names_the_target_while_it_exists() => Run(() =>
    {
        var (chair, ball) = AddChairAndBall();
        Settle();
        var before = ArchiveCom.Get.ArchiveAll(out _);
        Tap("位置", "对齐", "对齐对象");
        TapInViewport(ball);
        // Picking a target alone must not change what would be saved.
        Assert.True(SceneComparer.AreSame(before, ArchiveCom.Get.ArchiveAll(out _)));
        Tap("对齐方式", "对齐Y", "对齐", "对齐Y");
        Near(new(TargetPlace.X, TargetPlace.Y, 0), chair.Transform.Position);

        // One undo takes back both axes. The picked target is kept, so the row still names it.
        Undo();
        Near(new(-1, 0, 0), chair.Transform.Position);
        Assert.Equal("target", BoundName(2));
        ball.Delete();
        Settle();
        Assert.Equal("", BoundName(2));
    });

    [Theory]
    [InlineData("位置", "对齐", "对齐对象")]
    [InlineData("关系", "子父", "指定父亲")]
    [InlineData("关系", "吸附", "指定吸附")]
    public void A_pick_ends_with_its_branch_or_with_a_top_menu(string menu, string branch, string pick) => Run(() =>
    {
        AddChairAndBall();
        Tap(menu, branch, pick, "复制");
        Assert.Equal((InputMode.Standard, false), (InputCom.Get.inputMode, IsOn(pick)));
        // The top menu has ended the pick but left the row open, so the same button can start it
        // again.
        Tap(pick);
        Assert.NotEqual(InputMode.Standard, InputCom.Get.inputMode);
        Assert.Single(SceneObject.All<TipsView>());
        // The button is looked up in row 1 because a caption such as "对齐" also occurs in the row
        // that the branch opens.
        Tap(Button(branch, BottomRow(1)));
        Assert.Equal(InputMode.Standard, InputCom.Get.inputMode);
        Assert.Empty(SceneObject.All<TipsView>());
    });
}
