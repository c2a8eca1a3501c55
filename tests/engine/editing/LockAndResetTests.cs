/*
 * Checks how edits of the selection act on figures, cameras, props and groups. Each test builds
 * its scene inside Run, makes something the current selection, and sends a request that acts on
 * that selection, so selecting must come before editing. The Edit helper sends as a host or as a
 * person, and the lock and group tests compare what the two may do. Requests take effect over
 * frames, which is why results are read only after the helpers have stepped some.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using VuVOD;
using Xunit;
using Edits = Tovix3.EditCurSelectNodes.Types.OperType;

namespace Tovix.Tests;

/// <summary>Edits of the selection that concern figures, cameras and groups.</summary>
public sealed class LockAndResetTests : FigureTest
{
    /// <summary>
    /// The flag defaults to false, so a bare SetActive hides and a bare SetLock unlocks. The
    /// request names no node: it works on whatever is selected when it arrives.
    /// </summary>
    static void Edit(Edits edit, bool isOn = false, float value = 0, bool isPerson = false)
    {
        var request = new EditCurSelectNodes { OperType = edit, OptBool = isOn, OptValue = value };
        if (isPerson) SendByPerson(Method.EditCurSelectNodes, request);
        else Send(Method.EditCurSelectNodes, request);
        Frames(5);
    }

    /// <summary>
    /// Replaces the selection with a single transform and states its kind, which lets a test pick a
    /// bone, handle or camera body instead of the whole node.
    /// </summary>
    static void SelectPart(Transform part, ObjType type)
    {
        ObjSelectCom.Get.ClearAndAddSelectEntity(part, type, startOpt: true);
        Frames(2);
    }

    /// <summary>
    /// The request returns no node, so the new camera is taken as the last one listed.
    /// </summary>
    static ArchiveCamera AddTargetCamera()
    {
        Send(Method.CreateCamera, new CreateCamera { IsTargetCamera = true });
        Frames(2);
        return All<ArchiveCamera>().Last();
    }

    [Fact]
    public void What_moves_by_a_part_of_its_own_returns_too() => Run(() =>
    {
        var figure = AddActor();
        var model = figure.rig.Transform;
        var camera = AddTargetCamera();
        // Both places are read before anything moves, because the resets must lead back to them
        // and not to the origin.
        var start = (Model: model.Position, Camera: camera.cameraTran.Position);
        model.LocalPosition = new(1, 0, 2);
        model.LocalEuler = new(0, 90, 0);
        camera.cameraTran.Position += Vector3.One;

        // ResetAll must undo the model's move and its 90 degree turn, while the camera body was
        // only shifted, so ResetMove is enough for it.
        SelectPart(model, ObjType.Actor);
        Edit(Edits.ResetAll);
        SelectPart(camera.cameraTran, ObjType.Camera);
        Edit(Edits.ResetMove);
        Near(start.Model, model.Position);
        Near(Vector3.Zero, model.Euler);
        Near(start.Camera, camera.cameraTran.Position);
    });

    [Fact]
    public void The_body_follows_a_handle_that_is_reset() => Run(() =>
    {
        var rig = AddActor().rig;
        var hand = rig.ikDict[IKtype.LeftHand];
        var start = hand.targetBone!.Position;
        SelectPart(hand.Transform, ObjType.IK);
        // SetCurValue takes an absolute value, so the drop of 0.4 is subtracted from the handle's
        // present local height.
        Send(Method.EditChannelBoxNode, new EditChannelBoxNode
        {
            OperType = EditChannelBoxNode.Types.OperType.SetCurValue,
            CAxis = ChannelAxis.MoveY,
            OptValue = hand.Transform.LocalPosition.Y - 0.4f,
        });
        Frames(5);
        // Shows that the hand really followed the handle down. Without this lower bound the last
        // check would also pass if the arm had never moved.
        Assert.InRange(Vector3.Distance(start, hand.targetBone.Position), 0.2f, 1);
        hand.ikCore.ClearAll();   // as at the end of a drag
        Edit(Edits.ResetMove);
        // The hand bone is posed through its handle and not placed directly, hence a tolerance of
        // 2 cm.
        Near(start, hand.targetBone.Position, 0.02f);
    });

    [Fact]
    public void A_host_can_hide_and_lock_the_bones_of_a_hidden_figure() => Run(() =>
    {
        var figure = AddActor();
        Select(figure);
        Edit(Edits.SetActive);
        // The figure is already hidden at this point, and selecting and editing one of its bones
        // must still work.
        SelectPart(Bone(figure, BonePath.LeftArm), ObjType.FK);
        Edit(Edits.SetActive);
        Edit(Edits.SetLock, isOn: true);
        // The edits went to the upper arm. Reading the forearm below it shows that hiding and
        // locking reach down the chain.
        var forearm = Bone(figure, BonePath.LeftForeArm).Get<FKBone>()!;
        Assert.False(forearm.active || forearm.canOpt);
    });

    [Fact]
    public void A_node_that_undo_brings_back_still_knows_its_first_place() => Run(() =>
    {
        var chair = AddProp("pro/chair");
        Frames(2);
        Select(chair);
        // No axis is given, so the default channel is set. The check for (2, 0, 0) further down
        // shows that this is the move along X.
        Send(Method.EditChannelBoxNode, new EditChannelBoxNode { OperType = EditChannelBoxNode.Types.OperType.SetCurValue, OptValue = 2 });
        Frames(3);
        Send(Method.DelObject);
        Frames(3);
        Undo();
        // The node is looked up again after the undo, since the deleted chair's reference can't be
        // relied on.
        var restored = All<ArchiveProp>().Single();
        Near(new(2, 0, 0), restored.Transform.Position);
        Select(restored);
        Edit(Edits.ResetMove);
        // The reset must go to the place where the chair was added, X = 0, and not to X = 2, where
        // it stood when it was deleted.
        Near(Vector3.Zero, restored.Transform.Position);
    });

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void People_lock_the_figure_and_hosts_the_handle(bool isPerson) => Run(() =>
    {
        var figure = AddActor();
        var hand = figure.rig.ikDict[IKtype.LeftHand];
        SelectPart(hand.Transform, ObjType.IK);
        Edit(Edits.SetLock, isOn: true, isPerson: isPerson);
        // For a person the pair is (true, true): the figure is locked and the handle stays usable.
        // For a host it is (false, false): the figure stays unlocked and only the handle is
        // blocked.
        Assert.Equal((isPerson, isPerson), (figure.tranInfo.IsLock, hand.canOpt));
        Edit(Edits.SetLock, isPerson: isPerson);
        Assert.Equal((false, true), (figure.tranInfo.IsLock, hand.canOpt));
    });

    [Fact]
    public void Only_a_host_takes_a_locked_group_apart() => Run(() =>
    {
        var figure = AddActor();
        var chair = AddProp("pro/chair");
        var free = AddProp("pro/ball");
        var group = Node<ArchiveGroup>(AssetsCom.Get.AddGroup());
        group.AddToGroup(figure);
        group.AddToGroup(chair);
        group.SetIsLock(true);
        // The lock was set on the group, yet it must reach the rig of a member.
        Assert.True(figure.rig.isActorLock);

        // One selected prop is outside the group and one inside, so the request meets both kinds.
        // The person's attempt must leave the chair in the group, and the host's must take it out.
        ObjSelectCom.Get.ClearAndAddSelectEntitys([free, chair]);
        Edit(Edits.UnbindParent, isPerson: true);
        Assert.Equal(group.Transform, chair.Transform.Parent);
        Edit(Edits.UnbindParent);
        Assert.Null(chair.Transform.Parent);

        // EditGroup carries no index here, so the group itself has to be the selection before it
        // can be dissolved.
        Select(group);
        var dissolve = new EditGroup { OperType = EditGroup.Types.OperType.Remove };
        SendByPerson(Method.EditGroup, dissolve);
        Frames(2);
        Assert.True(group.Alive());
        Send(Method.EditGroup, dissolve);
        Frames(2);
        Assert.False(group.Alive());
        // Dissolving the group must also lift the lock that it had put on the figure.
        Assert.False(figure.rig.isActorLock);
    });

    [Fact]
    public void A_child_keeps_its_shape_below_a_stretched_parent() => Run(() =>
    {
        var table = AddProp("pro/table", new(-2, 0, 0));
        // A parent stretched along one axis and a child turned by 45 degrees are the hard case:
        // position, rotation and scale alone can't in general cancel the skew that this gives.
        table.Transform.LocalScale = new(3, 1, 1);
        var chair = AddProp("pro/chair", name: "child");
        chair.Transform.Euler = new(0, 45, 0);
        var before = chair.Transform.LocalToWorld;
        Select(chair);
        Edit(Edits.BindParent, value: table.index);
        AssertSame(chair);
        Undo();
        Redo();
        AssertSame(Named("child"));
        SaveAndReload();
        AssertSame(Named("child"));

        // The origin and the three unit points fix an affine map completely, so comparing their
        // world places covers position, turn, scale and skew at once.
        void AssertSame(ArchiveBase child)
        {
            Assert.NotNull(child.ParentNode);
            foreach (var axis in (Vector3[])[Vector3.Zero, Vector3.UnitX, Vector3.UnitY, Vector3.UnitZ])
                Near(Vector3.Transform(axis, before), child.Transform.ToWorld(axis));
        }
    });

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Nothing_is_left_of_an_attachment_when_one_end_is_deleted(bool deletesFigure) => Run(() =>
    {
        var figure = AddActor();
        var sword = AddProp("pro/sword");
        Send(Method.SetAdsorbNode, new SetAdsorbNode
        {
            OperType = SetAdsorbNode.Types.OperType.Add,
            PropIndex = sword.index,
            Info = new() { ActorIndex = figure.index, Path = "RightHand", Name = "RightHand" },
        });
        Frames(3);
        // Either end may go first. The attachment has to vanish with it and come back with one
        // undo.
        Select(deletesFigure ? figure : sword);
        Send(Method.DelObject);
        Frames(3);
        Assert.Empty(All<ArchiveAdsorb>());
        Undo();
        var restored = Assert.Single(All<ArchiveAdsorb>());
        // The figure is looked up again, so the restored attachment is tested against the bone of
        // the figure that exists now.
        Assert.Equal(Bone(All<ArchiveActor>().Single(), BonePath.RightHand), restored.Target!.Parent);
    });

    [Fact]
    public void A_target_camera_aligns_by_its_body() => Run(() =>
    {
        var table = AddProp("pro/table", new(2, 0, 0));
        var camera = AddTargetCamera();
        var body = camera.cameraTran;
        body.Position = new(3, 1, 4);
        SelectPart(body, ObjType.Camera);
        Edit(Edits.BindAlign, value: table.index);
        Edit(Edits.AlignX);
        // Only X is taken from the table, 3 becoming 2, while the height 1 and the depth 4 stay.
        Near(new(2, 1, 4), body.Position);
        Near(new(0, 1, 0), camera.targetTran!.Position);
    });

    [Fact]
    public void Only_the_pivot_moves_while_it_is_adjusted() => Run(() =>
    {
        var ball = AddProp("pro/ball");
        var chair = AddProp("pro/chair", new(1, 0, 0));
        ObjSelectCom.Get.ClearAndAddSelectEntitys([ball, chair]);
        Frames();
        DragPivot(chair.Transform, Vector3.UnitZ);
        Frames();
        Near(Vector3.Zero, ball.Transform.Position);
        // The chair's own transform is the one being dragged, so whether the visible part stayed
        // at X = 1 is read from its first child.
        Near(new(1, 0, 0), chair.Transform.Children[0].Position);
    });

    [Fact]
    public void The_key_adjusts_only_what_has_a_pivot_and_ends_with_its_selection() => Run(() =>
    {
        var chair = AddProp("pro/chair");
        var figure = AddActor();
        Select(figure);
        Assert.False(PressT());
        Select(chair);
        Assert.True(PressT());
        // No key is pressed here: the change of selection alone must end the adjusting.
        Select(figure);
        Assert.False(ModelSublineCom.Get.isChangeAxis);

        static bool PressT()
        {
            Input.Send(new() { Kind = InputKind.KeyDown, Key = Key.T });
            Input.Send(new() { Kind = InputKind.KeyUp, Key = Key.T });
            Frames(2);
            return ModelSublineCom.Get.isChangeAxis;
        }
    });

    [Fact]
    public void An_invisible_gizmo_is_not_picked() => Run(() =>
    {
        var chair = AddProp("pro/chair");
        InputCom.Get.SelectTargetObject(chair.Get<GoEntity>()!, startOpt: true, isSendSelectEvt: false);
        Frames();
        var camera = LayerCom.Get.mainCamera;
        var mask = camera.Mask;
        // Proves that this pixel hits the gizmo while it is drawn, which gives the second check
        // its meaning.
        Assert.True(ModelSublineCom.Get.IsSelect(camera.ToPixel(Vector3.Zero)));
        // Clears the gizmo layer's bit and leaves the other layers visible.
        camera.Mask &= ~(1u << SceneLayers.Gizmo);
        Assert.False(ModelSublineCom.Get.IsSelect(camera.ToPixel(Vector3.Zero)));
        // The main camera is shared through LayerCom, so its mask is put back.
        camera.Mask = mask;
    });
}
