/*
 * Tests the menus of the camera list: lens, mask, clip planes, picture effects, filters and quick
 * views. RunWithCamera creates a standard camera, c_2, and leaves its rows open; the test then
 * edits it by tapping, typing or dragging. Results are read from Chosen and its volume profile,
 * from the captions, or from the main view. Editing a camera and looking through it are separate,
 * so tests that need the result in the view call LookThroughChosen first. Saving and loading drops
 * the choice, and the camera has to be picked from the list again.
 */
using System.Numerics;
using Google.Protobuf.WellKnownTypes;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Xunit;
using static Tovix3.EditCameraPostEffects.Types;

namespace Tovix.Tests;

/// <summary>The menus below the camera list.</summary>
public sealed class CameraMenuTests : MenuTest
{
    /// <summary>
    /// The camera that the open rows edit. It is read anew at each use and follows the list, so
    /// keep it in a local where a later choice or deletion must not matter.
    /// </summary>
    static ArchiveCamera Chosen => BMCameraInfo.Chosen!;

    /// <summary>
    /// Looks in the profile of the chosen camera and not in the view, so an effect can be checked
    /// without looking through the camera.
    /// </summary>
    static T Effect<T>() where T : VolumeEffect, new() => Chosen.volumeProfile.Get<T>();

    /// <summary>Runs the test with the menus of a new camera open.</summary>
    static void RunWithCamera(Action test) => Run(() =>
    {
        Deselect();
        Tap("摄像机", "新建", "标准摄像机");
        Frames(40);   // The view moves to the new camera.
        try
        {
            test();
        }
        finally
        {
            Send(Method.SetViewMode, new SetViewMode());   // The view mode outlasts the scene.
        }
    });

    /// <summary>
    /// Makes the main view show the chosen camera. The camera's object name, such as c_2, serves as
    /// its id.
    /// </summary>
    static void LookThroughChosen()
    {
        Send(Method.SetViewMode, new SetViewMode { Mode = SetViewMode.Types.ViewMode.Camera });
        Send(Method.SetCamera, new SetCamera { Id = Chosen.Object.Name });
        Settle();
    }

    /// <summary>
    /// For names that a deeper row may also have, since Button would take the deepest.
    /// </summary>
    static void TapIn(int row, string name) => Tap(Button(name, BottomRow(row)));

    [Fact]
    public void The_rows_are_as_approved() => RunWithCamera(() =>
    {
        Record("摄像机: bottom row 1", BottomRow(1));
        // The order matters: an entry such as 快捷视图 can be tapped only while the row opened by an
        // earlier one is still there. 新建 comes last.
        string[] branches =
        [
            "功能", "类型", "遮罩门", "视图", "显示", "安全框", "截面",
            "快捷", "快捷视图", "历史视图", "框显视图",
            "镜头",
            "调色", "HSB", "对比度", "曝光", "白平衡",
            "特效", "景深", "暗角", "颗粒", "泛光", "色差", "运动模糊",
            "滤镜", "黑白",
            "新建",
        ];
        foreach (var branch in branches) TapAndRecord(branch);
        AssertApproved(nameof(BMCameraInfo));
    });

    [Fact]
    public void The_list_chooses_and_selects_a_camera() => RunWithCamera(() =>
    {
        Tap("新建", "目标摄像机");
        Assert.True(Chosen is { cameraIndex: 3, isTargetCamera: true });
        Tap("镜头");
        // Only camera 3 may take the 9. Going back to c_2 must show its untouched 20, which proves
        // that the row changed its camera together with the list.
        Type("20", "9");
        Assert.Equal(9, Chosen.cameraNode.Area);
        Tap("c_2");
        Assert.Same(CameraCom.FindByIndex(2), Chosen);
        Assert.Same(Chosen.cameraNode, CameraCom.Get.Get3DFoucusCameraNode());
        Assert.Equal(20, Chosen.cameraNode.Area);
    });

    [Theory]
    [InlineData("标准摄像机")]
    [InlineData("目标摄像机")]
    public void A_new_camera_sees_a_figure_at_the_origin_from_head_to_foot(string kind) => RunWithCamera(() =>
    {
        Tap("新建", kind);
        LookThroughChosen();
        var view = LayerCom.Get.mainCamera;
        // The feet at height 0 and the top of the head at 1.8 must both fall between the upper and
        // lower edge of the view.
        Assert.All([0, 1.8f], height => Assert.InRange(view.ToPixel(new(0, height, 0)).Y, 0, view.SizePx.Y));
    });

