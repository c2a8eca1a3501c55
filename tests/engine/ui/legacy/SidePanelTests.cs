/*
 * Checks the side panels for preferences, outline, assist lines, volume effects and tests by
 * tapping their captions and reading the engine state behind them. Lists open in one shared popup,
 * so the outline tests follow what Popup and PopupEntries show after each tap. Other tests set the
 * engine state first and then show the panel, since part of what they check is how the panel
 * presents existing values. Settings that would outlast a test are restored in its finally block.
 */
using System.Numerics;
using ColorUiTools;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using VuVOD;
using Xunit;
using static Tovix3.SetScreenOrientation.Types;
using MagnetismType = Tovix3.EditSublineInfo.Types.MagnetismType;

namespace Tovix.Tests;

public sealed class SidePanelTests : LegacyViewTest
{
    static readonly Vector4 Red = new(1, 0, 0, 1);
    static readonly Vector4 Blue = new(0, 0, 1, 1);

    [Fact]
    public void The_preferences_write_their_settings_and_turn_the_screen_back_and_forth() => Run(() =>
    {
        var view = Show<PreferencesView>();
        Assert.Equal((false, true), (Controls<Toggle>(view, "自动选中")[0].IsOn, Controls<Toggle>(view, "自动框显")[0].IsOn));
        var turns = Commands<SetScreenOrientation>(Method.SetScreenOrientation);
        var size = Screen.Size;
        var limits = OptModelIkCom.Get.UseRotateLimits;
        try
        {
            // The opposite of the current setting is tapped, so the change is visible whichever
            // value the run started with.
            Tap(view, limits ? "关" : "开");
            Tap(view, "磁力顶点");
            // The vertex option was tapped just before; the later choice replaces it, which leaves
            // Surface.
            Tap(view, "磁力面");
            Assert.Equal((!limits, MagnetismType.Surface), (OptModelIkCom.Get.UseRotateLimits, ModelSublineCom.Get.magnetismType));
            for (var press = 0; press < 2; press++)
            {
                // The orientation button hides the view, so it has to be shown again before the
                // second press.
                view.OnShow();
                Frames();
                Tap(view, "横竖屏切换");
                Assert.False(view.isShowing);
            }
            Assert.Equal([OrientationType.Landscape, OrientationType.Portrait], turns.Select(static turn => turn.OriType));
        }
        finally
        {
            // These settings live in shared objects and the window size is global, so later tests
            // would otherwise inherit them.
            OptModelIkCom.Get.UseRotateLimits = limits;
            ModelSublineCom.Get.magnetismType = MagnetismType.None;
            Screen.Resize((int)size.X, (int)size.Y);
            Frames(2);
        }
    });

    [Theory]
    [InlineData("定位器", "定位", NodeType.Locator), InlineData("3D注解", "3D注解", NodeType.Note3D)]
    public void The_outline_creates_deletes_the_first_and_reopens_its_list(string button, string prefix, NodeType type) => Run(() =>
    {
        var panel = Show<OutlinePanel>();
        // Delete is chosen while no such object exists. It must do nothing and leave a popup open
        // for the next tap.
        Choose(panel, button, "删除");
        Tap(Popup!, "新建");
        Tap(Popup!, "新建");
        Assert.Equal(["新建", "删除", prefix + 0, prefix + 1], PopupEntries);
        // Taken before the deletion, because only the order of creation tells the two nodes apart.
        var second = All<ArchiveBase>().Last(node => node.nodeType == type);
        Tap(Popup!, "删除");
        // Entries are numbered by position: once the first node is gone, the survivor moves from 1
        // to 0.
        Assert.Equal(["新建", "删除", prefix + 0], PopupEntries);
        Assert.Equal(second, All<ArchiveBase>().Single(node => node.nodeType == type));

        var locatorCommands = Commands<OperLocator>(Method.OperLocator);
        var noteCommands = Commands<OperNote3D>(Method.OperNote3D);
        Tap(Popup!, prefix + 0);
        // The caption says 0, but the command must carry the engine index of the surviving node.
        // Just one of the two lists is filled, depending on the type.
        Assert.Equal(second.index, type == NodeType.Locator ? locatorCommands.Single().Index : noteCommands.Single().NoteIndex);
    });

