/*
 * Drives the settings branches of the bottom menu and checks the effect in the engine: camera
 * masks, bones, selection and view position. Each test passes its body to Run, opens its rows with
 * Tap and then reads either the row or the engine object behind it. Rows open one level at a time,
 * so the captions given to Tap must follow the path from the first row. Values changed through the
 * menu are mostly put back by a further tap or typed value.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

/// <summary>The preferences, the extra functions and the scene tools.</summary>
public sealed class SettingsMenuTests : MenuTest
{
    /// <summary>
    /// Frames to wait after a pointer gesture before the view position is read or compared.
    /// </summary>
    const int GlideFrames = 90;

    /// <summary>
    /// The shift binds tighter than the mask, so layer 3 tests bit 3, the bit worth 8.
    /// </summary>
    static bool Shows(Camera camera, int layer) => (camera.Mask >> layer & 1) != 0;

    [Fact]
    public void The_rows_are_as_approved() => Run(() =>
    {
        Send(Method.SetSublineSizeType, new SetSublineSizeType { SType = SublineSizeType.Centre });
        Tap("偏好设置");
        foreach (var button in new[] { "视图设置", "控制设置", "新建设置" }) TapAndRecord(button);
        TapAndRecord("编辑工具", "场景工具");
        TapAndRecord("额外功能", "视图功能");
        TapAndRecord("显示类型");
        Tap("额外功能");
        AssertApproved("Settings");
    });

    [Theory]
    [InlineData("平移灵敏")]
    [InlineData("推拉灵敏")]
    [InlineData("旋转灵敏")]
    [InlineData("侧向灵敏")]
    public void A_sensitivity_is_kept_and_changes_no_other(string label) => Run(() =>
    {
        Tap("偏好设置", "视图设置");
        Type(label, "20");
        // Tapping the branch twice closes and reopens it, so the value read next comes from a
        // rebuilt row.
        Tap("视图设置", "视图设置");
        // Both values are read before 50 is typed back, so a failed comparison still leaves the
        // default behind. The count of 3 stands for the other sensitivities, which must still show
        // 50.
        var shown = (TextOf(label), Captions(BottomRow(2)).Count(static caption => caption == "50"));
        Type(label, "50");
        Assert.Equal(("20", 3), shown);
    });

    [Theory]
    [InlineData("视图设置", "侧向倾斜")]
    [InlineData("控制设置", "更多 IK")]
    [InlineData("控制设置", "角度限制")]
    [InlineData("新建设置", "新建框显")]
    [InlineData("新建设置", "对齐网格")]
    public void A_switch_is_kept(string branch, string label) => Run(() =>
    {
        Tap("偏好设置", branch);
        var initial = IsOn(label);
        // The switch is tapped, then its branch is closed and reopened. Starting from on, the
        // expected pair is (false, true): off after this pass, on again after the next.
        Tap(label, branch, branch);
        var switched = IsOn(label);
        Tap(label, branch, branch);
        Assert.Equal((!initial, initial), (switched, IsOn(label)));
    });

    [Fact]
    public void The_spine_switch_reaches_the_figures_in_the_scene() => Run(() =>
    {
        var mira = AddActor();
        Tap("偏好设置", "控制设置", "更多 IK");
        // Count runs at once, so the number belongs to the first tap. That tap must block some
        // bones and the second must free them, which needs the switch to start on.
        var hidden = mira.Object.AllBelow<FKBone>(hidden: true).Count(static bone => !bone.canShow);
        Tap("更多 IK");
        Assert.NotEqual(0, hidden);
        Assert.DoesNotContain(mira.Object.AllBelow<FKBone>(hidden: true), static bone => !bone.canShow);
    });

    [Fact]
    public void Unlocking_the_menu_resets_a_branch_that_could_not_open() => Run(() =>
    {
        // The tap on 添加道具 comes while the menu is locked, so it opens no branch and the settings
        // row stays. Unlocking must then clear its on state and close the rows.
        Tap("偏好设置", "控制设置", "锁定菜单", "添加道具");
        Assert.Contains("锁定菜单", Captions(BottomRow(2)));
        Tap("锁定菜单");
        Assert.False(IsOn("添加道具"));
        Assert.Null(BottomRow(1));
    });

    [Fact]
    public void The_main_view_and_the_mini_view_have_their_own_display_types() => Run(() =>
    {
        var mask = LayerCom.Get.cameraMain.Mask;
        Tap("额外功能", "视图功能", "显示类型", "角色", "Mini类型");
        // 角色 was just switched off for the main view. The row now belongs to the mini view, where
        // it must still be on.
        Assert.True(IsOn("角色"));
        Tap("道具");
        Assert.Equal(mask & ~(1u << SceneLayers.Actor), LayerCom.Get.cameraMain.Mask);
        Assert.Equal((true, false), (Shows(LayerCom.Get.cameraMini, SceneLayers.Actor), Shows(LayerCom.Get.cameraMini, SceneLayers.Prop)));

        // The key has to end in the layer's number. A name in that place changes nothing, while
        // the number switches the layer back on.
        BottomMenuExtraInfo.evtKey.Post(true, "功能视图_Mini类型_prop");
        Settle();
        Assert.False(Shows(LayerCom.Get.cameraMini, SceneLayers.Prop));
        BottomMenuExtraInfo.evtKey.Post(true, $"功能视图_Mini类型_{SceneLayers.Prop}");
        Settle();
        Assert.True(Shows(LayerCom.Get.cameraMini, SceneLayers.Prop));
    });

    [Fact]
    public void The_view_can_be_selected_once_it_is_a_scene_camera() => Run(() =>
    {
        Tap("额外功能", "视图功能");
        Assert.True(IsDisabled("选定视图"));
        Send(Method.SetCamera, new SetCamera { Id = "c_1" });
        Settle();
        Tap("选定视图");
        Assert.Equal(1, Assert.IsType<ArchiveCamera>(ObjSelectCom.Get.ActiveNode).cameraIndex);
    });

    [Fact]
    public void The_first_orbit_is_undone_and_redone_from_the_toolbar() => Run(() =>
    {
        var view = InputCom.Get.curCameraTran;
        var start = view.Position;
        var sky = Screen.Size * 0.7f;
        Ui.Move(sky);
        Ui.Press(sky);
        for (var step = 1; step <= 4; step++) Ui.Move(sky + new Vector2(30 * step, 0));
        // The release is at the point of the last move, 30 * 4 = 120 pixels, so it adds no
        // movement of its own.
        Ui.Release(sky + new Vector2(120, 0));
        Frames(GlideFrames);
        var orbited = view.Position;
        Assert.True(Vector3.Distance(start, orbited) > 0.1f);
        Ui.Tap(sky);   // A tap is no step of the history.
        Frames(GlideFrames);

        // Undo must go straight back to the start. Had the tap above been recorded as a step, undo
        // would stop at the orbited position. The two taps on 视角 must not move the view.
        foreach (var (button, expected) in new[] { ("视角", orbited), ("撤销视角", start), ("重做视角", orbited), ("视角", orbited) })
        {
            UiTree.Tap(button);
            Frames(GlideFrames);
            Assert.Equal(0, Vector3.Distance(expected, view.Position), 0.002f);
        }
    });
}
