/*
 * Plays pointer input against a figure on screen and checks which handle, bone, circle or gizmo
 * axis it reaches. AddSelectedActor puts a figure in front of a fixed camera, ToPixel turns scene
 * positions into pointer positions, and the tests then either query the nearest bone directly or
 * send taps and drags. Input takes effect in a later frame, so frames must pass before hover or
 * movement is read. Gizmo mode, shown bone type and selection live in shared components, and the
 * local Run resets them after each test.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using VuVOD;
using Xunit;

namespace Tovix.Tests;

/// <summary>Tests picking and dragging a figure with the pointer.</summary>
public sealed class PickingTests : ViewTest
{
    /// <summary>
    /// Adds a figure through the message interface and returns it selected, with the camera at
    /// height 1.2 and 3 units in front. The camera is placed only after its own movement has ended,
    /// because that movement would carry it away again.
    /// </summary>
    static ArchiveActor AddSelectedActor(float yaw = 0, string id = "mira")
    {
        Send(Method.AddActor, new AddActor { Id = id, Path = "ch/movable/" + id });
        Frames(2);
        // Wait for the camera to finish moving to the new figure.
        for (var eye = Vector3.Zero; eye != ViewTransform.Position; Frames(10)) eye = ViewTransform.Position;
        // The new figure is the last one in the list.
        var actor = SceneObject.All<ArchiveActor>()[^1];
        actor.Transform.Euler = new(0, yaw, 0);
        Look(new(0, 1.2f, 3), new(0, 1, 0));
        InputCom.Get.SelectTargetObject(actor.Get<GoEntity>()!, startOpt: true, isSendSelectEvt: false);
        return actor;
    }

    /// <summary>
    /// The angles must be updated after the transform is set, because the view is changed here
    /// directly and not through the camera controls.
    /// </summary>
    static void Look(Vector3 from, Vector3 at)
    {
        ViewTransform.Position = from;
        ViewTransform.LookAt(at);
        InputCom.Get.UpdateCameraAngleData();
    }

    static Vector2 ToPixel(Vector3 position)
    {
        var pixel = LayerCom.Get.mainCamera.ToPixel(position);
        return new(pixel.X, pixel.Y);
    }

    static Transform Bone(ArchiveActor actor, BonePath path) => actor.rig.GetBindingNode(path)!;

    static new void Run(Action test) => ViewTest.Run(() =>
    {
        try { test(); }
        finally
        {
            // Some tests leave the gizmo in rotate mode or show only one type of bone, which would
            // change what the next test can pick.
            InputCom.Get.UnSelectTargetObject();
            ModelSublineCom.Get.SetOptType(SublineOptMode.Move, isNotice: false);
            OptModelIkCom.Get.SetCurShowBoneType(ShowBoneType.BLEND);
        }
    });

    [Fact]
    public void Handles_and_bones_are_not_picked_while_their_type_cannot_be_selected() => Run(() =>
    {
        // Only whole figures may be selected from here on. The finally block restores the usual
        // types, since the setting is not tied to this figure.
        Send(Method.SetSelectionType, new SetSelectionType { SelTypes = { SetSelectionType.Types.SelectionType.Actor } });
        try
        {
            var actor = AddSelectedActor();
            Frames(20);
            Assert.Null(OptModelIkCom.Get.GetNearestBone(ToPixel(Bone(actor, BonePath.LeftHand).Position)));
            Assert.Null(OptModelIkCom.Get.GetNearestBone(ToPixel(Bone(actor, BonePath.Spine1).Position)));
        }
        finally { Send(Method.SetSelectionType, new SetSelectionType { SelTypes = { ObjSelectCom.UsualTypes } }); }
        Frames();
    });

    [Fact]
    public void Bones_can_be_picked_while_the_view_hides_the_handles() => Run(() =>
    {
        var actor = AddSelectedActor();
        Frames(20);
        var thigh = Bone(actor, BonePath.LeftUpLeg);
        // The middle of the thigh lies between the two joints, so the tap is meant for the bone
        // and not for a handle at either end.
        var pixel = ToPixel((thigh.Position + Bone(actor, BonePath.LeftLeg).Position) / 2);
        // Clears only the bit of the handle layer, so the camera keeps drawing the other layers.
        LayerCom.Get.mainCamera.Mask &= ~(1u << SceneLayers.Ik);
        Tap(pixel);
        Assert.True(ObjSelectCom.Get.IsSelect(thigh));
    });

    [Fact]
    public void A_hand_follows_the_pointer_and_the_drag_is_one_undo_step() => Run(() =>
    {
        var actor = AddSelectedActor();
        Frames(20);
        var hand = Bone(actor, BonePath.LeftHand);
        var other = Bone(actor, BonePath.RightHand);
        var start = hand.Position;
        var otherStart = other.Position;
        var offset = new Vector2(-14, -12);
        // Grabs the hand one pixel off its centre. The press alone must not make the hand jump to
        // the pointer, and the drag must keep this offset.
        var from = ToPixel(start) + new Vector2(1, 1);
        Press(from);
        Assert.Equal(start, hand.Position);
        for (var i = 1; i <= 5; i++)
        {
            // Step i covers i fifths of the way: at i = 2 the pointer is (-5.6, -4.8) pixels from
            // where it pressed, and the hand must be as far from its own start, within 0.2 pixels.
            Move(from + offset * i / 5);
            Frames();   // input takes effect in the next frame
            Assert.True(Vector2.Distance(ToPixel(hand.Position), ToPixel(start) + offset * i / 5) < 0.2f,
                $"step {i}: {ToPixel(hand.Position) - ToPixel(start)}");
        }
        Lift(from + offset);
        Frames(2);
        var end = hand.Position;
        Assert.Equal(otherStart, other.Position);
        // One undo must take back all five movements, because they belong to one press.
        Undo();
        Near(start, hand.Position);
        Redo();
        Near(end, hand.Position);
    });

    [Fact]
    public void Hips_dragged_down_in_a_tilted_view_go_back_and_not_toward_the_camera() => Run(() =>
    {
        var actor = AddSelectedActor();
        // The camera now looks down at about 27 degrees, from the side of positive Z. Moving in
        // the plane of the screen would therefore bring lowered hips nearer to the camera.
        Look(new(0, 2.5f, 3), new(0, 1, 0));
        Frames(20);
        var start = actor.rig.Hips.Position;
        var to = ToPixel(start - new Vector3(0, 0.4f, 0));
        Press(ToPixel(start));
        Move(to);
        Frames(2);
        Lift(to);
        Assert.Equal(start.Y - 0.4f, actor.rig.Hips.Position.Y, 0.01f);
        // Z must fall by 0.15 to 0.25 while the hips sink by 0.4, which means that they move back,
        // as in a squat.
        Assert.InRange(actor.rig.Hips.Position.Z - start.Z, -0.25f, -0.15f);
    });

    [Fact]
    public void Handles_at_the_neck_stand_apart_and_the_face_picks_the_head_without_being_covered() => Run(() =>
    {
        var actor = AddSelectedActor();
        Frames(20);
        // The handles sit one joint further out than their names suggest: the inner shoulder joint
        // picks the spine, and the upper arm joint picks the shoulder.
        Assert.Equal(IKtype.spine, OptModelIkCom.Get.GetNearestBone(ToPixel(Bone(actor, BonePath.LeftShoulder).Position))?.ikType);
        Assert.Equal(IKtype.LeftShoulder, OptModelIkCom.Get.GetNearestBone(ToPixel(Bone(actor, BonePath.LeftArm).Position))?.ikType);
        var head = Bone(actor, BonePath.Head);
        var eye = actor.rig.Figure.Bone(HumanBone.LeftEye)!.Position;
        // Setting X to 0 moves the point from the left eye to the middle of the face.
        Assert.Equal(head, actor.rig.fk.GetNearestBone(ToPixel(eye with { X = 0 })));
        // The lower bound of the head's shape must stay at least 0.02 above the eyes, so that the
        // face remains visible although it can be picked.
        Assert.True(head.ToWorld(head.Get<MeshRenderer>()!.Mesh!.Bounds.Min).Y > eye.Y + 0.02f);
    });

    // Seen from the side, one arm hides the other.
    [Theory]
    [InlineData(BonePath.LeftHand, BonePath.RightHand), InlineData(BonePath.RightHand, BonePath.LeftHand)]
    public void The_hand_in_front_is_picked(BonePath front, BonePath back) => Run(() =>
    {
        var actor = AddSelectedActor(yaw: 30);
        Frames(20);
        var near = Bone(actor, front).Position;
        var far = Bone(actor, back).Position;
        // Puts the camera on the line through both hands, 2 units beyond the near one. Both then
        // fall on the same pixel, and only their depth can decide.
        Look(near + Maths.Normal(near - far) * 2, far);
        // The two enums are different types, so they are compared by name.
        Assert.Equal(front.ToString(), OptModelIkCom.Get.GetNearestBone(ToPixel(far))?.ikType.ToString());
    });

    [Fact]
    public void Handles_are_pickable_in_the_first_frame_but_not_behind_the_camera() => Run(() =>
    {
        var actor = AddSelectedActor();
        var hand = Bone(actor, BonePath.LeftHand).Position;
        // No frame has passed since the figure was selected, so picking must not depend on
        // something a frame update prepares.
        Assert.Equal(IKtype.LeftHand, OptModelIkCom.Get.GetNearestBone(ToPixel(hand))?.ikType);
        // Turns the camera's back on the figure. A perspective projection also yields pixels for
        // points behind the camera, so the whole picture is searched in steps of 10 pixels for a
        // handle that shows up by mistake.
        ViewTransform.Euler += new Vector3(0, 180, 0);
        for (var x = 5; x < 320; x += 10)
            for (var y = 5; y < 200; y += 10)
                Assert.Null(OptModelIkCom.Get.GetNearestBone(new(x, y)));
    });

    // At every pointer position, at most one thing is highlighted, and a press selects that thing.
    [Fact]
    public void A_press_selects_what_is_highlighted() => Run(() =>
    {
        var actor = AddSelectedActor();
        Frames(20);
        var found = new HashSet<string>();
        for (var x = 60; x < 260; x += 11)
            for (var y = 10; y < 190; y += 11)
            {
                // Hover is worked out in a frame, so one must pass between the movement and the
                // reading.
                Move(new(x, y));
                Frames();
                var (point, circle) = OptModelIkCom.Get.Hovered;
                var onGizmo = ModelSublineCom.Get.nearAxis != Axis.None;
                // The gizmo and the handles must not both claim the pointer, or the highlight
                // would not tell what a press selects.
                Assert.False(onGizmo && (point != null || circle != null), $"{x}, {y}: gizmo and handle");
                if (UiEvents.PointerOver)
                {
                    Assert.True(!onGizmo && point == null && circle == null, $"{x}, {y}: interface and handle");
                    continue;
                }
                Press(new(x, y));
                // Target and layer are read while the press still holds, before the cancel below
                // ends it.
                var target = ModelSublineCom.Get.targetObj;
                var layer = InputCom.Get.curCtrlLayer;
                Input.Send(new() { Kind = InputKind.Cancel });   // cancel, because two taps would count as a double tap
                Frames(2);
                // A handle point selects its control and a circle selects itself. With neither,
                // the press must go to the gizmo if an axis is near, and otherwise to the camera.
                if (point != null) Assert.Equal(point.control, target);
                else if (circle != null) Assert.Equal(circle, target);
                else Assert.Equal(onGizmo ? CtrlLayer.Subline : CtrlLayer.Camera, layer);
                found.Add(point?.tran.Object.Name ?? circle?.Object.Name ?? "");
                // Removes the gizmo that the press brought up, so that it does not cover handles
                // at the next position.
                ModelSublineCom.Get.SetTarget(null, null, updatePos: true);
            }
        // Guards against a grid that hits almost nothing, where the checks above would pass
        // without proving much. The empty name for "nothing highlighted" counts as one entry.
        Assert.True(found.Count > 12, string.Join(", ", found));
    });

    [Fact]
    public void A_press_selects_what_is_highlighted_through_a_disabled_gizmo() => Run(() =>
    {
        var actor = AddSelectedActor();
        Frames(20);
        var neck = actor.rig.GetIK(IKtype.spine)!.GetControl();
        var found = new HashSet<Transform>();
        for (var x = 124; x < 196; x += 8)
            for (var y = 100; y < 190; y += 8)
            {
                // The press in the previous round changed the target, so the figure, the gizmo and
                // its mode are set up again for each position.
                InputCom.Get.SelectTargetObject(actor.Get<GoEntity>()!, startOpt: true, isSendSelectEvt: false);
                // The list holds the modes that are locked for the target. Choosing Rotate, the
                // locked one, leaves a gizmo that has a target but cannot be used.
                ModelSublineCom.Get.SetTarget(neck, [SublineOptMode.Rotate], updatePos: true);
                ModelSublineCom.Get.SetOptType(SublineOptMode.Rotate, isNotice: false);
                Assert.False(ModelSublineCom.Get.interactable);
                Move(new(x, y));
                Frames();
                if (OptModelIkCom.Get.Hovered.Point is not { } point) continue;
                Press(new(x, y));
                Assert.Equal(point.control, ModelSublineCom.Get.targetObj);
                found.Add(point.control);
                Input.Send(new() { Kind = InputKind.Cancel });
                Frames(2);
            }
        // Positions without a highlighted point are skipped above, so at least three different
        // controls must have been hit for the test to count.
        Assert.True(found.Count > 2, string.Join(", ", found));
    });

    [Fact]
    public void The_gizmo_switches_to_a_mode_that_suits_the_control() => Run(() =>
    {
        var actor = AddSelectedActor();
        Frames(20);
        var head = Bone(actor, BonePath.Head);
        // Aims 0.1 above the joint, at the shape of the head. The gizmo starts in move mode and
        // must change to rotate for this control.
        Tap(ToPixel(head.Position + new Vector3(0, 0.1f, 0)));
        Assert.Equal((head, SublineOptMode.Rotate, true),
            (ModelSublineCom.Get.targetObj, ModelSublineCom.Get.transformType, ModelSublineCom.Get.interactable));
        Frames(10);
        Tap(ToPixel(Bone(actor, BonePath.LeftHand).Position));
        Assert.Equal((SublineOptMode.Move, true), (ModelSublineCom.Get.transformType, ModelSublineCom.Get.interactable));
        Frames(10);
        Tap(ToPixel(head.Position + new Vector3(0, 0.1f, 0)));
        InputCom.Get.UnSelectTargetObject();
        Frames();
        // The head brought rotate mode along, and the mode must go back to move once the head is
        // deselected.
        Assert.Equal(SublineOptMode.Move, ModelSublineCom.Get.transformType);
    });

    [Fact]
    public void A_click_reaches_the_handle_that_an_arrow_covers_while_a_drag_moves_the_arrow() => Run(() =>
    {
        var rig = AddSelectedActor().rig;
        Frames(20);
        // The arrow of the X axis points from one foot to the other.
        IKtype[] types = [IKtype.LeftFoot, IKtype.RightFoot];
        // Sorted by X, so the arrow that starts at the first foot points toward the second.
        var feet = types.Select(type => rig.GetIK(type)!.GetControl()).OrderBy(static foot => foot.Position.X).ToArray();
        Tap(ToPixel(feet[0].Position));
        Frames(20);
        // Starts on the second foot, where the arrow of the first one lies. Moving by 3 pixels is
        // enough to make it a drag, so the first foot must stay the target.
        Drag(ToPixel(feet[1].Position), ToPixel(feet[1].Position) + new Vector2(3, 0));
        Frames(20);
        Assert.True(ModelSublineCom.Get.IsTargetObj(feet[0]));
        // The same place without any movement must select the foot beneath the arrow.
        Tap(ToPixel(feet[1].Position));
        Frames(20);
        Assert.True(ModelSublineCom.Get.IsTargetObj(feet[1]));
    });

    [Theory]
    [InlineData(ShowBoneType.FK, OptType.FK), InlineData(ShowBoneType.IK, OptType.IK)]
    public void Only_visible_controls_are_picked(ShowBoneType shown, OptType expected) => Run(() =>
    {
        var actor = AddSelectedActor();
        Frames(20);
        // The cast relies on both enums using the same numbers for their modes.
        Send(Method.SetBoneShowMode, new SetBoneShowMode { Mode = (SetBoneShowMode.Types.BoneShowMode)shown });
        Frames();
        // Tests each of the four bones at its joint and halfway to its first child, which makes
        // eight points. Those that pick nothing drop out in OfType, so the list must be checked
        // for being empty before Assert.All means anything.
        var picked = new[] { BonePath.LeftForeArm, BonePath.LeftArm, BonePath.LeftLeg, BonePath.Spine1 }
            .Select(path => Bone(actor, path))
            .SelectMany(static bone => new[] { 0, 0.5f }.Select(t => Vector3.Lerp(bone.Position, bone.Children[0].Position, t)))
            .Select(static position => OptModelIkCom.Get.GetNearestBone(ToPixel(position))).OfType<BonePoint>().ToList();
        Assert.NotEmpty(picked);
        Assert.All(picked, point => Assert.Equal(expected, point.optType));
        if (shown == ShowBoneType.FK)
        {
            // The bone mode stays the same here and only the camera stops drawing the layer, which
            // alone must be enough to prevent picking.
            LayerCom.Get.mainCamera.Mask &= ~(1u << SceneLayers.Fk);
            Assert.Null(OptModelIkCom.Get.GetNearestBone(ToPixel(picked[0].Position)));
        }
        actor.rig.ShowOrHideAllIK(false);
        if (shown == ShowBoneType.IK) Assert.Null(OptModelIkCom.Get.GetNearestBone(ToPixel(Bone(actor, BonePath.LeftHand).Position)));
    });

    [Fact]
    public void In_multi_select_a_second_tap_on_the_circle_deselects_the_figure() => Run(() =>
    {
        var actor = AddSelectedActor();
        Send(Method.SetSelectionMode, new SetSelectionMode { Mode = SetSelectionMode.Types.SelectionMode.Multi });
        Frames(2);
        try
        {
            OptModelIkCom.Get.SetTarget(actor.Transform);
            ObjSelectCom.Get.OnOptSelect(actor.Transform, ObjType.Actor, null, updatePos: true, is3DSelected: false);
            ModelSublineCom.Get.SetTarget(null, null, updatePos: true);   // the gizmo would cover the circle
            Frames(20);
            // Counted beforehand, so that errors logged earlier do not fail the test.
            var errors = Log.Recent.Count(static l => l.Kind == LogKind.Error);
            // The circle grows with the camera distance up to a limit: at a distance of 3 its
            // radius is 0.18, and from 5 onwards it stays at 0.3.
            var radius = Math.Min(0.06f * Vector3.Distance(ViewTransform.Position, actor.Transform.Position), 0.3f);
            // Taps the right edge of the circle as the camera sees it, not its centre. The figure
            // is already selected, so this counts as the second tap.
            Tap(ToPixel(actor.Transform.Position + ViewTransform.Right * radius));
            Assert.Empty(ObjSelectCom.Get.Selected);
            Assert.Equal(errors, Log.Recent.Count(static l => l.Kind == LogKind.Error));
        }
        finally { Send(Method.SetSelectionMode, new SetSelectionMode()); }
    });
}