    [Fact]
    public void The_outline_selects_what_is_chosen_and_ignores_what_has_been_deleted() => Run(() =>
    {
        var actor = AddActor();
        var chair = AddProp("pro/chair");
        var panel = Show<OutlinePanel>();
        Tap(panel, "组");
        Assert.Null(Popup);
        Select(chair);
        Choose(panel, "新建", "空组");
        var group = All<ArchiveGroup>().Single();
        // The group takes in the selected chair, despite the caption for an empty one.
        Assert.Equal([chair], group.members);

        Choose(panel, "人偶", "mira");
        Assert.Equal(actor, ArchiveCom.SelectedNode);
        Choose(panel, "组", Menu.NodeLabel(group.Object.Name));
        Assert.Equal(group, ArchiveCom.SelectedNode);
        Choose(panel, "摄像机", "镜头1");
        Assert.Equal("c_1", CameraCom.Get.GetCurVCameraNode()!.Name);

        // Closing the popup first makes the next tap open a fresh list. The actor is then deleted
        // while that list is showing, and a tap in it must leave the group selected.
        VerticalLayoutView.SetHide();
        Tap(panel, "人偶");
        actor.Delete();
        Tap(Popup!, "");
        Assert.Equal(group, ArchiveCom.SelectedNode);
        panel.OnHide();
        Assert.Null(Popup);
    });

    [Fact]
    public void The_assist_panel_shows_the_background_without_changing_it_and_edits_the_chosen_mode() => Run(() =>
    {
        var line = Ring.Get.GetGoEntityCom<SceneLine>()!;
        // The start colour differs from the end colour by a millionth of red. The panel must still
        // treat this as a plain fill, and must not write a rounded colour back when it opens.
        line.skStartColor = Blue with { X = 1e-6f };
        line.skEndColor = Blue;
        var panel = Show<AssistPanel>();
        Assert.True(Controls<Toggle>(panel, "填充")[0].IsOn);
        Assert.Equal(1e-6f, line.skStartColor.X);

        // The colour swatches are recognised by their empty captions: the first is for the start
        // colour, the second for the end. In fill mode the first does not open a picker.
        var swatches = Controls<PushButton>(panel).Where(static button => button.Object.Below<Label>()!.Text == "").ToArray();
        Tap(swatches[0]);
        Assert.Empty(SceneObject.All<TovixColorPickerView>());
        Tap(panel, "渐变");
        Tap(swatches[0]);
        var picker = Assert.Single(SceneObject.All<TovixColorPickerView>());
        picker.SetColor(Red);
        picker.OnHide();
        Assert.Equal((Red, swatches[1].Face!.Color), (line.skStartColor, line.skEndColor));
        // Both colours are now red, which looks like a fill, yet the panel must keep the gradient
        // mode the user chose.
        line.skEndColor = Red;
        ReportEdit();
        Assert.True(Controls<Toggle>(panel, "渐变")[0].IsOn);
        Tap(panel, "填充");
        // Fill brings back the blue that was set before the gradient was edited, not the red of
        // the line.
        Assert.Equal((Blue, Blue), (line.skStartColor, line.skEndColor));
    });

    [Fact]
    public void The_volume_panel_shows_and_switches_the_effects_and_sets_the_sky() => Run(() =>
    {
        // Set before the panel is shown, so the toggles have to take their state from the volume.
        RenderModel.GetVolumeComponet<Bloom>().Active = true;
        var panel = Show<VolumePanel>();
        Assert.Equal((true, false), (Controls<Toggle>(panel, "辉光")[0].IsOn, Controls<Toggle>(panel, "暗角")[0].IsOn));
        Tap(panel, "辉光");
        Tap(panel, "暗角");
        Assert.Equal((false, true), (RenderModel.GetVolumeComponet<Bloom>().Active, RenderModel.GetVolumeComponet<Vignette>().Active));

        SliderOf(panel, "天空曝光")!.Value = 2.5f;
        // The fraction is cut off rather than rounded: 90.7 becomes 90, not 91.
        VolumePanel.OnSliderSkyRotate(90.7f);
        var sky = Drawing.Surroundings.Sky!;
        Assert.Equal((2.5f, 90f), (sky.Get<float>("_Exposure"), sky.Get<float>("_Rotation")));
    });

    [Fact]
    public void Without_the_harness_the_test_panel_lists_nothing_and_its_focus_button_only_hides_it() => Run(() =>
    {
        var panel = Show<TestPanel>();
        Tap(panel, "漫画页");
        Assert.Null(Popup);
        Tap(panel, "聚焦");
        Assert.False(panel.isShowing);
    });
}
