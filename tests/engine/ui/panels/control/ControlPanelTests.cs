/*
 * Tests the control panel, whose diagrams of joints, sliders and list of bones pose the selected
 * figure. RunWithPanel adds and selects a figure, opens the panel, hands the figure to the test
 * and closes the panel afterwards. Click, Pull and Enter act on named nodes as a user would and
 * let the scene settle; then Picked and Spots show the state of the diagram, while bones, face
 * weights or the camera show the effect. Some views move the camera to a face, hand or foot, so
 * tests wait a number of frames before they measure it.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Tovix3.Painting;
using Tovix3.Tools;
using Xunit;

namespace Tovix.Tests;

public sealed class ControlPanelTests : MenuTest
{
    static ControlPanelMainView Panel => Assert.Single(SceneObject.All<ControlPanelMainView>());
    static string[] Picked => [.. Spots.Where(static spot => spot.isSelected).Select(static spot => spot.Object.Name)];
    /// <summary>
    /// Read anew on each use, since views and selections change the buttons. The list is empty
    /// while no figure is selected or the selected one is locked.
    /// </summary>
    static List<ControlPanelDragButton> Spots => Panel.Object.AllBelow<ControlPanelDragButton>();

    static void RunWithPanel(Action<ArchiveActor> test) => Run(() =>
    {
        var actor = AddActor();
        Send(Method.SelectObject, new SelectObject { Object = actor.index });
        Settle();
        Tap("控制面板");
        try
        {
            test(actor);
        }
        finally
        {
            // This runs even if the test fails. Going to IK mode first leaves views such as the
            // face, which hide the handles and move the camera, and Settle lets that happen before
            // the panel closes.
            ControlPanelMainView.eventKey.Post(true, "IK模式");
            Settle();
            ControlPanelMainView.eventKey.Post(true, "关闭");
        }
    });

    /// <summary>
    /// Takes the first node with this object name and throws if there is none.
    /// </summary>
    static RectNode Find(string name) => Panel.Object.AllBelow<RectNode>().First(node => node.Object.Name == name);

    static void Click(params string[] names)
    {
        foreach (var name in names)
        {
            // The next name is looked up only after the scene has settled, because a node may
            // appear only through the click before it.
            Ui.Tap(Find(name).Middle());
            Settle();
        }
    }

    /// <summary>
    /// The offset is in pixels from the middle of the node, and a positive y goes up.
    /// </summary>
    static void Pull(RectNode node, float x, float y)
    {
        Ui.Drag(node.Middle(), node.Middle() + new Vector2(x, y));
        Settle();
    }

    static float ValueOf(string slider) => Find(slider).Get<ControlPanelSlider>()!.Value;

    static void Enter(string slider, float value)
    {
        Ui.Tap(((RectNode)Find(slider).Object.Below<TextInput>()!.Transform).Middle());
        // Nothing deletes the old number, so the tap must leave it selected for the new one to
        // replace it.
        Ui.Type($"{value}");
        Ui.Key(Key.Enter);
        Settle();
    }

    /// <summary>
    /// A spot may select a handle with either prefix. In "IK模式" the spot LeftLegThigh may thus
    /// select ikLeftUpLeg or fkLeftUpLeg, while equal prefixes allow one name only.
    /// </summary>
    [Theory]
    [InlineData("IK模式", "ik", "fk")]
    [InlineData("FK模式", "fk", "fk")]
    [InlineData("切换至左手掌", "ikLeftHand", "fkLeftHand")]
    [InlineData("切换至右脚掌", "fkRightFoot", "fkRightFoot")]
    public void Every_joint_of_a_diagram_selects_its_handle(string view, string prefix, string otherPrefix) => RunWithPanel(_ =>
    {
        Click(view);
        // The hand and foot views can show joints or sliders: "控制模式" brings the joints and "驱动模式"
        // the sliders.
        if (view.StartsWith("切换")) Click("控制模式");
        Assert.NotEmpty(Spots);
        // The names are copied before the loop, so the clicks cannot disturb the list that is
        // being walked.
        foreach (var name in Spots.ConvertAll(static spot => spot.Object.Name))
        {
            Click(name);
            var part = name.Replace("LegThigh", "UpLeg");   // its handle cannot be moved, but its bone can be turned
            Assert.Contains(Assert.Single(IKFKControlCom.Get.GetSelectedIKFKNames()), new[] { prefix + part, otherPrefix + part });
            Assert.Equal([name], Picked);
        }
    });

    [Fact]
    public void The_diagram_follows_the_view_and_a_short_drag_keeps_the_pick() => RunWithPanel(actor =>
    {
        var hand = Bone(actor, BonePath.LeftHand);
        // The hand is tapped in the scene and not in the diagram, to see that the diagram follows.
        var pixel = LayerCom.Get.mainCamera.ToPixel(hand.Position);
        Ui.Tap(new(pixel.X, pixel.Y));
        Settle();
        Assert.Equal(["LeftHand"], Picked);
        var before = hand.Position;
        // A drag this short could be taken for a click, and a click on a picked spot unpicks it,
        // as the later Click shows. The hand must move and stay picked.
        Pull(Find("LeftHand"), 0, 6);
        Assert.Equal(["LeftHand"], Picked);
        Assert.True(hand.Position.Y > before.Y + 0.003f);
        Click("LeftHand");
        Assert.Empty(Picked);
        Assert.NotEmpty(Spots);
    });

    /// <summary>
    /// Both the IK and the FK handle of the head belong to one spot, so either name must mark it.
    /// </summary>
    [Theory]
    [InlineData("ikHead", "Head"), InlineData("fkHead", "Head"), InlineData("ikLeftLegThigh", "LeftLegThigh")]
    public void The_diagram_shows_the_handle_that_a_host_has_selected(string handle, string spot) => RunWithPanel(_ =>
    {
        Send(Method.Ikfkoperation,
            new IKFKOperation { OperType = IKFKOperation.Types.OperType.Select, Ikfkname = handle, OptBool = true });
        Settle();
        Assert.Equal([spot], Picked);
    });

    [Fact]
    public void The_panel_keeps_its_figure_when_the_dot_below_the_feet_is_unpicked() => RunWithPanel(actor =>
    {
        Click("Root");
        Assert.Equal(["Root"], Picked);
        // Unpicking the root must not deselect the figure, or the diagram would be empty and the
        // click on LeftHand would find no spot.
        Click("Root");
        Assert.Empty(Picked);
        Assert.NotEmpty(Spots);
        Assert.Equal(actor, ObjSelectCom.Get.ActiveNode);
        Click("LeftHand");
        Assert.Equal(["LeftHand"], Picked);
    });

    [Fact]
    public void A_set_too_many_is_refused_with_a_tip() => RunWithPanel(actor =>
    {
        var tips = new List<string>();
        using var listener = EventManager.AddEventListener(UIEvent.SHOW_TIPS, (tip, _) => tips.Add(tip));
        Click("LeftHand");
        for (var i = 0; i < 6; i++)
        {
            // Checked before each save, so the first five must pass without a tip. The sixth
            // brings the only one, which names the limit of 5.
            Assert.Empty(tips);
            Send(Method.Ikfkoperation, new IKFKOperation { OperType = IKFKOperation.Types.OperType.SaveSelection });
            Settle();
        }
        Assert.Contains("5", Assert.Single(tips));
    });

    [Fact]
    public void The_view_goes_to_the_face_of_the_next_figure() => RunWithPanel(actor =>
    {
        // The figures stand 5 units apart, so the nearer head tells which face the camera has gone
        // to.
        var other = AddActor(at: new(5, 0, 0));
        Select(actor);
        Click("躯干控制");
        Frames(60);
        Assert.True(DistanceTo(actor) < DistanceTo(other));
        Select(other);
        Settle();
        Frames(60);
        Assert.True(DistanceTo(other) < DistanceTo(actor));

        static float DistanceTo(ArchiveActor figure) =>
            Vector3.Distance(LayerCom.Get.mainCamera.Transform.Position, Bone(figure, BonePath.Head).Position);
    });

    [Theory]
    [InlineData("FK模式", "LeftArm", BonePath.LeftArm)]
    [InlineData("IK模式", "Head", BonePath.Head)]
    [InlineData("IK模式", "LeftLegThigh", BonePath.LeftUpLeg)]
    public void Dragging_a_bone_turns_it_although_the_move_tool_was_chosen(string view, string spot, BonePath bone) => RunWithPanel(actor =>
    {
        // The drag must turn the bone whatever tool is set, so the check compares rotations and
        // not positions.
        ModelSublineCom.Get.SetOptType(SublineOptMode.Move, isNotice: true);
        var before = Bone(actor, bone).Rotation;
        Click(view, spot);
        Pull(Find(spot), 0, -40);
        Assert.True(Maths.Angle(before, Bone(actor, bone).Rotation) > 3);
    });

    [Fact]
    public void A_picked_joint_can_still_be_dragged_after_undo_and_after_a_change_of_the_handles_shown() => RunWithPanel(actor =>
    {
        var hand = Bone(actor, BonePath.LeftHand);
        Click("LeftHand");
        AssertDragged();
        Undo();
        // Undo takes back the drag but not the pick, so the next drag needs no new click.
        Assert.Equal(["LeftHand"], Picked);
        AssertDragged();
        Send(Method.SetBoneShowMode, new SetBoneShowMode { Mode = SetBoneShowMode.Types.BoneShowMode.Fk });
        Settle();
        AssertDragged();
        Send(Method.SetBoneShowMode, new SetBoneShowMode { Mode = SetBoneShowMode.Types.BoneShowMode.Blend });

        void AssertDragged()
        {
            // The height is taken anew in each call, so each drag is judged by itself and not by
            // the sum of those before.
            var before = hand.Position.Y;
            Pull(Find("LeftHand"), 0, -30);
            Assert.True(hand.Position.Y < before - 0.01f);
        }
    });

    [Fact]
    public void A_drag_picks_the_button_on_which_it_begins() => RunWithPanel(actor =>
    {
        var hand = Bone(actor, BonePath.LeftHand);
        var before = hand.Position.Y;
        Pull(Find("LeftHand"), 0, -40);
        Assert.Equal(["LeftHand"], Picked);
        Assert.True(hand.Position.Y < before - 0.01f);
        Click("躯干控制");
        Pull(Find("5"), 0, -50);
        Assert.Equal(["5"], Picked);
        // The drag also has to pick the spot, and part of its way may be lost on that, hence a
        // range. With the spot picked beforehand, the same 50 pixels give 50 in
        // A_face_is_undone_redone_and_copied.
        Assert.InRange(actor.rig.mpr.GetWeights()["eyeBlinkLeft"], 40, 50);
    });

    [Fact]
    public void A_view_that_was_left_during_a_drag_still_picks_by_drags() => RunWithPanel(_ =>
    {
        Click("IK模式");
        var hand = Find("LeftHand").Middle();
        Ui.Move(hand);
        Ui.Press(hand);
        Ui.Move(hand + new Vector2(0, 20));
        // The view changes while the spot is still held, and the release comes only afterwards. If
        // the drag stayed open, the later drag could not pick LeftHand, and RightHand would remain
        // picked.
        ControlPanelMainView.eventKey.Post(true, "FK模式");
        Settle();
        Ui.Release(hand);
        Click("IK模式", "RightHand");
        Pull(Find("LeftHand"), 0, 20);
        Assert.Equal(["LeftHand"], Picked);
    });

    [Fact]
    public void The_view_stays_if_an_object_hides_only_the_middle_of_a_figure() => Run(() =>
    {
        var actor = AddActor();
        var ball = AddProp("pro/ball");
        Frames(40);
        var view = LayerCom.Get.mainCamera.Transform;
        var home = view.Position;
        var onTheWay = Vector3.Lerp(home, actor.rig.fk.Body.Box.Center, 0.3f);
        // Shifts the ball by the way from the centre of its bounds to the target, as its position
        // need not be that centre. The target lies 30 % of the way from the camera to the middle
        // of the body.
        ball.Transform.Position += onTheWay - TovixUtils.CalculateBounds(ball.Transform).Center;
        Frames();
        Closeup.Show(actor.rig.fk.Body);
        Frames(40);
        var shown = view.Position;
        // The closeup ends before the comparison, so that a failure does not leave it on.
        Closeup.End();
        Near(home, shown);
    });

    [Fact]
    public void Choosing_another_camera_ends_the_visit_to_a_face() => RunWithPanel(_ =>
    {
        Frames(40);   // the view has turned to the new figure
        var view = LayerCom.Get.mainCamera.Transform;
        var home = view.Position;
        Click("躯干控制");
        Frames(40);
        Assert.True(Vector3.Distance(home, view.Position) > 0.5f);
        // After a change to another camera and back, the first must stand where it was before the
        // closeup, at once and without frames to travel in.
        LookThrough(1);
        LookThrough(0);
        Near(home, view.Position);
    });

    [Fact]
    public void The_view_visits_the_edited_face_and_returns() => RunWithPanel(actor =>
    {
        var other = AddActor();
        other.Transform.Position = new(1, 0, 0);
        Select(other);
        Frames(40);   // the view has turned to the new figure
        var view = LayerCom.Get.mainCamera.Transform;
        var home = view.Position;
        Click("FK模式");
        Frames(40);
        // FK mode shows the whole body, so the camera has no reason to move, even though another
        // figure is selected.
        Near(home, view.Position);
        Click("躯干控制");
        Frames(40);
        AssertSeesFace(other);
        Assert.False(LayerCom.Get.mainCamera.Blurs);   // the lens is set for another distance
        AssertKeepsComposition();
        var closeup = view.Position;
        Click("表情控制");
        Frames(40);
        Near(home, view.Position);
        Assert.True(LayerCom.Get.mainCamera.Blurs);

        // View undo passes over the closeup.
        OperStackCom.Get.UndoCamera();
        Frames(40);
        Assert.True(Vector3.Distance(closeup, view.Position) > 0.1f);
        OperStackCom.Get.RedoCamera();
        Frames(40);
        Near(home, view.Position);

        // A view that the user has moved since stays.
        Click("躯干控制");
        Frames(40);
        view.Position += Vector3.UnitX;
        // Records the new position as a move by the user. Leaving the face must then keep it and
        // not go back to home.
        CameraCom.Get.UpdateArchiveCameraPos();
        var moved = view.Position;
        Click("表情控制");
        Frames(40);
        Near(moved, view.Position);

        // Pictures and files show the view as the user has composed it.
        void AssertKeepsComposition()
        {
            var closeup = view.Position;
            // Within this scope the camera is back at home with its blur. Disposing the scope
            // returns it to the closeup, which the last line of this function checks.
            using (Shotcut.PreShoting())
            {
                Near(home, view.Position);
                Assert.True(LayerCom.Get.mainCamera.Blurs);
            }
            // The archive is made while the camera is at the face, yet the stored position must be
            // home.
            var camera = ArchiveCom.Get.ArchiveAll(out _).Nodes.Single(node => node.Index == CameraCom.Get.Current!.index);
            Near(home, ProtocalTools.StructToVector3(camera.Root.Position));
            Near(closeup, view.Position);
        }

        void AssertSeesFace(ArchiveActor figure)
        {
            var face = figure.rig.fk.Face;
            var pixel = LayerCom.Get.mainCamera.ToPixel(face.Box.Center);
            Assert.True(new Rect(Vector2.Zero, LayerCom.Get.mainCamera.SizePx).Contains(pixel.AsVector2()), $"{pixel}");
            // The centre of the face could lie within the picture even if seen from behind, so the
            // angle to its front is limited as well, and the distance shows that the camera has
            // come near.
            Assert.InRange(Maths.Angle(face.Front!.Value, view.Position - face.Box.Center), 0, 70);
            Assert.InRange(Vector3.Distance(view.Position, face.Box.Center), 0.3f, 3);
        }
    });

    [Theory]
    [InlineData("切换至左手掌", BonePath.LeftHandIndex1)]
    [InlineData("切换至右脚掌", BonePath.RightFootIndex1)]
    public void The_view_comes_near_enough_to_grab_a_finger_or_a_toe(string view, BonePath digit) => RunWithPanel(actor =>
    {
        Click(view);
        Frames(40);
        var pixel = LayerCom.Get.mainCamera.ToPixel(Bone(actor, digit).Position).AsVector2();
        // A digit can be grabbed only if its handle may be operated and it also lies within the
        // picture, so both are checked.
        Assert.True(actor.rig.fk.GetBoneInfo(digit)!.connectIK!.canOpt);
        Assert.True(new Rect(Vector2.Zero, LayerCom.Get.mainCamera.SizePx).Contains(pixel), $"{pixel}");
    });

    [Fact]
    public void The_material_profiles_close_when_the_panel_brings_the_handles_back() => RunWithPanel(_ =>
    {
        Tap("材质", "自带");
        Assert.True(IsOn("自带"));
        Click("FK模式");
        // The row and the button must close together. If the button stayed on, the next tap would
        // switch it off instead of opening the profiles again.
        Assert.Equal((null, false), (BottomRow(2), IsOn("自带")));
        Tap("自带");
        Assert.Contains("彩色", Captions(BottomRow(2)));
    });

    [Fact]
    public void Opening_another_scene_empties_the_panel() => RunWithPanel(_ =>
    {
        Assert.NotEmpty(Spots);
        SaveAndReload();
        // No figure is selected after loading, so the label asks for one in place of the diagram.
        Assert.Empty(Spots);
        Assert.Contains(Panel.Object.AllBelow<Label>(), static label => label.Text == "请先选择角色");
    });

    [Fact]
    public void The_tree_of_bones_stays_unfolded_when_the_panel_is_opened_again() => RunWithPanel(_ =>
    {
        Click("FK模式", "FK骨骼列表");
        // Looked up once and used again after the panel was closed, so the list object itself has
        // to survive the closing.
        var rows = Find("fkbonesView");
        Ui.Tap(Row("Hips"));
        Ui.Tap(Row("Hips"));
        Settle();
        ControlPanelMainView.eventKey.Post(true, "关闭");
        Settle();
        Tap("控制面板");
        // The call is itself the check: Row fails unless exactly one row has this name.
        Row("Spine");

        Vector2 Row(string bone) =>
            Assert.Single(rows.Object.AllBelow<ControlPanelButton>(), row => row.Object.Name == bone).Node.Middle();
    });

    [Fact]
    public void A_locked_figure_cannot_be_posed_from_the_panel() => RunWithPanel(_ =>
    {
        // The button is named after its present state, so a tap on "解锁" locks the figure and one
        // on "锁定" unlocks it.
        Tap("解锁");
        Assert.Empty(Spots);
        Assert.Contains(Panel.Object.AllBelow<Label>(), static label => label.Text.Contains("已锁定"));
        Tap("锁定");
        Assert.NotEmpty(Spots);
    });

    [Fact]
    public void The_second_tap_on_the_background_empties_the_panel() => RunWithPanel(_ =>
    {
        Click(Spots[0].Object.Name);
        // This point has to miss the figure, its handles and the panel. The first tap there drops
        // only the picked handle, and the second drops the figure.
        var background = new Vector2(300, 450);
        Ui.Tap(background);
        Settle();
        Assert.NotEmpty(Spots);   // The handles are still shown.
        Frames(60);   // Otherwise this would be a double click.
        Ui.Tap(background);
        Settle();
        Assert.Empty(Spots);
    });

    [Fact]
    public void A_face_is_undone_redone_and_copied() => RunWithPanel(actor =>
    {
        var tips = new List<string>();
        // The listener lives only during these clicks, so tips from later steps are not collected.
        using (EventManager.AddEventListener(UIEvent.SHOW_TIPS, (tip, _) => tips.Add(tip))) Click("躯干控制", "5");
        Assert.Equal(["按住“闭眼”，向下拖动"], tips);
        Pull(Find("5"), 0, -50);
        // The drag must change the weight of the face without moving the figure, whose position
        // would otherwise leave zero.
        Assert.Equal(Vector3.Zero, actor.Transform.Position);
        Assert.Equal(50, actor.rig.mpr.GetWeights()["eyeBlinkLeft"], 0.1f);
        Undo();
        // Undo leaves no stored weight at all, rather than one of 0.
        Assert.Empty(actor.rig.mpr.GetWeights());
        OperStackCom.Get.Redo();
        Send(Method.SelectObject, new SelectObject { Object = actor.index });
        Send(Method.CopyObject, new CopyObject { OperType = CopyObject.Types.OperType.CopySelf });
        Settle();
        Assert.Equal([50, 50], All<ArchiveActor>().Select(static figure => MathF.Round(figure.rig.mpr.GetWeights()["eyeBlinkLeft"])));
    });

    [Theory]
    [InlineData("切换至左手掌", "小指", BonePath.LeftHandPincky4)]
    [InlineData("切换至右脚掌", "握合度", BonePath.RightFootIndex4)]
    [InlineData("切换至左脚掌", "脚尖", BonePath.LeftFoot)]
    public void A_slider_drag_is_one_undo_step(string view, string slider, BonePath moved) => RunWithPanel(actor =>
    {
        Click(view, "驱动模式");
        var before = Bone(actor, moved).Position;
        // The value at rest need not be 0, so it is read first and compared after the undo.
        var rest = ValueOf(slider);
        Pull((RectNode)Find(slider).Child("slider")!, 80, 0);
        Assert.True(Vector3.Distance(before, Bone(actor, moved).Position) > 0.01f);
        // The drag runs through many values, yet this single undo must bring back both the bone
        // and the slider.
        Undo();
        Assert.True(Vector3.Distance(before, Bone(actor, moved).Position) < 0.001f);
        Assert.Equal(rest, ValueOf(slider));
    });

    [Theory]
    [InlineData("切换至左手掌", "握合度", BonePath.LeftHandIndex4)]
    [InlineData("切换至左手掌", "开合度", BonePath.LeftHandThumb4)]
    [InlineData("切换至左脚掌", "握合度", BonePath.LeftFootIndex4)]
    [InlineData("切换至左脚掌", "开合度", BonePath.LeftFootPincky4)]
    [InlineData("切换至左脚掌", "脚尖", BonePath.LeftFoot)]
    [InlineData("切换至左脚掌", "脚背", BonePath.LeftFoot)]
    [InlineData("切换至左脚掌", "脚后跟", BonePath.LeftFootIndex4)]
    [InlineData("切换至左脚掌", "旋转", BonePath.LeftFootPincky4)]
    public void A_slider_still_unbends_after_mirroring_and_loading(string view, string slider, BonePath moved) => RunWithPanel(actor =>
    {
        // The cases name bones on the left; the same bone on the right is the one that mirroring
        // will bend.
        var other = moved.Mirrored();
        var straight = Bone(actor, other).Position;
        Click(view, "驱动模式");
        var rest = ValueOf(slider);
        Enter(slider, 80);
        // Mirroring the whole body exchanges the sides: the right limb takes the bend of 80 and
        // the left one the pose at rest, and the sliders have to follow.
        Click("切换至躯干", "镜像动作全身");
        Assert.True(Vector3.Distance(straight, Bone(actor, other).Position) > 0.004f);

        SaveAndReload();
        var loaded = Assert.Single(All<ArchiveActor>());
        Send(Method.SelectObject, new SelectObject { Object = loaded.index });
        EventManager.Post(UIEvent.SHOW_CONTROL_PANEL, true);
        Settle();
        // Turns the name of the left view into that of the right. The slider there must still know
        // its 80 after loading, since it can only unbend the limb by the right amount if its value
        // agrees with the pose.
        Click(view.Replace('左', '右'));
        Assert.Equal(80, ValueOf(slider));
        Enter(slider, rest);
        Assert.InRange(Vector3.Distance(straight, Bone(loaded, other).Position), 0, 0.002f);
        Click(view);
        Assert.Equal(rest, ValueOf(slider));
    });

    [Fact]
    public void Gripped_toes_straighten_again_in_a_second_drag() => RunWithPanel(actor =>
    {
        Click("切换至左脚掌", "驱动模式");
        var straight = Bone(actor, BonePath.LeftFootIndex2).LocalRotation;
        var slider = (RectNode)Find("握合度").Child("slider")!;
        Pull(slider, 200, 0);
        Assert.True(Maths.Angle(straight, Bone(actor, BonePath.LeftFootIndex2).LocalRotation) > 20);
        // The same 200 pixels back must undo the bend almost wholly, to under 0.5 after more than
        // 20.
        Pull(slider, -200, 0);
        Assert.True(Maths.Angle(straight, Bone(actor, BonePath.LeftFootIndex2).LocalRotation) < 0.5f);
    });

    [Fact]
    public void A_pose_mixed_into_the_arms_leaves_the_figure_standing() => RunWithPanel(actor =>
    {
        BonePath[] kept = [BonePath.LeftFoot, BonePath.RightFoot, BonePath.Head];
        var before = kept.Select(bone => Bone(actor, bone).Position).ToArray();
        var hand = Bone(actor, BonePath.RightHand).Position;
        // Parts clicked in this mode keep their pose, so feet, spine and head stay while the arms
        // take over the new one. The hand must move by more than 0.2, or the unmoved feet would
        // prove nothing.
        Click("pose混合模式", "LeftFoot", "RightFoot", "Spine", "Head");
        Send(Method.PlayPose, new PlayPose
        {
            Id = "basic",
            Path = "pose/ch/movable/basic",
            Pose = "dancing",
            Type = PlayPose.Types.PoseType.Body,
            Actors = { actor.index },
        });
        Settle();
        Assert.True(Vector3.Distance(hand, Bone(actor, BonePath.RightHand).Position) > 0.2f);
        foreach (var (bone, position) in kept.Zip(before))
            Assert.InRange(Vector3.Distance(position, Bone(actor, bone).Position), 0, 0.001f);
    });

    [Fact]
    public void Deleting_the_figure_closes_its_row_and_its_diagram() => RunWithPanel(_ =>
    {
        // Saves the left hand as a selection, changes the picks with "Body" and then calls the
        // saved selection back.
        Click("LeftHand", "控制选取", "保存选取", "Body", "快捷\n选取1");
        Settle();
        Assert.Equal(["LeftHand"], Picked);
        Click("多选");
        Tap("删除");
        Settle();
        Assert.Empty(Spots);
        // The row opened for the saved selections must have gone with the figure, which leaves one
        // group of buttons.
        Assert.Single(Panel.Object.AllBelow<ButtonGroup>());
    });

    [Fact]
    public void A_hidden_display_set_is_still_hidden_after_a_visit_to_the_face() => RunWithPanel(actor =>
    {
        // This set hides the left IK hand. The face view hides all handles for a time, and leaving
        // it must lift that without showing the one hidden by the set.
        actor.quickDisplays[0] = new() { ID = 0, IkfkName = { "ikLeftHand" } };
        Send(Method.Ikfkoperation, new IKFKOperation { OperType = IKFKOperation.Types.OperType.QuickDisplay });
        Click("躯干控制");
        Assert.True(actor.rig.AreHandlesHidden);
        ControlPanelMainView.eventKey.Post(true, "IK模式");
        Settle();
        Assert.False(actor.rig.AreHandlesHidden);
        Assert.Equal([IKtype.LeftHand], actor.rig.ikDict.Where(static handle => !handle.Value.active).Select(static handle => handle.Key));
    });
}
