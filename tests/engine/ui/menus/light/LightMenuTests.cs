/*
 * Drives the menus for lights, sky and background by their captions and compares the outcome with
 * the scene nodes and with approved records of the rows. Most tests create a light, open the
 * branch they need and then read the newest light or the active camera. Some go on through saving
 * and loading, undo and redo, or a change of selection, to see that the rows show the state again.
 * Where timing matters, pointer events are sent one by one instead of through the Drag and Tap
 * helpers.
 */
using System.Numerics;
using ColorUiTools;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class LightMenuTests : MenuTest
{
    /// <summary>
    /// Looked up at each use, so it also finds the new node after a reload. It throws when the
    /// scene has no light.
    /// </summary>
    static ArchiveLight Newest => All<ArchiveLight>().Last();

    [Fact]
    public void The_rows_are_as_approved() => Run(() =>
    {
        TapAndRecord("灯光", "新建");
        Tap("聚光");
        // The order is part of the record: "选择" occurs under the shadow and again under the sky,
        // and which one is tapped depends on the rows that are open by then.
        foreach (var name in (string[])["类型", "显示", "功能", "照明"]) TapAndRecord(name);
        foreach (var name in (string[])["阴影", "选择", "效果", "灯光雾"]) TapAndRecord(name);
        foreach (var name in (string[])["环境光", "HDR", "选择", "填充色"]) TapAndRecord(name);
        AssertApproved("BMLightInfo");
    });

    [Fact]
    public void The_background_rows_are_as_approved() => Run(() =>
    {
        TapAndRecord("辅助工具", "背景");
        foreach (var name in (string[])["HDR", "选择", "填充色"]) TapAndRecord(name);
        AssertApproved("BMAssistBgInfo");
    });

    [Fact]
    public void A_spot_light_and_a_sky_are_set_by_pointer_and_shown_again_after_loading() => Run(() =>
    {
        Tap("灯光", "新建", "聚光", "照明", "照明颜色编辑");
        PickColor(0.08f, 0.7f);
        // The value is read while the pointer is still down, so the light has to follow the drag
        // and not only its release.
        Drag("照明强度", 205, whileHeld: static () => Assert.Equal(50, Newest.curNode.Intensity));
        Type("照明角度", "30");
        Tap("阴影");
        // The cell has no name of its own and is found by the number it shows, 85. After loading
        // it is looked for as 60.
        Type("85", "60");
        Tap("环境光", "HDR", "选择", "dusk");
        // This cell shows its value as caption, so it is found by the parameter of its event
        // instead.
        Drag(BottomRow(3)!.Buttons.Single(static button => button.Record.eventParms is "亮度"), 105);
        Tap("填充色", "结束颜色编辑");
        PickColor(0.62f, 0.5f);
        var color = Newest.curNode.Color;
        Assert.True(color.R > color.B);

        SaveAndReload();
        // Choosing the camera first and the light afterwards makes the rows show what was loaded,
        // not what was left from before.
        Send(Method.SetCamera, new SetCamera { Id = "c_0" });
        Select(Newest);
        Assert.Equal(color, Newest.curNode.Color);
        // The pick at 0.62 is a blue, so the end color must have much blue and little red.
        Assert.True(CameraCom.Get.GetCurVCameraNode()!.BgColorEnd is { B: > 200, R: < 100 });
        Tap("照明");
        Assert.Equal(("50", "30"), (TextOf("照明强度"), TextOf("照明角度")));
        Tap("阴影");
        Assert.Contains("60", Captions(BottomRow(4)));
        Tap("环境光", "HDR", "选择");
        Assert.True(IsOn("dusk"));
        Assert.Contains("10", Captions(BottomRow(3)));
    });

    [Fact]
    public void An_open_color_board_follows_undo_and_redo() => Run(() =>
    {
        Tap("灯光", "新建", "点光", "照明", "照明颜色编辑");
        // The field is fetched once and kept, so undo and redo have to move the spot on the board
        // that is already open.
        var field = Assert.Single(SceneObject.All<ColorBoard>()).Object.Below<ColorField>()!;
        PickColor(0.08f, 0.7f);
        var picked = field.Spot;
        PickColor(0.62f, 0.5f);
        OperStackCom.Get.Undo();
        Settle();
        // Undo takes back only the second pick, so the spot returns to the first one, within 0.01
        // on both axes.
        Assert.Equal((picked.X, picked.Y), (field.Spot.X, field.Spot.Y), static (a, b) =>
            Math.Abs(a.X - b.X) < 0.01f && Math.Abs(a.Y - b.Y) < 0.01f);
        OperStackCom.Get.Redo();
        Settle();
        Assert.Equal(0.62f, field.Spot.X, 0.01f);
    });

    [Fact]
    public void The_entry_of_the_selected_light_opens_its_row_again() => Run(() =>
    {
        Tap("灯光", "新建", "聚光");
        // The top bar shows the light under its own name, which is therefore the caption to tap.
        var entry = LightCom.Get.GetLightNodes()[^1].Name;
        Tap("环境光");
        Send(Method.SetCamera, new SetCamera { Id = "c_0" });
        Settle();
        Assert.Equal((true, false), (IsOn("环境光"), IsOn(entry)));
        // The second round shows that an entry which has been opened and left once can open its
        // row again.
        for (var round = 0; round < 2; round++)
        {
            Tap(entry);
            Assert.Contains("照明", Captions(BottomRow(2)));
            Tap(entry);
            Send(Method.SetCamera, new SetCamera { Id = "c_0" });
            Settle();
            Assert.Null(BottomRow(2));
        }
    });

    [Fact]
    public void A_shadow_that_is_switched_off_and_on_is_soft_again() => Run(() =>
    {
        // The light starts with a shadow, so the first tap on the switch turns it off. The second
        // must bring back the soft kind.
        Tap("灯光", "新建", "聚光", "阴影", "阴影开关");
        Assert.Equal(LightShadows.None, Newest.thisLight.Shadows);
        Tap("阴影开关");
        Assert.Equal(LightShadows.Soft, Newest.thisLight.Shadows);
    });

    [Fact]
    public void A_drag_changes_the_light_in_every_frame() => Run(() =>
    {
        Tap("灯光", "新建", "聚光", "照明");
        var from = ((RectNode)Button("照明强度").Transform).Middle();
        Ui.Move(from);
        Ui.Press(from);
        Ui.Move(from + new Vector2(15, 0));   // The light follows the pointer one frame later.
        for (var frame = 2; frame <= 12; frame++)
        {
            // Because of the delay, the change seen in frame 2 comes from the move before the
            // loop. Each later frame shows the move before it, so the intensity has to rise in
            // every round.
            var before = Newest.thisLight.Intensity;
            Ui.Move(from + new Vector2(15 * frame, 0));
            Assert.True(Newest.thisLight.Intensity > before, $"No change in frame {frame}");
        }
        Ui.Release(from);
    });

    [Fact]
    public void A_selected_camera_has_a_background_of_its_own() => Run(() =>
    {
        Select(Named("c_1"));
        // The background rows of the camera are opened by posting their key, not by a tap on a
        // caption.
        BMCamFunctionBgInfo.evtKey.Post(true, "背景");
        Tap("HDR", "选择", "dusk");
        Assert.Contains("dusk", Captions(BottomRow(6)));
        Assert.Equal("dusk", CameraCom.Get.GetCameraNodeByIndex(1)!.HdrName);
        // The sky must be written to the selected camera alone and leave the default one as it
        // was.
        Assert.NotEqual("dusk", CameraCom.Get.GetDefaulCameraNode()!.HdrName);
    });

    [Fact]
    public void The_type_cycles_and_an_edit_keeps_what_the_top_bar_has_switched() => Run(() =>
    {
        Tap("灯光", "新建", "聚光", "类型", "切换灯光类型");
        Assert.Equal("点光", TextOf("切换灯光类型"));
        Assert.True(IsOn("类型"));
        // The light is switched off between two edits of its type. The second edit goes on from
        // point to directional and must not switch the light on again.
        Tap("灯光开关", "切换灯光类型");
        Assert.Equal((TXLightType.Directional, false), (Newest.curNode.LType, Newest.curNode.Active));
    });

    [Fact]
    public void Two_switches_that_two_fingers_tap_together_both_act() => Run(() =>
    {
        Tap("灯光", "新建", "聚光", "类型", "显示", "功能");
        Vector2[] places = [((RectNode)Button("开关").Transform).Middle(), ((RectNode)Button("光照区域").Transform).Middle()];
        var wasRangeShown = Newest.curNode.IsShowRangeSubline;
        // Each batch holds the events of both fingers, first the two presses and then the two
        // releases, so both cells are held at the same time.
        foreach (var kind in (InputKind[])[InputKind.Down, InputKind.Up])
            Ui.Send([.. places.Select((place, i) => new InputEvent { Kind = kind, Position = place, Pointer = i + 1 })]);
        Settle();
        Assert.Equal((false, !wasRangeShown), (Newest.curNode.Active, Newest.curNode.IsShowRangeSubline));
    });
}