    [Theory]
    [InlineData("标准摄像机")]
    [InlineData("目标摄像机")]
    public void The_view_is_aligned_to_the_selected_camera(string kind) => RunWithCamera(() =>
    {
        Tap("新建", kind);
        var place = ObjSelectCom.Get.Selected[0].transform.Position;
        Tap("沿用观看");
        var viewpoint = LayerCom.Get.mainCamera.Transform.Position;
        // The button is a switch. It is turned off again before the comparison, so a failing
        // assertion does not leave the alignment on.
        Tap("沿用观看");
        Near(place, viewpoint);
    });

    [Theory, InlineData(false), InlineData(true)]
    public void A_scene_that_is_opened_while_the_view_is_aligned_has_its_menus(bool isAlignedToItself) => RunWithCamera(() =>
    {
        Assert.Equal(0, Save(File()).ErrCode);
        // In one case the view already shows the very camera that it is then aligned to. In both
        // cases loading must end the alignment and leave the bars usable.
        if (isAlignedToItself) Send(Method.SetCamera, new SetCamera { Id = Chosen.Object.Name });
        Settle();
        Tap("沿用观看");
        Load(File());
        Settle();
        Assert.False(InputCom.Get.fps);
        Tap("添加角色");
        Assert.Contains("已购", Captions(BottomRow(1)));
    });

    [Fact]
    public void Every_lens_setting_reaches_the_view_and_outlasts_a_filter() => RunWithCamera(() =>
    {
        LookThroughChosen();
        Tap("镜头");
        Drag("20", -100);
        Assert.Equal(18.8f, LayerCom.Get.mainCamera.FieldOfView, 2);
        // The row shows percent and the effect stores a fraction: 50 becomes 0.5. Typing 0 also
        // switches the effect off.
        Type("0", "50");
        Assert.True(Effect<LensDistortion>() is { Active: true, Intensity.Value: 0.5f });
        Type("50", "0");
        Assert.False(Effect<LensDistortion>().Active);
        // One button steps through the lens types, and its caption is the type in use. Tapping 标准
        // and then 广角 therefore arrives at 鱼眼, which needs the distortion; 无滤镜 must not remove it.
        Tap("标准", "广角");
        Assert.Equal("鱼眼", TextOf("镜头类型"));
        Tap("滤镜", "无滤镜", "镜头");
        Assert.True(Effect<LensDistortion>().Active);
        Tap("鱼眼", "全景");
        Assert.False(Effect<LensDistortion>().Active);
    });

    [Theory]
    [InlineData("调色", "对比度", "开关")]
    [InlineData("调色", "曝光", "开关")]
    [InlineData("特效", "颗粒", "强度开关")]
    [InlineData("特效", "色差", "强度开关")]
    public void Dragging_a_value_turns_on_its_switches_without_breaking_off(string menu, string entry, string ownSwitch) =>
        RunWithCamera(() =>
        {
            Tap(menu, entry);
            // The value button is the only one whose caption starts with a digit. A drag of 200
            // pixels is 20 steps, hence the expected value is 20 higher.
            var value = Captions(BottomRow(4)).Single(static caption => char.IsDigit(caption[0]));
            var expected = $"{int.Parse(value, System.Globalization.CultureInfo.InvariantCulture) + 20}";
            // The switches are checked before the release: the first change turns them on and
            // refreshes the row, and that refresh must not end the drag.
            Drag(value, 200, whileHeld: () => Assert.True(IsOn("总开关") && IsOn(ownSwitch)));
            // Two taps on the entry leave row 4 open again, so the value is read from a rebuilt
            // row and not from the button that was dragged.
            TapIn(3, entry);
            TapIn(3, entry);
            Assert.Contains(expected, Captions(BottomRow(4)));
            Assert.True(IsOn("总开关") && IsOn(ownSwitch));
        });

    [Fact]
    public void A_dragged_value_changes_the_camera_in_every_frame() => RunWithCamera(() =>
    {
        Tap("特效", "暗角");
        var from = ((RectNode)Button("0").Transform).Middle();
        Ui.Move(from);
        Ui.Press(from);
        for (var step = 1; step <= 12; step++)
        {
            // Each move goes 20 pixels further, two steps or 0.02; the extra 5 pixels are less
            // than a step and add nothing. With the delay of one frame, step 3 has the pointer at
            // 65 pixels and the button at 6, while the effect still holds 0.04.
            Input.Send(new() { Kind = InputKind.Move, Position = from + new Vector2(20 * step + 5, 0) });
            Frames(1);
            // The button sends its command after this frame's commands have been dispatched.
            Assert.Equal(0.02f * (step - 1), Effect<Vignette>().Intensity.Value, 0.001f);
        }
        Ui.Release(from);
    });

