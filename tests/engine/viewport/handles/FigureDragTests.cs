/*
 * Plays mouse gestures on a figure's hands, feet and bones and checks the pose that results, in
 * pixels as well as in the scene. A test usually calls AddSelectedFigure for a known figure and
 * camera, attaches the gizmo to a handle or bone with AttachGizmo, and then sends a press, moves
 * and a release through SendPointer, which runs a frame after each event. Pixel positions come
 * from ToPixel and hold only for the camera and pose of that moment, so they are read again after
 * either has changed. Run resets the gizmo and the touch, which would otherwise carry over into
 * the next test.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Xunit;
using static Tovix3.EditSublineInfo.Types;

namespace Tovix.Tests;

/// <summary>Mouse drags of the gizmo on a figure's IK handles and bones.</summary>
public sealed class FigureDragTests : FigureTest
{
    static Camera ViewCamera => LayerCom.Get.mainCamera;

    /// <summary>
    /// Gives the tests a fixed starting point: one selected figure in a walking pose, seen by a
    /// camera at a known place. The running camera movement has to be stopped first, or it would go
    /// on and overwrite the position set here.
    /// </summary>
    static ArchiveActor AddSelectedFigure(string id = "mira")
    {
        var mira = AddActor(id);
        Play("walking", actors: mira);
        Select(mira);
        InputCom.Get.StopCameraOptCoroutine();   // the view is still on its way to the new figure
        ViewCamera.Transform.Position = new(-1.434f, 2.062f, 3.58f);
        ViewCamera.Transform.LookAt(new(0, 1, 0));
        // The transform was set directly, so the input code has to take over the new angles before
        // it handles the next gesture.
        InputCom.Get.UpdateCameraAngleData();
        return mira;
    }

    /// <summary>
    /// The modes in locked are handed to the selection along with the part. The mode is set after
    /// the selection, on the gizmo that is then attached to the part.
    /// </summary>
    static void AttachGizmo(Transform part, ObjType kind, SublineOptMode mode, params List<SublineOptMode> locked)
    {
        ObjSelectCom.Get.OnOptSelect(part, kind, locked, updatePos: true, is3DSelected: true);
        ModelSublineCom.Get.SetOptType(mode, isNotice: false);
        Frames(60);   // wait for the figure's selection animation
    }

    // Cancels the touch and resets the gizmo, so that the next test starts clean.
    static new void Run(Action test) => FigureTest.Run(() =>
    {
        // The clean-up happens inside the action of the base class's Run, and also when an
        // assertion fails in the middle of a drag, with the pointer still down and snapping
        // switched on.
        try { test(); }
        finally
        {
            Input.Send(new() { Kind = InputKind.Cancel });
            ModelSublineCom.Get.SetOptType(SublineOptMode.Move, isNotice: false);
            ModelSublineCom.Get.magnetismType = MagnetismType.None;
            Frames(3);
        }
    });

    /// <summary>
    /// The pattern always matches and only gives the result a name, so the default is never
    /// returned. The depth is dropped.
    /// </summary>
    static Vector2 ToPixel(Vector3 point) => ViewCamera.ToPixel(point) is var p ? new(p.X, p.Y) : default;

    /// <summary>
    /// Each event gets a frame of its own, so the engine sees the gesture step by step.
    /// </summary>
    static void SendPointer(InputKind kind, Vector2 at)
    {
        Input.Send(new() { Kind = kind, Position = at });
        Frames();
    }

    [Fact]
    public void What_is_cropped_away_beside_the_picture_cannot_be_picked() => Run(() =>
    {
        var hand = AddSelectedFigure().rig.GetIK(IKtype.LeftHand)!.GetControl();
        AttachGizmo(hand, ObjType.IK, SublineOptMode.Move);
        // The hand must be pickable in all three ways while it is in the picture, otherwise the
        // failure to pick it later would mean nothing.
        Assert.Equal((true, true, true), Picks());
        while (ToPixel(hand.Position).X < ViewCamera.SizePx.X + 3) ViewCamera.Transform.Turn(Vector3.UnitY, -1);
        // The loop has turned the camera by one degree at a time until the hand lies at least 3
        // pixels beyond the right edge.
        Assert.Equal((false, false, false), Picks());

        (bool Gizmo, bool Handle, bool Figure) Picks()
        {
            // The pixel is computed at each call, since the camera turns between the two.
            var pixel = ToPixel(hand.Position);
            return (ModelSublineCom.Get.IsSelect(new(pixel, 0)), OptModelIkCom.Get.IsSelect(new(pixel, 0)),
                PointerPick.Nearest(ViewCamera, pixel, isMouse: true, ObjSelectCom.Get.ClickLayers(ViewCamera), out _));
        }
    });

    [Fact]
    public void A_playing_figure_pauses_when_it_is_dragged_but_not_for_a_click() => Run(() =>
    {
        var mira = AddSelectedFigure();
        var foot = mira.rig.GetIK(IKtype.RightFoot)!.GetControl();
        // The gizmo sits on the left hand while the presses go to the right foot, so they meet a
        // handle that is not selected yet.
        AttachGizmo(mira.rig.GetIK(IKtype.LeftHand)!.GetControl(), ObjType.IK, SublineOptMode.Move, SublineOptMode.Scale);
        mira.isPlaying = true;
        // Records the start of playback as a step of its own, which the first Undo below takes
        // back.
        ReportEdit();
        Frames(3);
        Press(Vector2.Zero);
        Assert.True(mira.isPlaying);
        // This Undo stops the playback, which shows that the click before it has not added a step.
        Undo();
        Assert.False(mira.isPlaying);
        Redo();
        Press(new(0, 30));
        Assert.False(mira.isPlaying);
        // The pause belongs to the step of the drag, so undoing the drag also lets the figure play
        // on.
        Undo();
        Assert.True(mira.isPlaying);

        void Press(Vector2 movement)
        {
            // The foot moves while the figure plays, so its pixel is looked up anew for each
            // press.
            var at = ToPixel(foot.Position);
            SendPointer(InputKind.Down, at);
            // A press without movement sends no Move event at all and so counts as a click.
            if (movement != default) SendPointer(InputKind.Move, at + movement);
            SendPointer(InputKind.Up, at + movement);
            Frames(5);
        }
    });

    [Fact]
    public void A_dragged_hand_stays_under_the_pointer_while_it_is_in_reach() => Run(() =>
    {
        var mira = AddSelectedFigure();
        var hand = Bone(mira, BonePath.LeftHand);
        AttachGizmo(mira.rig.GetIK(IKtype.LeftHand)!.GetControl(), ObjType.IK, SublineOptMode.Move, SublineOptMode.Scale);
        var from = ToPixel(hand.Position);
        var feet = Bone(mira, BonePath.LeftFoot).Position;
        var before = JointRotations(mira);

        SendPointer(InputKind.Down, from);
        // A movement of a third of a pixel must not make the hand jump, for instance onto the
        // centre of its handle.
        SendPointer(InputKind.Move, from + new Vector2(0.3f, 0));
        Near(from, ToPixel(hand.Position), 1);
        // A place close to the upper arm, which the hand can reach by bending the elbow.
        var near = ToPixel(Bone(mira, BonePath.LeftArm).Position) + new Vector2(4, -12);
        for (var i = 1; i <= 5; i++)
        {
            SendPointer(InputKind.Move, Vector2.Lerp(from, near, i / 5f));
            Near(Vector2.Lerp(from, near, i / 5f), ToPixel(hand.Position));
        }
        // Out of reach the arm is fully extended, and the gizmo stays on the hand instead of following the pointer.
        SendPointer(InputKind.Move, near + new Vector2(0, 90));
        // The arm gets 20 frames to settle at full length. The position stored then must hold for
        // 20 more, although the pointer is still pulling.
        Frames(20);
        var stretched = hand.Position;
        Assert.True(Vector2.Distance(ToPixel(hand.Position), near + new Vector2(0, 90)) > 10);
        Frames(20);
        Assert.True(Vector3.Distance(stretched, hand.Position) < 1e-3f, "the hand creeps");
        Near(ToPixel(hand.Position), ToPixel(ModelSublineCom.Get.pivotPoint));
        // Back in reach, the hand has to meet the pointer at once, without an offset left over
        // from the stretch.
        SendPointer(InputKind.Move, near);
        Near(near, ToPixel(hand.Position));
        SendPointer(InputKind.Up, near);
        Frames(3);
        Near(near, ToPixel(hand.Position));
        // Only the arm may give way. The left foot serves as a sample for the rest of the body.
        Assert.True(Vector3.Distance(feet, Bone(mira, BonePath.LeftFoot).Position) < 1e-3f);

        // A single Undo takes back all moves of the drag, including the stretch.
        OperStackCom.Get.Undo();
        Frames(2);
        AssertSamePose(before, mira);
    });

    [Theory]
    [InlineData("mira", BonePath.LeftHand, BonePath.Spine2, 0), InlineData("mira", BonePath.LeftHand, BonePath.RightArm, 0)]
    [InlineData("tomo", BonePath.LeftHand, BonePath.Head, 0), InlineData("piko", BonePath.LeftHand, BonePath.Spine2, 40)]
    [InlineData("tomo", BonePath.LeftFoot, BonePath.RightLeg, 0)]
    public void A_limb_that_is_dragged_over_the_body_stays_before_it(string id, BonePath end, BonePath to, float fromSide) => Run(() =>
    {
        var actor = AddSelectedFigure(id);
        var middle = Bone(actor, BonePath.Spine1).Position;
        // The camera stands 3 in front of the chest and 0.3 above it, turned around the body by
        // fromSide. For 40 degrees the offset is about (1.93, 0.3, 2.3).
        ViewCamera.Transform.Position = middle + Vector3.Transform(new(0, 0.3f, 3), Maths.AngleAxis(fromSide, Vector3.UnitY));
        ViewCamera.Transform.LookAt(middle);
        InputCom.Get.UpdateCameraAngleData();
        // The joints that must not vanish in the body: elbow, wrist and middle finger for a hand,
        // knee and ankle for a foot.
        var (handle, joints) = end == BonePath.LeftHand
            ? (IKtype.LeftHand, new[] { BonePath.LeftForeArm, BonePath.LeftHand, BonePath.LeftHandMiddle1, BonePath.LeftHandMiddle3 })
            : (IKtype.LeftFoot, [BonePath.LeftLeg, BonePath.LeftFoot]);
        AttachGizmo(actor.rig.GetIK(handle)!.GetControl(), ObjType.IK, SublineOptMode.Move, SublineOptMode.Scale);
        var before = JointRotations(actor);
        var from = ToPixel(Bone(actor, end).Position);
        var target = ToPixel(Bone(actor, to).Position);
        SendPointer(InputKind.Down, from);
        // The pointer crosses the body in ten steps, so the limb has to find its way past the body
        // and is not simply placed at the end.
        for (var i = 1; i <= 10; i++) SendPointer(InputKind.Move, Vector2.Lerp(from, target, i / 10f));
        SendPointer(InputKind.Up, target);
        Frames(20);
        // The limb may come closer to the camera to clear the body, but on the screen it has to
        // stay within 2 pixels of the pointer.
        Near(target, ToPixel(Bone(actor, end).Position), 2);
        foreach (var joint in joints) AssertVisible(Bone(actor, joint));
        Undo();
        AssertSamePose(before, actor);
    });

    /// <param name="cover">How thick what may lie over the joint is, such as its own flesh.</param>
    static void AssertVisible(Transform joint, float cover = 0.09f)
    {
        // The ray goes from the camera through the joint's pixel and stops at the first surface.
        Assert.True(Physics.Ray(ViewCamera.RayAt(ToPixel(joint.Position)), out var skin));
        // The difference is how deep the joint lies behind that surface. With the joint at 3.00
        // and the surface at 2.95 it is 0.05 and passes; a body part 0.2 in front of the joint
        // fails.
        Assert.InRange(Vector3.Distance(ViewCamera.Transform.Position, joint.Position) - skin.Distance, -0.01f, cover);
    }

    [Fact]
    public void A_hand_that_the_body_stops_comes_around_it_without_a_leap() => Run(() =>
    {
        var actor = AddSelectedFigure();
        var hand = Bone(actor, BonePath.LeftHand);
        var middle = Bone(actor, BonePath.Spine1).Position;
        ViewCamera.Transform.Position = middle + new Vector3(3, 0.3f, 0);   // the left hand is on the far side
        ViewCamera.Transform.LookAt(middle);
        InputCom.Get.UpdateCameraAngleData();
        AttachGizmo(actor.rig.GetIK(IKtype.LeftHand)!.GetControl(), ObjType.IK, SublineOptMode.Move, SublineOptMode.Scale);
        var from = ToPixel(hand.Position);
        // A point behind the back, so the hand has to leave the far side of the body and come
        // around it.
        var behind = ToPixel(middle - new Vector3(0, 0, 0.35f));
        SendPointer(InputKind.Down, from);
        // The pointer arrives at step 40 and then rests for 20 more, which gives a hand that was
        // held up time to catch up.
        for (var i = 1; i <= 60; i++)
        {
            var before = hand.Position;
            SendPointer(InputKind.Move, Vector2.Lerp(from, behind, Math.Min(i / 40f, 1)));
            // Measured from one step to the next, so a leap fails even if the hand ends up in the
            // right place.
            Assert.InRange(Vector3.Distance(before, hand.Position), 0, 0.1f);
        }
        Near(behind, ToPixel(hand.Position), 2);
    });

    [Fact]
    public void An_arm_that_is_too_short_for_the_place_does_not_sink_into_the_body() => Run(() =>
    {
        var actor = AddSelectedFigure();
        // Replaces the walking pose by one that lies down, and the camera is then placed above the
        // middle of the trunk.
        Play("sleeping", actors: actor);
        var middle = Vector3.Lerp(Bone(actor, BonePath.Hips).Position, Bone(actor, BonePath.Neck).Position, 0.5f);
        ViewCamera.Transform.Position = middle + new Vector3(0, 1.5f, 3);
        ViewCamera.Transform.LookAt(middle);
        InputCom.Get.UpdateCameraAngleData();
        AttachGizmo(actor.rig.GetIK(IKtype.LeftHand)!.GetControl(), ObjType.IK, SublineOptMode.Move, SublineOptMode.Scale);
        var from = ToPixel(Bone(actor, BonePath.LeftHand).Position);
        var belly = ToPixel(Bone(actor, BonePath.Spine1).Position);
        var thigh = ToPixel(Bone(actor, BonePath.RightUpLeg).Position);
        SendPointer(InputKind.Down, from);
        for (var i = 1; i <= 20; i++) SendPointer(InputKind.Move, Vector2.Lerp(from, belly, i / 20f));
        // Goes on from the belly to the thigh in the same drag. There is no release, so the pose
        // is checked while the pointer is down, and Run cancels the touch afterwards.
        for (var i = 1; i <= 20; i++) SendPointer(InputKind.Move, Vector2.Lerp(belly, thigh, i / 20f));
        var elbow = Bone(actor, BonePath.LeftForeArm).Position;
        // The surface is built after the drag, from the skin as it is posed now.
        var trunk = TrunkOf(actor);
        // The elbow may be outside the trunk, or inside it by less than 0.03.
        Assert.True(!trunk.Contains(elbow) || trunk.DistanceTo(elbow, 0.1f) < 0.03f);   // A loose shirt gives way.
    });

    /// <summary>
    /// Builds one surface from the posed skin that hangs on the hips and spine. Arms and legs are
    /// left out, as the elbow would otherwise be found inside its own arm.
    /// </summary>
    static SolidSurface TrunkOf(ArchiveActor actor)
    {
        BonePath[] paths = [BonePath.Hips, BonePath.Spine, BonePath.Spine1, BonePath.Spine2];
        var trunk = paths.Select(path => Bone(actor, path)).ToArray();
        var positions = new List<Vector3>();
        var indices = new List<int>();
        foreach (var skin in actor.Object.AllBelow<SkinnedRenderer>())
        {
            // Skips renderers that are switched off or have no posed mesh or no weights, since
            // nothing could be assigned to a bone there.
            if (skin is not { IsOn: true, Posed: { } posed, Mesh.Skin: { } weights }) continue;
            // Bones holds four entries per vertex, so triangle[0] * 4 is the first entry of the
            // triangle's first corner. That one entry decides for the whole triangle, also at the
            // border to a limb.
            foreach (var part in posed.Parts.Where(static part => part.Topology == Topology.Triangles))
                foreach (var triangle in part.Indices.Chunk(3))
                    if (trunk.Contains(skin.Bones[weights.Bones[triangle[0] * 4]]))
                        indices.AddRange(triangle.Select(corner => positions.Count + corner));
            // The positions have to be added after the indices, because positions.Count is the
            // offset of this skin until then. If the skins before it have 1,000 positions, its
            // corner 5 becomes 1,005.
            positions.AddRange(posed.Positions);
        }
        return new([.. positions], [.. indices]);
    }

    [Theory]
    [InlineData(MagnetismType.Surface), InlineData(MagnetismType.Vertex)]
    public void A_hand_snaps_onto_its_own_hip_but_not_onto_its_own_arm(MagnetismType snapping) => Run(() =>
    {
        var mira = AddSelectedFigure();
        var hand = Bone(mira, BonePath.RightHand);
        AttachGizmo(mira.rig.GetIK(IKtype.RightHand)!.GetControl(), ObjType.IK, SublineOptMode.Move, SublineOptMode.Scale);
        var from = ToPixel(hand.Position);
        var to = ToPixel(Bone(mira, BonePath.RightUpLeg).Position + new Vector3(0, 0.1f, 0));
        // The point on the hip is measured before the drag, while the hand does not cover it yet.
        Assert.True(Physics.Ray(ViewCamera.RayAt(to), out var hip));
        ModelSublineCom.Get.magnetismType = snapping;

        SendPointer(InputKind.Down, from);
        for (var i = 1; i <= 5; i++) SendPointer(InputKind.Move, Vector2.Lerp(from, to, i / 5f));
        // The hand now covers the hip. If it snapped to its own skin, each step would bring it closer to the camera.
        for (var i = 0; i < 10; i++) SendPointer(InputKind.Move, to + new Vector2(0.1f * (i % 2), 0));
        SendPointer(InputKind.Up, to);
        // The ten moves before the release differ by a tenth of a pixel at most, so a hand that
        // creeps towards the camera has time to exceed the 0.05.
        Assert.True(Vector3.Distance(hip.Point, hand.Position) < 0.05f, $"the hip is at {hip.Point}, the hand at {hand.Position}");
    });

    [Fact]
    public void A_bone_rotates_by_its_ring_and_keeps_the_rotation() => Run(() =>
    {
        var mira = AddSelectedFigure();
        var arm = Bone(mira, BonePath.RightArm);
        AttachGizmo(arm, ObjType.FK, SublineOptMode.Rotate, SublineOptMode.Move);
        var before = arm.Rotation;
        var position = arm.Position;
        // Drag the outer ring, which faces the camera.
        var radius = 0.12f * SublinePicture.PixelsPerUnit(ViewCamera);
        var middle = ToPixel(arm.Position);
        // Grips the ring at its rightmost point, at angle 0, from where the moves follow the
        // circle.
        SendPointer(InputKind.Down, middle + new Vector2(radius, 0));
        // Six steps of 0.1 radians make 0.6, or about 34.4 degrees, which explains the range of 30
        // to 39 below.
        for (var i = 1; i <= 6; i++) SendPointer(InputKind.Move, middle + radius * new Vector2(MathF.Cos(i * 0.1f), MathF.Sin(i * 0.1f)));
        SendPointer(InputKind.Up, middle + radius * new Vector2(MathF.Cos(0.6f), MathF.Sin(0.6f)));
        Assert.InRange(Maths.Angle(before, arm.Rotation), 30, 39);
        Assert.True(Vector3.Distance(position, arm.Position) < 1e-3f);
        var turned = arm.Rotation;
        // The rotation has to outlast further frames, in which the animation's own pose must not
        // replace it.
        Frames(20);
        Assert.True(Maths.Angle(turned, arm.Rotation) < 0.01f);
    });

    /// <summary>
    /// Each message is sent in the middle of both drags. Either drag must still form exactly one
    /// step, so two Undos lead back through the pose between them, and two Redos restore the last
    /// one.
    /// </summary>
    [Theory]
    [InlineData(Method.GetProjectInfo), InlineData(Method.SaveTovixScene), InlineData(Method.CreateLight)]
    public void What_a_host_sends_during_a_drag_neither_divides_its_step_nor_changes_the_one_before(Method method) => Run(() =>
    {
        var mira = AddSelectedFigure();
        var hand = Bone(mira, BonePath.LeftHand);
        AttachGizmo(mira.rig.GetIK(IKtype.LeftHand)!.GetControl(), ObjType.IK, SublineOptMode.Move, SublineOptMode.Scale);
        var before = JointRotations(mira);
        Drag(new(0, -10));
        var between = JointRotations(mira);
        Drag(new(-10, 0));
        var after = JointRotations(mira);
        Undo();
        AssertSamePose(between, mira);
        Undo();
        AssertSamePose(before, mira);
        Redo();
        Redo();
        AssertSamePose(after, mira);

        void Drag(Vector2 way)
        {
            var from = ToPixel(hand.Position);
            SendPointer(InputKind.Down, from);
            for (var i = 1; i <= 6; i++)
            {
                SendPointer(InputKind.Move, from + way * i / 6);
                // Sent after the moves 4, 5 and 6, when the drag is well under way, and with more
                // moves or the release still to come. Saving needs a path, while the other
                // messages go without content.
                if (i > 3) Send(method, method == Method.SaveTovixScene ? new SaveTovixScene { Path = File("autosave") } : null);
            }
            SendPointer(InputKind.Up, from + way);
            Frames(3);
        }
    });

    [Fact]
    public void Hands_that_are_dragged_together_stay_before_the_body_and_undo_takes_both_back() => Run(() =>
    {
        var mira = AddSelectedFigure();
        // In this mode the second handle joins the first instead of replacing it, so the order
        // below leaves both selected with the gizmo on the left hand.
        Send(Method.SetSelectionMode, new SetSelectionMode { Mode = SetSelectionMode.Types.SelectionMode.Multi });
        Select(mira);
        try
        {
            AttachGizmo(mira.rig.GetIK(IKtype.RightHand)!.GetControl(), ObjType.IK, SublineOptMode.Move, SublineOptMode.Scale);
            AttachGizmo(mira.rig.GetIK(IKtype.LeftHand)!.GetControl(), ObjType.IK, SublineOptMode.Move, SublineOptMode.Scale);
            var before = JointRotations(mira);
            var right = Bone(mira, BonePath.RightHand).Position;
            var from = ToPixel(Bone(mira, BonePath.LeftHand).Position);
            SendPointer(InputKind.Down, from);
            for (var i = 1; i <= 4; i++) SendPointer(InputKind.Move, from - new Vector2(0, 3 * i));
            SendPointer(InputKind.Up, from - new Vector2(0, 12));
            Frames(3);
            // The pointer drags only the left hand. The right one has to move with it, or the Undo
            // would not show that both are taken back.
            Assert.True(Vector3.Distance(right, Bone(mira, BonePath.RightHand).Position) > 0.05f, "the other hand does not go along");
            OperStackCom.Get.Undo();
            Frames(2);
            AssertSamePose(before, mira);

            // Read again, as the Undo has put the hand back.
            from = ToPixel(Bone(mira, BonePath.LeftHand).Position);
            var chest = ToPixel(Bone(mira, BonePath.Spine2).Position);
            SendPointer(InputKind.Down, from);
            for (var i = 1; i <= 10; i++) SendPointer(InputKind.Move, Vector2.Lerp(from, chest, i / 10f));
            SendPointer(InputKind.Up, chest);
            Frames(40);
            Near(chest, ToPixel(Bone(mira, BonePath.LeftHand).Position), 2);
            foreach (var joint in (BonePath[])[BonePath.LeftForeArm, BonePath.LeftHand, BonePath.RightForeArm])
                AssertVisible(Bone(mira, joint));
            AssertVisible(Bone(mira, BonePath.RightHand), cover: 0.14f);   // The left hand lies on it.
        }
        finally { Send(Method.SetSelectionMode, new SetSelectionMode()); }
    });

    [Fact]
    public void Pressing_a_handle_while_the_view_coasts_does_not_move_it() => Run(() =>
    {
        var mira = AddSelectedFigure();
        Frames(60);
        // Starts in a corner of the picture, away from the figure, so that the drag turns the view
        // and not a handle.
        var start = new Vector2(20, 20);
        var hand = Bone(mira, BonePath.LeftHand);
        SendPointer(InputKind.Down, start);
        for (var i = 1; i <= 4; i++) SendPointer(InputKind.Move, start + new Vector2(8 * i, 0));
        SendPointer(InputKind.Up, start + new Vector2(32, 0));
        var before = hand.Position;
        var cameraPosition = ViewCamera.Transform.Position;
        Frames();
        // Ensures that the view is still moving after the release, since the test is pointless
        // with a view at rest.
        Assert.NotEqual(cameraPosition, ViewCamera.Transform.Position);
        var at = ToPixel(hand.Position);
        SendPointer(InputKind.Down, at);
        // The pointer stays still while the view may move beneath it. A handle that followed the
        // pointer's place in the scene would drift away.
        Frames(10);
        SendPointer(InputKind.Up, at);
        // Shows that the press has really reached the handle, so the unmoved hand is not due to a
        // miss.
        Assert.Equal(mira.rig.GetIK(IKtype.LeftHand)!.GetControl(), ModelSublineCom.Get.targetObj);
        Assert.True(Vector3.Distance(before, hand.Position) < 1e-4f);
    });

    [Fact]
    public void Rotating_a_bone_together_with_its_ancestor_causes_no_feedback_loop() => Run(() =>
    {
        var mira = AddSelectedFigure();
        Send(Method.SetSelectionMode, new SetSelectionMode { Mode = SetSelectionMode.Types.SelectionMode.Multi });
        // Sets the space for rotation by a message without a value for Space, and the finally
        // block changes it to Local.
        Send(Method.SetSublineTransformSpace, new SetSublineTransformSpace { Mode = SublineOptMode.Rotate });
        Select(mira);
        try
        {
            var arm = Bone(mira, BonePath.RightArm);
            // The spine is selected first and the arm, which hangs on it, second. Turning the
            // spine also turns the arm, and a loop would arise if that counted as a new rotation
            // to pass on.
            AttachGizmo(Bone(mira, BonePath.Spine), ObjType.FK, SublineOptMode.Rotate, SublineOptMode.Move);
            AttachGizmo(arm, ObjType.FK, SublineOptMode.Rotate, SublineOptMode.Move);
            // Calls the gizmo's callbacks directly instead of dragging a ring, so the arm turns by
            // exactly 10 degrees, and only once.
            ModelSublineCom.Get.onStartOpt!(arm);
            arm.Rotation = Maths.AngleAxis(10, Vector3.UnitY) * arm.Rotation;
            Frames();
            // Stored after one frame, in which the spine may take over the turn. From then on it
            // has to rest, whereas a loop would turn it further in each of the ten frames.
            var spine = Bone(mira, BonePath.Spine).Rotation;
            Frames(10);
            ModelSublineCom.Get.onEndOpt!(arm);
            Assert.True(Maths.Angle(spine, Bone(mira, BonePath.Spine).Rotation) < 0.1f, "they drive each other on");
        }
        finally
        {
            Send(Method.SetSelectionMode, new SetSelectionMode());
            Send(Method.SetSublineTransformSpace, new SetSublineTransformSpace
            {
                Mode = SublineOptMode.Rotate,
                Space = SetSublineTransformSpace.Types.TransformSpace.Local,
            });
        }
    });
}
