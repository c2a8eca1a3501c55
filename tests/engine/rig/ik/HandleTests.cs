/*
 * Checks how a posed figure answers when its handles are moved, held, released, blended or
 * destroyed. Most tests create a rig, take a Snapshot, drag a handle or a bone and then compare
 * joint distances with it: one bound shows that the right part moved, a much tighter one that the
 * rest did not. Where handles must stay held, a test calls OnTouchBegin and OnTouchEnd itself.
 * Multiple selection is imitated by SelectTogether, whose Selection component passes the lists to
 * the rig every frame for as long as activeSelection refers to them.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class HandleTests : RigTest
{
    [Theory]
    [InlineData("tomo"), InlineData("mira"), InlineData("piko")]
    public void Every_figure_has_all_handles_on_their_bones(string id) => Run(() =>
    {
        var rig = CreateRig(id);
        // Both sides are sorted, so this demands exactly one handle for each type except None, in
        // whatever order the rig made them.
        Assert.Equal(Enum.GetValues<IKtype>().Where(t => t != IKtype.None).Order(), rig.ikDict.Keys.Order());
        // Handles without a target bone are passed over, since they have no joint to sit on.
        foreach (var handle in rig.ikDict.Values)
            if (handle.targetBone is { } bone) AssertLess((handle.Transform.Position - bone.Position).Length(), 1e-5f, handle.Object.Name);
        Assert.Equal(83, Enum.GetValues<BonePath>().Count(LimitJointAngle.Contains));
        Assert.Equal(103, rig.fkNodes.Count);   // all joints that have a name
        // The components may exist, but none may be enabled.
        Assert.DoesNotContain(rig.Object.AllBelow<RotationLimit>(hidden: true), limit => limit.Enabled);
        Assert.DoesNotContain(Log.Recent, l => l.Text.Contains("ik/"));
    });

    [Fact]
    public void A_hand_goes_where_its_handle_is_put_and_stays_there() => Run(() =>
    {
        // Stands the figure off the origin and turns it, so that a mix-up of local and world space
        // shows up as a wrong hand position.
        var rig = CreateRig(at: new(2, 0, 1), yaw: 130);
        var before = Snapshot(rig);
        var hand = Bone(rig, BonePath.LeftHand);
        var goal = hand.Position + new Vector3(0, 0.3f, 0) + rig.Transform.Forward * 0.2f;
        Drag(rig, IKtype.LeftHand, goal - hand.Position, new(0, 0, 40));
        AssertLess((hand.Position - goal).Length(), Millimetre, "hand to goal");
        // The other arm, both legs and the head must not move at all, so the bound is a hundredth
        // of a millimetre and not the millimetre allowed for the hand.
        AssertLess(MaxDistance(rig, before, BonePath.RightArm, BonePath.LeftUpLeg, BonePath.RightUpLeg, BonePath.Head),
            1e-5f, "other bones");
        // The drag has already ended here. The pose must hold by itself, without springing back
        // over the next frames.
        var settled = Snapshot(rig);
        Frames(5);
        AssertLess(MaxDistance(rig, settled), 1e-5f, "after release");
    });

    [Fact]
    public void Lowering_and_raising_the_body_keeps_the_feet_planted() => Run(() =>
    {
        var rig = CreateRig();
        var before = Snapshot(rig);
        Drag(rig, IKtype.Body, new(0, -0.25f, 0));
        AssertLess(MaxDistance(rig, before, BonePath.LeftFoot, BonePath.RightFoot), Millimetre, "feet");
        // The knee must come forward by more than 15 cm. With planted feet, a knee that bends
        // backward would satisfy the check above just as well.
        AssertGreater(Bone(rig, BonePath.LeftLeg).Position.Z, before[BonePath.LeftLeg].Position.Z + 0.15f, "knee forward");
        Drag(rig, IKtype.Body, new(0, 0.25f, 0));
        AssertLess(MaxDistance(rig, before), 3 * Millimetre, "up again");
    });

    // The spine is detached during the drag. Afterwards the hierarchy must be restored and the feet unpinned.
    [Fact]
    public void The_pelvis_turns_alone() => Run(() =>
    {
        var rig = CreateRig();
        // Lowers the body a little first, which bends the knees. With straight legs, the feet
        // could not stay in place while the pelvis turns.
        Drag(rig, IKtype.Body, new(0, -0.05f, 0));
        var before = Snapshot(rig);
        var spine = Bone(rig, BonePath.Spine);
        // The index among the siblings is kept too, because attaching the spine again could
        // restore its parent and still change its order.
        var index = Bone(rig, BonePath.Spine).Index;
        var position = spine.LocalPosition;
        Drag(rig, IKtype.Patpat, default, new(10, 15, 0));
        // The turns of 10 and 15 degrees add up to about 18, so the hips must have taken on most
        // of them.
        AssertGreater(Maths.Angle(Bone(rig, BonePath.Hips).LocalRotation, before[BonePath.Hips].Rotation), 12, "hips");
        AssertLess(MaxDistance(rig, before, BonePath.Spine, BonePath.LeftFoot, BonePath.RightFoot), Millimetre, "chest and feet");
        Assert.Equal((Bone(rig, BonePath.Hips), index, position), (spine.Parent, spine.Index, spine.LocalPosition));
        // A weight left on any of these ends would keep pinning the body after the drag.
        Assert.All(new[] { End.LeftFoot, End.RightFoot, End.Pelvis, End.Body },
            end => Assert.Equal(0, rig.fik[end].PositionWeight + rig.fik[end].RotationWeight));
        // Moves the hip bone itself and not a handle. The foot must travel the full 0.1, which it
        // would not do if it were still pinned.
        Drag(Bone(rig, BonePath.Hips), new(0.1f, 0, 0));
        Assert.Equal(0.1f, Bone(rig, BonePath.LeftFoot).Position.X - before[BonePath.LeftFoot].Position.X, 1e-3f);
    });

    [Fact]
    public void The_spine_comes_to_rest_while_the_pelvis_is_held_too() => Run(() =>
    {
        var rig = CreateRig();
        // Both handles stay held to the end of the test, so two solvers act on the spine at once.
        rig.GetIK(IKtype.Patpat)!.OnTouchBegin();
        rig.GetIK(IKtype.spine)!.OnTouchBegin();
        var neck = Bone(rig, BonePath.Neck).Position;
        Move(Handle(rig, IKtype.spine), new(0.1f, -0.05f, 0.15f));
        // Taken after the movement, so the comparison below measures only the creeping and not the
        // way to the goal.
        var before = Snapshot(rig);
        AssertGreater(Vector3.Distance(neck, before[BonePath.Neck].Position), 0.05f, "neck");
        Frames(10);
        AssertLess(MaxDistance(rig, before), 1e-5f, "creeps");
    });

    [Theory]
    [InlineData(IKtype.LeftArmBend, BonePath.LeftForeArm, BonePath.LeftHand)]
    [InlineData(IKtype.RightLegBend, BonePath.RightLeg, BonePath.RightFoot)]
    public void Elbow_and_knee_swing_while_the_end_stays(IKtype type, BonePath joint, BonePath end) => Run(() =>
    {
        var rig = CreateRig();
        // Bends the limb before the actual test, since a straight one leaves its middle joint no
        // room to swing. The arm is bent by lifting the hand forward, the leg by lowering the
        // body.
        Drag(rig, type is IKtype.LeftArmBend ? IKtype.LeftHand : IKtype.Body,
            type is IKtype.LeftArmBend ? new(0, 0.25f, 0.25f) : new(0, -0.2f, 0));
        var before = Snapshot(rig);
        // Pulls the left elbow toward negative X and the right knee toward positive X.
        Drag(rig, type, new(type is IKtype.LeftArmBend ? -0.15f : 0.15f, 0.05f, 0));
        AssertLess(MaxDistance(rig, before, end), Millimetre, "end");
        AssertGreater(MaxDistance(rig, before, joint), 0.03f, "joint");
    });

    [Fact]
    public void Chains_and_single_bones_follow_their_handles() => Run(() =>
    {
        var rig = CreateRig();
        var before = Snapshot(rig);
        Drag(rig, IKtype.spine, new(0.1f, -0.02f, 0.15f));
        AssertGreater((Bone(rig, BonePath.Neck).Position - before[BonePath.Neck].Position).Length(), 0.08f, "neck");
        AssertLess(MaxDistance(rig, before, BonePath.LeftUpLeg, BonePath.RightUpLeg), 1e-5f, "legs");

        var tip = Bone(rig, BonePath.LeftHandIndex4);
        var hand = Snapshot(rig);
        // The offset is given along the axes of the hand and turned into world space, so the
        // finger bends the same way however the hand is held.
        Drag(rig, IKtype.LeftHandFinger1, Vector3.Transform(new(0.03f, -0.04f, 0), Bone(rig, BonePath.LeftHand).Rotation));
        AssertGreater((tip.Position - hand[BonePath.LeftHandIndex4].Position).Length(), 0.02f, "finger tip");
        AssertLess(MaxDistance(rig, hand, BonePath.LeftHandMiddle1, BonePath.LeftHandThumb1), 1e-5f, "other fingers");

        Drag(rig, IKtype.RightShoulder, default, new(0, 0, 15));
        Drag(rig, IKtype.LeftToe, default, new(-25, 0, 0));
        // A snapshot holds local rotations, hence the comparison with LocalRotation.
        Assert.Equal(15, Maths.Angle(before[BonePath.RightShoulder].Rotation, Bone(rig, BonePath.RightShoulder).LocalRotation), 0.1f);
        Assert.Equal(25, Maths.Angle(before[BonePath.LeftToeBase].Rotation, Bone(rig, BonePath.LeftToeBase).LocalRotation), 0.1f);
    });

    /// <summary>
    /// Each of these 14 handles is held once while each of the other 13 joins and leaves, which
    /// makes 182 pairs in each of the two modes.
    /// </summary>
    static readonly IKtype[] DrivingHandles =
    [
        IKtype.Body, IKtype.Patpat, IKtype.spine, IKtype.LeftHand, IKtype.RightHand, IKtype.LeftFoot,
        IKtype.RightFoot, IKtype.LeftArmBend, IKtype.RightArmBend,
        IKtype.LeftLegBend, IKtype.RightLegBend, IKtype.LeftShoulder, IKtype.LeftToe, IKtype.LeftHandFinger2,
    ];

    // One handle is dragged out of reach and held while a second one is grabbed and released.
    [Theory]
    [InlineData(false), InlineData(true)]
    public void Holding_or_releasing_a_second_handle_causes_no_jump_or_drift(bool isFullBody) => Run(() =>
    {
        var rig = CreateRig("tomo");
        rig.SwitchFullBody(isFullBody);
        // Restored before each first handle, so that every one starts from the same pose and not
        // from what the previous drag left.
        var standing = rig.ArchivePose(SaveTovixPose.Types.OperTarget.Pose);
        foreach (var first in DrivingHandles)
        {
            rig.RestorePose(standing);
            Frames();
            var atRest = Snapshot(rig);
            var handle = rig.GetIK(first)!;
            handle.OnTouchBegin();
            Move(handle.Transform, new(-0.35f, 0.1f, 0.45f), new(10, 10, 0));
            Frames(5);   // fingers take several frames to converge
            // The handle must really have pulled the figure, or the checks for jumps below would
            // pass on a figure at rest.
            AssertGreater(MaxDistance(rig, atRest), 10 * Millimetre, $"{first} pulls");
            foreach (var second in DrivingHandles)
            {
                if (second == first) continue;
                // Taken again for each second handle, so a failure names the pair that caused it.
                // A slow drift over many frames is caught further below.
                var before = Snapshot(rig);
                rig.GetIK(second)!.OnTouchBegin();
                Frames(2);
                AssertLess(MaxDistance(rig, before), 2 * Millimetre, $"{second} joins {first}");
                rig.GetIK(second)!.OnTouchEnd();
                Frames(2);
                AssertLess(MaxDistance(rig, before), 2 * Millimetre, $"{second} leaves {first}");
            }
            // One snapshot serves two checks: no creeping in 100 frames while the handle is held,
            // and no jump when it is let go.
            var settled = Snapshot(rig);
            Frames(100);
            AssertLess(MaxDistance(rig, settled), Millimetre, $"{first} creeps");
            handle.OnTouchEnd();
            Frames(2);
            AssertLess(MaxDistance(rig, settled), Millimetre, $"{first} released");
        }
    });

    // Regression test: the limb used to stay pinned forever.
    [Fact]
    public void A_limb_is_free_again_when_the_multiple_selection_shrinks() => Run(() =>
    {
        var rig = CreateRig();
        var left = Handle(rig, IKtype.LeftHand);
        var right = Handle(rig, IKtype.RightHand);
        SelectTogether([left, right]);
        var before = Snapshot(rig);
        Move(left, new(0, 0.2f, 0.2f));
        Move(right, new(0, 0.2f, 0.2f));
        // The right hand is not the first in the list, so this shows that each selected handle
        // pulls and not just the leading one.
        Assert.Equal(0.2f, Bone(rig, BonePath.RightHand).Position.Y - before[BonePath.RightHand].Position.Y, 1e-3f);
        // Ends the calls to UpdateIKFK without any closing call. The rig must notice by itself,
        // within the next three frames, that they have stopped.
        activeSelection = null;
        Frames(3);
        Assert.All(new[] { IKtype.LeftHand, IKtype.RightHand }, t => Assert.False(rig.GetIK(t)!.isTouching));
        var hand = Bone(rig, BonePath.LeftHand).Position;
        Drag(rig, IKtype.Body, new(0.1f, 0, 0));
        Assert.Equal(hand.X + 0.1f, Bone(rig, BonePath.LeftHand).Position.X, 1e-3f);   // the hand moves with the body
    });

    [Fact]
    public void A_selected_bone_wins_over_the_handles_that_would_pull_it_back() => Run(() =>
    {
        var rig = CreateRig();
        // The left arm is part of the chain that the hand's handle pulls. Since the arm is
        // selected as a bone, the pull of the hand must drop to 0.
        SelectTogether([Handle(rig, IKtype.LeftHand), Handle(rig, IKtype.Body)], [Bone(rig, BonePath.LeftArm)]);
        Assert.Equal(0, rig.fik[End.LeftHand].PositionWeight);
        var arm = Bone(rig, BonePath.LeftArm);
        // Multiplied from the left, so the 30 degrees turn about the axes of the parent and not
        // those of the arm.
        arm.LocalRotation = Maths.FromEuler(new(0, 0, 30)) * arm.LocalRotation;
        var wanted = arm.LocalRotation;
        Frames(5);
        AssertLess(Maths.Angle(wanted, arm.LocalRotation), 0.01f, "pulled back");
        activeSelection = null;
        Frames(3);
        // The body handle kept its place in the selection, so it must also be released when the
        // selection ends.
        Assert.Equal(0, rig.fik[End.Body].PositionWeight);
    });

    /// <summary>
    /// The list that currently counts as selected, or null for none. It is static, so a Selection
    /// left from earlier stays idle once this refers to another list.
    /// </summary>
    static List<Transform>? activeSelection;

    // Calls UpdateIKFK every frame, as a real multi-selection does.
    static void SelectTogether(List<Transform> iks, List<Transform>? fks = null)
    {
        // Must be set before frames run, because the component does nothing until its own list is
        // the active one. The three frames at the end let it report several times before the test
        // goes on.
        activeSelection = iks;
        iks[0].Add<Selection>(s =>
        {
            s.Iks = iks;
            s.Fks = fks ?? [];
        });
        Frames(3);
    }

    sealed class Selection : Component, IUpdate
    {
        public List<Transform> Iks = [];
        public List<Transform> Fks = [];
        void IUpdate.Update(in Platform.Frame frame)
        {
            // Compares references and not contents, so a new list with the same handles would
            // count as another selection.
            if (activeSelection == Iks) Iks[0].Get<IKCtrl>()!.ikCore.UpdateIKFK(Iks, Fks);
        }
    }

    [Fact]
    public void A_bone_turned_by_hand_stays_and_the_handle_follows() => Run(() =>
    {
        var rig = CreateRig();
        var arm = Bone(rig, BonePath.LeftForeArm);
        // Turns the bone itself, so no handle is touched and the hand's handle has to be carried
        // along.
        Drag(arm, default, new(0, 0, -50));
        var settled = Snapshot(rig);
        Frames(3);
        AssertLess(MaxDistance(rig, settled), 1e-5f, "sprang back");
        AssertLess((Handle(rig, IKtype.LeftHand).Position - Bone(rig, BonePath.LeftHand).Position).Length(), 1e-5f, "handle");
        // Starting a touch makes the handle pull. Any gap left between handle and hand would show
        // here as a jump.
        ModelSublineCom.Get.onStartOpt!(Handle(rig, IKtype.LeftHand));
        Frames();
        AssertLess(MaxDistance(rig, settled), 1e-4f, "jump at the next touch");
        ModelSublineCom.Get.onEndOpt!(Handle(rig, IKtype.LeftHand));
    });

    [Fact]
    public void A_channel_box_edit_holds_the_handle_until_it_is_deselected() => Run(() =>
    {
        var rig = CreateRig(at: new(3, 0, 0), yaw: 90);
        var handle = rig.GetIK(IKtype.LeftHand)!;
        var hand = Bone(rig, BonePath.LeftHand);
        // The limits are in local space, so they hold wherever the figure stands.
        for (var axis = 0; axis < 3; axis++)
            Assert.InRange(handle.Transform.LocalPosition[axis], handle.axisLimit[axis].X, handle.axisLimit[axis].Y);
        // Writes the position directly, as a typed value would, without a touch. The rig learns of
        // it only through OnTransform, which therefore has to come afterwards.
        handle.Transform.LocalPosition += new Vector3(0, 0.1f, 0.1f);
        var goal = handle.Transform.Position;
        rig.OnTransform(handle.Transform, ChannelAxis.MoveY);
        Frames(2);
        AssertLess((hand.Position - goal).Length(), Millimetre, "hand to the entered position");
        // The edit has no release of its own, so deselecting must end the hold.
        OptModelIkCom.Get.ClearCurSelectBone();
        Assert.False(handle.isTouching);
    });

    [Fact]
    public void Only_the_figure_being_posed_receives_panel_events() => Run(() =>
    {
        // Created first on purpose: the rig made last is the one being posed, and so the only one
        // that may react.
        var other = CreateRig("tomo", new(2, 0, 0));
        var rig = CreateRig();
        EventManager.Post(IKComponent.FULL_BODY, true);
        // Written in lower case, although SetIKBlend is given "LeftHand" elsewhere, so the name
        // has to match regardless of case.
        EventManager.Post(IKComponent.IKBLEND, "lefthand", true);
        Assert.Equal((0, 4), (other.fik.Iterations, rig.fik.Iterations));
        Assert.Equal((0f, 1f), (other.GetIK(IKtype.LeftHand)!.blendWeight, rig.GetIK(IKtype.LeftHand)!.blendWeight));
    });

    [Theory]
    [InlineData(IKtype.Body, 0, -0.1f, 0)]
    [InlineData(IKtype.spine, 0.05f, -0.05f, 0.1f)]
    public void A_blended_hand_stays_while_the_body_moves(IKtype moved, float x, float y, float z) => Run(() =>
    {
        var rig = CreateRig();
        Drag(rig, IKtype.LeftHand, new(0, 0.35f, 0.25f));   // bends the arm, so that it has room to stretch
        rig.SetIKBlend("LeftHand", true);
        var before = Snapshot(rig);
        // The hand and both feet must hold their places although only the hand's blending was
        // switched on, because the feet are blended from the start.
        Drag(rig, moved, new(x, y, z));
        AssertLess(MaxDistance(rig, before, BonePath.LeftHand, BonePath.LeftFoot, BonePath.RightFoot), Millimetre, "left hand and feet");
        // The right hand is not blended and must go along, which proves that the body has really
        // moved.
        AssertGreater(MaxDistance(rig, before, BonePath.RightHand), 0.05f, "right hand");
    });

    [Fact]
    public void A_foot_without_blending_goes_along_with_the_body() => Run(() =>
    {
        var rig = CreateRig();
        // Only one foot is changed, so the other serves as the comparison and must stay planted
        // through the same drag.
        rig.SetIKBlend("RightFoot", false);
        var before = Snapshot(rig);
        Drag(rig, IKtype.Body, new(0.05f, -0.1f, 0));
        AssertLess(MaxDistance(rig, before, BonePath.LeftFoot), Millimetre, "left foot");
        AssertGreater(MaxDistance(rig, before, BonePath.RightFoot), 0.05f, "right foot");
    });

    [Theory]
    [InlineData(IKtype.LeftHand, true, true), InlineData(IKtype.LeftHeel, true, true), InlineData(IKtype.spine, true, true)]
    [InlineData(IKtype.LeftArmBend, true, false), InlineData(IKtype.Patpat, false, true), InlineData(IKtype.Head, false, false)]
    public void A_panel_can_move_and_rotate_these_handles(IKtype type, bool canMove, bool canRotate) => Run(() =>
    {
        // The result lists the locked modes, so a handle can do whatever is missing from it.
        // Patpat locks moving and allows turning, while Head locks both.
        var locked = OptModelIkCom.Get.GetMaskByIKCtrl(CreateRig().GetIK(type)!);
        Assert.Contains(SublineOptMode.Scale, locked);
        Assert.Equal((canMove, canRotate), (!locked.Contains(SublineOptMode.Move), !locked.Contains(SublineOptMode.Rotate)));
    });

    // The heel follows the calf. Nothing moves with it.
    [Fact]
    public void The_heel_returns_to_its_place() => Run(() =>
    {
        var rig = CreateRig();
        var heel = Handle(rig, IKtype.LeftHeel);
        // Kept in the space of the calf, because the calf itself moves when the foot is dragged
        // and a world position would no longer fit.
        var place = Bone(rig, BonePath.LeftLeg).ToLocal(heel.Position);
        // The foot's local position is already relative to the calf, so the heel must lie 0.1
        // below the foot joint in that space.
        Near(Bone(rig, BonePath.LeftFoot).LocalPosition - new Vector3(0, 0.1f, 0), place);
        Drag(heel, new(0.3f, 0.5f, 0));
        // Dragging the heel on its own must have no lasting effect: once the foot has moved the
        // calf, the heel is back in its place.
        Drag(rig, IKtype.LeftFoot, new(0, 0.3f, 0.2f));
        Near(place, Bone(rig, BonePath.LeftLeg).ToLocal(heel.Position));
    });

    [Fact]
    public void A_figure_can_be_destroyed_during_a_drag() => Run(() =>
    {
        var rig = CreateRig();
        // The pelvis drag keeps the spine detached and the hand is held as well, so the figure is
        // destroyed in its least orderly state.
        ModelSublineCom.Get.onStartOpt!(Handle(rig, IKtype.Patpat));
        rig.GetIK(IKtype.LeftHand)!.OnTouchBegin();
        Frames(2);
        var node = rig.Transform.Parent!.Object;
        node.Destroy();
        Frames(3);
        // These reach whatever is still listening after the destruction. A listener left behind by
        // the rig would run on destroyed objects.
        EventManager.Post(IKComponent.MIRROR_FULLBODY);
        OptModelIkCom.Get.SetTarget(null);
        Assert.DoesNotContain(Log.Recent, l => l.Text.StartsWith("IKComponent of"));   // "… failed"
        // With no listeners at all, the event is null, which counts as an empty list.
        Assert.DoesNotContain(ModelSublineCom.Get.onStartOpt?.GetInvocationList() ?? [], static listener => listener.Target is IKComponent);
    });

    [Fact]
    public void An_idle_figure_does_no_per_frame_work() => Run(() =>
    {
        var rigs = Enumerable.Range(0, 3).Select(i => CreateRig(at: new(i, 0, 0))).ToArray();
        Frames(90);   // wait for the selection highlight to fade
        // Has to stand still over ten frames, so even a write that leaves the pose looking the
        // same would fail the test.
        var changes = Changes.Latest;
        Frames(10);
        Assert.Equal(changes, Changes.Latest);
        // Only the rig created last, the one being posed, keeps its late update on. Single also
        // demands exactly one such component in each rig.
        Assert.Equal([false, false, true], rigs.Select(r => r.Object.GetAll<ILateUpdate>().Cast<Component>().Single().IsOn));
    });
}