    [Fact]
    public void The_vignette_row_edits_each_of_its_parameters() => RunWithCamera(() =>
    {
        Tap("特效", "暗角");
        // Typing also switches the effect on, which is why the later tap on 总开关 switches it off. X
        // keeps its 0.5, and the intensity, never edited here, must not be overridden.
        Type("中心Y", "25");
        Assert.True(Effect<Vignette>() is { Active: true, Center: { Override: true, Value: { X: 0.5f, Y: 0.25f } } });
        Tap("形状", "总开关");
        Assert.True(Effect<Vignette>() is { Active: false, Rounded.Value: true, Intensity.Override: false });
        Tap("编辑");
        // A hue near 0 at half height is an almost pure red. Picking it turns the vignette on
        // again and must leave the tint of the bloom alone.
        PickColor(0.02f, 0.5f);
        Assert.True(Effect<Vignette>() is { Active: true, Color: { Override: true, Value: { X: > 0.9f, Z: < 0.1f } } });
        Assert.True(IsOn("编辑"));
        Assert.False(Effect<Bloom>().Tint.Override);
        Tap("泛光");
        Assert.Empty(SceneObject.All<ColorBoard>());
    });

    [Fact]
    public void The_grid_button_closes_the_row_of_its_neighbour() => RunWithCamera(() =>
    {
        Tap("功能", "视图", "快捷", "网格");
        Assert.Null(BottomRow(5));
        Assert.True(Chosen.cameraNode.IsShowGrid && !IsOn("快捷"));
    });

    [Fact]
    public void The_mask_of_another_camera_is_shown_only_while_it_is_edited() => RunWithCamera(() =>
    {
        // The view looks through c_0 while c_2 is edited, so the mask of c_2 is only a preview.
        Send(Method.SetCamera, new SetCamera { Id = "c_0" });
        Tap("功能", "遮罩门", "关");
        Assert.True(LayerCom.Get.layers!.hollowOutImage.Object.Active);
        // The number is left unconfirmed on purpose: leaving the row in the middle of typing must
        // still end the preview.
        BeginTyping("85", "60");
        Tap("类型");
        Assert.False(LayerCom.Get.layers!.hollowOutImage.Object.Active);
        LookThroughChosen();
        Assert.True(LayerCom.Get.layers!.hollowOutImage.Object.Active);
    });

    [Fact]
    public void Settings_survive_save_and_load() => RunWithCamera(() =>
    {
        Tap("滤镜", "黑白");
        Tap(BottomRow(4)!.Buttons[0]);
        // The tapped captions are the old states: 关 turns the mask on and 横向 turns it upright.
        // With 4:3 this gives W 3 and H 4, as compared after loading.
        Tap("功能", "遮罩门", "关", "横向", "4:3");
        Type("85", "60");
        Tap("视图", "安全框", "小框", "网格", "大框", "大框");
        var look = Chosen.volumeProfile.Write();
        Assert.Contains("Black_white", look);
        Save(File());
        Load(File());
        Settle();
        Assert.Null(BMCameraInfo.curCameraNode);

        Tap("摄像机", "c_2", "功能", "遮罩门");
        Assert.Equal(new CameraHollowOutMask { Index = 2, IsOn = true, W = 3, H = 4, Opacity = 60 }, Chosen.Mask);
        Assert.True(IsOn("开") && IsOn("纵向") && IsOn("4:3"));
        Assert.Equal(10, Chosen.cameraNode.SafeBoxState);
        Assert.Equal(look, Chosen.volumeProfile.Write());
    });

