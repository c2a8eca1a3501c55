/*
 * Drives the doll board of the lab: filling its slots, switching poses, and posing a doll through
 * handles and gizmos. OpenBoard opens the entry and steps the loop until the first doll has tried
 * its clips, so the tests start from a settled pose. The helpers then look up dolls, rows, handles
 * and bones in the live scene, and results are measured on the bones rather than on the handles.
 * Changes made through a row or handle need frames before the bones follow.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Tovix3.Dolls;
using Xunit;
using Zarn;

namespace Tovix.Tests;

public sealed class DollTests : EngineTest
{
    static List<TestAnimationController> Dolls => SceneObject.All<TestAnimationController>();
    /// <summary>
    /// Looked up anew on each use, so after a row is deleted this is the next one in the list.
    /// </summary>
    static DebugTovixDollItem FirstRow => SceneObject.All<DebugTovixDollItem>()[0];

    static DebugBoard OpenBoard()
    {
        var board = Lab.Open("dolls").Object.Below<DebugBoard>()!;
        Frames(2);
        Loop.Step(1.1);   // the doll tries its clips
        Loop.Step(0.6);
        Frames(2);
        return board;
    }

    /// <summary>
    /// Hidden handles are included, because a handle is inactive while its gizmo is in use or while
    /// the other kind is shown.
    /// </summary>
    static TestHandlerTrigger Handle(DebugBoard board, End effector) =>
        board.ik.Object.AllBelow<TestHandlerTrigger>(hidden: true).Single(handle => handle.effector == effector);

    static Transform Bone(HumanBone id) => Dolls[0].Get<Humanoid>()!.Bone(id)!;

    [Fact]
    public void The_board_fills_its_slots_and_reuses_a_freed_one() => Run(() =>
    {
        var board = OpenBoard();
        // The board opens with one doll, so three more make four requests for three slots, and the
        // last is refused with a log line.
        for (var i = 0; i < 3; i++) board.AddTovixDoll();
        Assert.Equal(3, Dolls.Count);
        Assert.Contains(Log.Recent, static line => line.Text == "已经没有空位");

        FirstRow.Del();
        Frames();
        // The new doll takes the slot that the deleted first row freed, not one at the end.
        board.AddTovixDoll();
        Assert.Equal(board.testPs[0].Transform, Dolls[^1].Transform.Parent);
        Assert.Equal(3, SceneObject.All<DebugTovixDollItem>().Count);
        // The handles follow the newest doll.
        Assert.Equal(Dolls[^1], Handle(board, End.Body).ctrl);
    });

    [Fact]
    public void Each_clip_set_has_its_own_pose_and_label() => Run(() =>
    {
        OpenBoard();
        var label = FirstRow.Object.Below<Label>()!;
        // Kept as the reference: the other clip set must move the hand by more than 0.1, and
        // switching back must return it to within 0.001.
        var hand = Bone(HumanBone.LeftHand).Position;
        Assert.Matches("^p_1_[12]_斗笠$", label.Text);
        Assert.False(Dolls[0].animator!.Enabled);

        FirstRow.SwtichPoseInfo();
        FirstRow.RandomPose();
        Assert.DoesNotContain("斗笠", label.Text);
        Assert.True(Vector3.Distance(hand, Bone(HumanBone.LeftHand).Position) > 0.1f);

        FirstRow.SwtichPoseInfo();
        FirstRow.RandomPose();
        Assert.True(Vector3.Distance(hand, Bone(HumanBone.LeftHand).Position) < 1e-3f);
    });

    [Fact]
    public void A_clicked_handle_gets_the_move_gizmo_and_pulls_the_hand() => Run(() =>
    {
        var board = OpenBoard();
        FirstRow.HumanIK();
        Frames(2);
        var handle = Handle(board, End.LeftHand);
        // The tap goes through the normal input path, so the handle's world position is first
        // projected to a pixel of the main camera.
        Ui.Tap(LayerCom.Get.mainCamera.ToPixel(handle.Transform.Position).AsVector2());
        Frames(2);
        Assert.NotNull(SceneObject.All<TestHandlerCom>()[0].moveHandler);
        Assert.False(handle.Object.Active);

        // The assignment yields the new position, so goal is where the hand should end up. Moving
        // the handle stands for dragging the gizmo.
        var goal = handle.Transform.Position += new Vector3(0, 0.3f, 0.1f);
        Frames(3);
        Assert.True(Vector3.Distance(goal, Bone(HumanBone.LeftHand).Position) < 0.01f);
    });

    [Fact]
    public void An_FK_handle_gets_the_rotation_gizmo_until_the_handles_are_shown_again() => Run(() =>
    {
        var board = OpenBoard();
        FirstRow.HumanIK();
        var handler = SceneObject.All<TestHandlerCom>()[0];
        handler.SetTrigger(isIK: false);
        var handle = Handle(board, End.LeftShoulder);
        Frames();
        // Selects the handle directly, without a tap.
        handle.Active();
        Assert.Null(handler.moveHandler);
        Assert.NotNull(handler.rotationHandler);

        handle.Transform.Turn(Vector3.UnitZ, 40);
        var turned = handle.Transform.Rotation;
        Frames(2);
        // The handle named LeftShoulder turns the upper arm bone.
        Assert.True(Maths.Angle(turned, Bone(HumanBone.LeftUpperArm).Rotation) < 0.2f);

        // Showing the IK handles again has to drop the rotation gizmo of the FK handle.
        handler.SetTrigger(isIK: true);
        Assert.Null(handler.rotationHandler);
        Assert.True(Handle(board, End.LeftHand).Object.Active);
    });

    [Fact]
    public void The_editor_runs_without_the_toolkit_and_the_touch_manager() => Run(() =>
    {
        StartHarness();
        Frames(2);
        Assert.Null(ZarnApp.Get);
        // Searching hidden objects too makes an inactive touch manager fail the test as well.
        Assert.Empty(SceneObject.All<RuruzAdi.TouchManager>(hidden: true));
    });
}