    [Fact]
    public void A_near_face_can_be_focused() => RunWithCamera(() =>
    {
        Tap("特效", "景深");
        Type("10", "1.7");
        // The row holds a position, not the distance itself. Both distances expected here fit 0.1
        // + 0.999 × position: 1.7 gives 1.7983, and 3 gives 3.097.
        Assert.Equal(1.7983f, Effect<DepthOfField>().FocusDistance.Value, 1e-4f);
        Tap("总开关", "焦点距离");
        Type("16", "20");
        SaveAndReload();
        Tap("摄像机", "c_2", "特效", "景深");
        Assert.Equal("1.7", TextOf("1.7"));
        Assert.Equal(1.7983f, Effect<DepthOfField>().FocusDistance.Value, 1e-4f);

        // A host that knows only whole positions.
        var settings = Chosen.GetVolumeData(MsgType.CameraDepthOfField)!.Unpack<CameraDepthOfField>();
        // The whole-number field holds 1.7 rounded to 2. Once a host changes it to 3, that must
        // win over the finer position kept beside it.
        Assert.Equal(2, settings.FocusDistance.SValue);
        settings.FocusDistance.SValue = 3;
        PostEffect.Send(MsgType.CameraDepthOfField, Any.Pack(settings));
        Frames(3);
        Assert.Equal(3.097f, Effect<DepthOfField>().FocusDistance.Value, 1e-4f);
    });

    [Fact]
    public void A_filter_replaces_the_previous_filter_but_not_the_effects_set_by_hand() => RunWithCamera(() =>
    {
        // This filter brings a vignette and film grain, the next one bloom. The depth of field
        // switched on by hand in between must outlast the change, even after a reload.
        Tap("滤镜", "00s", "00s/flash");
        Assert.True(Effect<Vignette>().Active && Effect<FilmGrain>().Active);
        Tap("特效", "景深", "总开关");
        SaveAndReload();
        Tap("摄像机", "c_2", "滤镜", "00s", "00s/millennium");
        Assert.True(Effect<DepthOfField>().Active && Effect<Bloom>().Active);
        Assert.False(Effect<Vignette>().Active || Effect<FilmGrain>().Active);

        Tap("特效", "暗角");
        // The vignette now is a setting made by hand. The filter 00s/flash covers it for a while,
        // and 无滤镜 must bring back the 0.3.
        Type("0", "30");
        Tap("滤镜", "00s", "00s/flash", "无滤镜");
        Assert.Equal(0.3f, Effect<Vignette>().Intensity.Value, 0.001f);
        Assert.True(Effect<DepthOfField>().Active && Effect<Vignette>().Active);
        Assert.False(Effect<Bloom>().Active || Effect<FilmGrain>().Active || Effect<ColorLookup>().Active);
    });

    [Fact]
    public void The_filter_in_use_is_highlighted() => RunWithCamera(() =>
    {
        // Tapping the filter in use again neither removes it nor adds an undo step, so one undo
        // leads back to 00s/flash.
        Tap("滤镜", "00s", "00s/flash", "00s/millennium", "00s/millennium");
        Assert.True(IsOn("00s/millennium"));
        Assert.False(IsOn("00s/flash"));
        Undo();
        Assert.True(IsOn("00s/flash"));
        Assert.False(IsOn("00s/millennium"));
        SaveAndReload();
        Tap("摄像机", "c_2", "滤镜", "00s");
        Assert.True(IsOn("00s/flash"));
    });

    [Theory]
    [InlineData("滤镜", "00s", "00s/flash")]
    [InlineData("特效", "景深", "总开关")]
    [InlineData("功能", "视图", "网格")]
    [InlineData("功能", "视图", "安全框", "小框")]
    [InlineData("功能", "背景", "填充色", "开关")]
    public void An_effect_that_the_view_does_not_show_says_where_to_see_it(params string[] buttons) => RunWithCamera(() =>
    {
        Tap(buttons);
        // The tip must name the edited camera, number 2. It is emptied before the second tap, so
        // that the old text cannot stand for a new one.
        Assert.Contains("摄像机2", Tip());
        EventManager.Tips("");
        LookThroughChosen();
        Tap(buttons[^1]);
        Assert.Equal("", Tip());

        static string Tip() => SceneObject.All<TipsView>().SingleOrDefault()?.Object.Below<Label>()!.Text ?? "";
    });

    [Fact]
    public void The_clip_planes_push_each_other() => RunWithCamera(() =>
    {
        Tap("功能", "视图", "截面");
        // Too large a number is limited to 100 and pushes the far plane along; a far plane of 2
        // then pulls the near plane down to 2.
        Type("近截面", "500");
        Assert.True(Chosen.cameraNode is { Near: 100, Far: 100 });
        Assert.Equal("100", TextOf("远截面"));
        Type("远截面", "2");
        Assert.True(Chosen.cameraNode is { Near: 2, Far: 2 });
    });

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_previous_angle_undoes_a_standard_view_but_no_effect(bool isLookedThrough) => RunWithCamera(() =>
    {
        if (isLookedThrough) LookThroughChosen();
        Chosen.Transform.Position = new(0, 0, 4);
        // The camera was moved directly, so while it is looked through the view has to be brought
        // to the same place, without animation.
        if (isLookedThrough) Chosen.UpdateVirtualPosToCamera(isAnim: false);
        Chosen.tPos = Vector3.Zero;
        // The right view keeps the distance to the target: from 4 along Z around the origin the
        // camera goes to 4 along X.
        Tap("功能", "视图", "快捷", "快捷视图", "右视图");
        Frames(60);
        Assert.True(Vector3.Distance(new(4, 0, 0), Chosen.Transform.Position) < 0.01f);
        // An effect is switched on between the two view commands. The previous angle must restore
        // the place exactly and pass over that edit.
        Tap("特效", "颗粒", "总开关", "功能", "视图", "快捷", "历史视图", "上一角度");
        Assert.Equal(new(0, 0, 4), Chosen.Transform.Position);
        Assert.True(Effect<FilmGrain>().Active);
    });

    [Fact]
    public void A_camera_frames_the_object_that_was_selected_before_it() => Run(() =>
    {
        // The camera is created inside the test, and not by RunWithCamera, because the chair must
        // be selected before it. The ball stands on the opposite side, so framing the wrong object
        // cannot pass.
        var chair = AddProp("pro/chair", new(3, 0, 0));
        AddProp("pro/ball", new(-3, 0, 0));
        Select(chair);
        Deselect();
        Tap("摄像机", "新建", "标准摄像机");
        Frames(40);
        Tap("功能", "视图", "快捷", "框显视图", "框显选定");
        Frames(60);
        var toChair = chair.Object.Below<Renderer>()!.WorldBounds.Center - Chosen.Transform.Position;
        // A dot product of 1 means that the camera looks straight at the center of the chair.
        Assert.Equal(1, Vector3.Dot(Vector3.Normalize(toChair), Chosen.Transform.Forward), 0.01f);
    });

    [Fact]
    public void The_lens_row_edits_its_camera_while_a_note_is_selected() => RunWithCamera(() =>
    {
        Tap("镜头");
        Send(Method.OperNote3D, new OperNote3D { OperType = OperNote3D.Types.OperType.Create, Title = "1" });
        Settle();
        Select(All<ArchiveNote3D>().Single());
        Settle();
        // The selection is now the note, but the open lens row still belongs to the chosen camera
        // and must write there.
        Type("20", "44");
        Assert.Equal(44, Chosen.cameraNode.Area);
    });

    [Fact]
    public void A_tip_explains_why_a_built_in_camera_is_not_deleted() => Run(() =>
    {
        var tips = new List<string>();
        using var listener = EventManager.AddEventListener(UIEvent.SHOW_TIPS, (tip, _) => tips.Add(tip));
        Select(CameraCom.FindByIndex(1)!);
        Settle();
        Tap("删除");
        Assert.Contains("不能删除", Assert.Single(tips));
        Assert.NotNull(CameraCom.FindByIndex(1));
    });

    [Fact]
    public void The_default_view_has_no_camera_menus() => RunWithCamera(() =>
    {
        Select(CameraCom.FindByIndex(0)!);
        Settle();
        Assert.Empty(Captions(BottomRow(2)));
    });

    [Fact]
    public void A_locked_menu_keeps_its_camera() => RunWithCamera(() =>
    {
        // Kept in a local, because Chosen would return the new camera if the lock failed. Run
        // releases the lock after the test.
        var camera = Chosen;
        EventManager.Post(UIEvent.MAIN_UI_LOCK_MENU, true);
        Tap("c_1");
        Assert.Equal(camera, Chosen);
        Assert.Equal(camera, ObjSelectCom.Get.ActiveNode);
        Assert.True(IsOn(camera.Object.Name) && !IsOn("c_1"));
    });

    [Fact]
    public void The_rows_of_a_deleted_camera_do_nothing() => RunWithCamera(() =>
    {
        Tap("特效", "暗角");
        // The lock keeps the rows open when their camera is deleted. Taps and drags in them must
        // neither throw nor land on one of the cameras that remain, 0 and 1.
        EventManager.Post(UIEvent.MAIN_UI_LOCK_MENU, true);
        Chosen.Delete();
        Settle();
        Tap("总开关");
        Drag("中心X", 100);
        Tap("镜头", "功能");
        Assert.All([0, 1], static index => Assert.False(CameraCom.FindByIndex(index)!.volumeProfile.Get<Vignette>().Active));
    });
}
