/*
 * Tests the channel box, which edits the move, rotate and scale channels of the selected object as
 * numbers, with limits and locks for each channel. Most tests add and select a prop, send edits as
 * messages through SendEdit, and compare the transform or the stored channel. Edits go to the
 * current selection, so an object must be selected before they are sent. Some tests write to the
 * transform directly, as a gizmo would, to check that channels and transform stay in step. Others
 * save and reload the scene, after which objects must be looked up again.
 */
using Tovix.Platform;
using Tovix3;
using Xunit;
using static Tovix3.ChannelAxis;
using static Tovix3.EditChannelBoxNode.Types;

namespace Tovix.Tests;

public sealed class ChannelBoxTests : SceneFileTest
{
    static ArchiveProp AddSelected(string name = "chair")
    {
        var prop = AddProp("pro/" + name);
        ObjSelectCom.Get.ClearAndAddSelectEntity(prop.Transform, ObjType.Prop, startOpt: true);
        return prop;
    }

    /// <summary>
    /// The defaults suit operations that ignore some arguments; leaving out the value sends 0,
    /// which resets a channel.
    /// </summary>
    static void SendEdit(OperType operation, ChannelAxis channel = MoveX, float value = 0, bool isOn = false)
    {
        Send(Method.EditChannelBoxNode, new EditChannelBoxNode { OperType = operation, CAxis = channel, OptValue = value, OptBool = isOn });
        Frames();
    }

    /// <summary>
    /// Single throws unless the node has exactly one entry for the channel.
    /// </summary>
    static ChannelBoxNode ChannelOf(ArchiveBase node, ChannelAxis channel) => node.tranInfo.Axis.Single(a => a.CAxis == channel);

    [Fact]
    public void Without_a_selection_the_reply_is_empty() => Run(() =>
    {
        // An edit without a selection must be ignored rather than fail.
        SendEdit(OperType.SetCurValue, MoveX, 3);
        Assert.Equal(new(), Ask(Method.EditChannelBoxNode, new EditChannelBoxNode { OperType = OperType.GetData }));
    });

    [Fact]
    public void Channel_values_translate_and_rotate_the_object() => Run(() =>
    {
        var chair = AddSelected();
        // The fraction shows whether an edit of one channel writes rounded values back to the
        // others. The reply shows 31, while the object keeps 30.6.
        chair.Transform.LocalEuler = new(0, 30.6f, 0);
        SendEdit(OperType.SetCurValue, MoveY, 2.5f);
        SendEdit(OperType.SetCurValue, RotateX, 10);
        Near(new(0, 2.5f, 0), chair.Transform.LocalPosition);
        Near(new(10, 30.6f, 0), chair.Transform.LocalEuler);   // shown in whole degrees, but not rounded
        var reply = Ask(Method.EditChannelBoxNode, new EditChannelBoxNode { OperType = OperType.GetData });
        Assert.Equal((chair.Object.Name, true, 10), (reply.TName, reply.OptBool, reply.TranInfo.Axis.Count));
        Assert.Equal(31, reply.TranInfo.Axis.Single(static a => a.CAxis == RotateY).CurValue);
    });

    /// <summary>
    /// Different triples can describe one orientation: (150, 120, -100) equals (30, 300, 80). The
    /// box must keep what was typed and not replace it by an equivalent triple read from the
    /// transform.
    /// </summary>
    [Theory]
    [InlineData(0, 0, 180)]
    [InlineData(0, 0, 100)]
    [InlineData(150, 120, -100)]
    [InlineData(90, 30, 40)]   // lying flat, where Y and Z turn about the same axis
    [InlineData(-90, 30, 40)]
    public void Typed_angles_stay_and_zeros_take_them_back(float x, float y, float z) => Run(() =>
    {
        var chair = AddSelected();
        (ChannelAxis Channel, float Angle)[] angles = [(RotateX, x), (RotateY, y), (RotateZ, z)];
        foreach (var (channel, angle) in angles) SendEdit(OperType.SetCurValue, channel, angle);
        // Refreshes the channels from the transform, the step at which typed angles could be lost.
        ChannelBoxCom.Get.GetData();
        Assert.Equal([x, y, z], angles.Select(a => ChannelOf(chair, a.Channel).CurValue));
        Assert.InRange(Maths.Angle(Maths.FromEuler(new(x, y, z)), chair.Transform.Rotation), 0, 0.1f);
        // Undone in the order Z, Y, X. Had the other channels changed on the way, zeros would not
        // lead back to no rotation.
        foreach (var (channel, _) in angles.Reverse()) SendEdit(OperType.SetCurValue, channel);
        Near(default, chair.Transform.LocalEuler);
    });

    /// <summary>
    /// With uniform scale the others grow by the same factor: X from 1 to 2 turns (1, 2, 3) into
    /// (2, 4, 6). From X = 0 no factor exists, so all three take the new value.
    /// </summary>
    [Theory]
    [InlineData(false, 1, 2, 3, /* to */ 2, 2, 3)]
    [InlineData(true, 1, 2, 3, /* to */ 2, 4, 6)]
    [InlineData(true, 0, 2, 3, /* to */ 2, 2, 2)]   // a zero scale has no ratio to keep
    public void Uniform_scale_keeps_proportions(bool isUniform, float x, float y, float z, float newX, float newY, float newZ) => Run(() =>
    {
        var chair = AddSelected();
        chair.SetIsUniformScale(isUniform);
        chair.Transform.LocalScale = new(x, y, z);
        SendEdit(OperType.SetCurValue, ScaleX, 2);
        Near(new(newX, newY, newZ), chair.Transform.LocalScale);
        Assert.Contains(Received, static c => c.Main == Method.OnTransformChangeBy3D);
    });

    [Fact]
    public void Limits_apply_to_typed_values_and_gizmo_drags() => Run(() =>
    {
        var chair = AddSelected();
        SendEdit(OperType.SetLimitMinValue, MoveX, 5);
        SendEdit(OperType.SetLimitMaxValue, MoveX, 8);
        Assert.Equal(0, chair.Transform.LocalPosition.X);   // the limits are stored but not enabled
        SendEdit(OperType.SetIsLimitMin, MoveX, isOn: true);
        // Enabling the minimum moves the object at once, from 0 to 5.
        Assert.Equal(5, chair.Transform.LocalPosition.X);
        SendEdit(OperType.SetIsLimitMax, MoveX, isOn: true);
        SendEdit(OperType.SetCurValue, MoveX, 99);
        Assert.Equal(8, chair.Transform.LocalPosition.X);
        SendEdit(OperType.SetLimitMinValue, MoveX, 20);
        // A minimum of 20 would lie above the maximum of 8, so it is cut to 8.
        Assert.Equal(8, ChannelOf(chair, MoveX).MinValue);
        // Both limits are now 8 and enabled, which leaves X no room to move, so it counts as
        // locked.
        Assert.True(ChannelBoxCom.Get.IsLock(chair.Transform, SublineOptMode.Move, AxisType.X));
        Assert.False(ChannelBoxCom.Get.IsLock(chair.Transform, SublineOptMode.Move, AxisType.Y));

        // Bypasses the channel box as a gizmo drag does. The update then brings X from -3 to 8 and
        // leaves Y and Z alone.
        chair.Transform.LocalPosition = new(-3, 1, 1);
        ChannelBoxCom.Get.UpdateTransformByLimit(chair.Transform, SublineOptMode.Move);
        Near(new(8, 1, 1), chair.Transform.LocalPosition);
    });

    [Fact]
    public void A_limit_follows_the_value_until_it_is_set() => Run(() =>
    {
        var chair = AddSelected();
        SendEdit(OperType.SetCurValue, MoveX, 1);
        SendEdit(OperType.SetCurValue, MoveY, 1);
        // This minimum was never set, so enabling it must not move the object.
        SendEdit(OperType.SetIsLimitMin, MoveY, isOn: true);
        Assert.Equal(1, chair.Transform.LocalPosition.Y);

        SendEdit(OperType.SetLimitMaxValue, MoveX, 5);
        // Equal to the current value, yet it counts as set: it must stay 1 when the value goes on
        // to 2 and, after reloading, to 3.
        SendEdit(OperType.SetLimitMinValue, MoveX, 1);
        SendEdit(OperType.SetCurValue, MoveX, 2);
        chair.Object.Name = "limited";
        SaveAndReload();
        var loaded = Named("limited");
        ObjSelectCom.Get.ClearAndAddSelectEntity(loaded.Transform, ObjType.Prop, startOpt: true);
        SendEdit(OperType.SetCurValue, MoveX, 3);
        var channel = ChannelOf(loaded, MoveX);
        Assert.Equal((1, 3, 5), (channel.MinValue, channel.CurValue, channel.MaxValue));
    });

    [Fact]
    public void Rotation_limits_use_signed_angles() => Run(() =>
    {
        var chair = AddSelected();
        chair.Transform.LocalEuler = new(0, -10, 0);
        SendEdit(OperType.SetLimitMinValue, RotateY, -20);
        SendEdit(OperType.SetLimitMaxValue, RotateY, 20);
        SendEdit(OperType.SetIsLimitMin, RotateY, isOn: true);
        SendEdit(OperType.SetIsLimitMax, RotateY, isOn: true);
        // -10 reads back as 350. Compared as it stands, 350 would exceed the maximum of 20; as a
        // signed angle it lies within -20 to 20 and stays.
        Near(new(0, 350, 0), chair.Transform.LocalEuler);
        ChannelBoxCom.Get.UpdateTransformByLimit(chair.Transform, SublineOptMode.Rotate);
        Near(new(0, 350, 0), chair.Transform.LocalEuler);
        chair.Transform.LocalEuler = new(0, -50, 0);
        ChannelBoxCom.Get.UpdateTransformByLimit(chair.Transform, SublineOptMode.Rotate);
        // -50 is cut to the minimum of -20, which reads back as 340.
        Near(new(0, 340, 0), chair.Transform.LocalEuler);
    });

    [Fact]
    public void Locked_and_forbidden_channels_reject_edits_and_are_saved() => Run(() =>
    {
        var chair = AddSelected();
        SendEdit(OperType.SetForbidden, MoveX, isOn: true);
        SendEdit(OperType.SetCurValue, MoveX, 3);
        chair.Transform.LocalPosition = new(0, 2, 0);   // moved since the channel box last read it
        // Locking must not write the box's older Y of 0 over the new position; Y stays 2, and the
        // edit to 9 is refused.
        SendEdit(OperType.SetAxisLock, MoveY, isOn: true);
        SendEdit(OperType.SetCurValue, MoveY, 9);
        Near(new(0, 2, 0), chair.Transform.LocalPosition);

        chair.Object.Name = "kept";
        Save(File());
        Load(File());
        var loaded = Named("kept");
        Assert.True(ChannelBoxCom.Get.IsLock(loaded.Transform, SublineOptMode.Move, AxisType.X));
        Assert.True(ChannelBoxCom.Get.IsLock(loaded.Transform, SublineOptMode.Move, AxisType.Y));

        ObjSelectCom.Get.ClearAndAddSelectEntity(loaded.Transform, ObjType.Prop, startOpt: true);
        // Tries the two locks one at a time: first the display layer's, then the object's own.
        // Either must block typed values and also keep a newly enabled minimum of 2 from moving
        // the object.
        foreach (var isLockedByLayer in (bool[])[true, false])
        {
            loaded.tranInfo.IsLockInDisplayLayer = isLockedByLayer;
            loaded.SetIsLock(!isLockedByLayer);
            SendEdit(OperType.SetCurValue, MoveZ, 3);
            SendEdit(OperType.SetLimitMinValue, MoveZ, 2);
            SendEdit(OperType.SetIsLimitMin, MoveZ, isOn: true);
            Assert.Equal(0, loaded.Transform.LocalPosition.Z);
        }
        Assert.True(loaded.tranInfo.IsLock);   // refreshing the channels keeps the lock
    });

    [Fact]
    public void Every_selected_object_gets_exactly_the_value() => Run(() =>
    {
        var chair = AddProp("pro/chair", new(1, 0, 0));
        var ball = AddProp("pro/ball", new(2, 0, 0));
        ObjSelectCom.Get.ClearAndAddSelectEntitys([chair, ball]);
        Frames();
        // The props start at 1 and 2. Applying the change as an offset would give 5 and 6, so both
        // must receive the value itself.
        SendEdit(OperType.SetCurValue, MoveX, 5);
        Frames(3);
        // Checked after further frames, so a late group movement would show up.
        Assert.Equal((5, 5), (chair.Transform.LocalPosition.X, ball.Transform.LocalPosition.X));
    });

    [Fact]
    public void A_target_camera_has_its_own_name_and_visibility_although_its_body_moves() => Run(() =>
    {
        Send(Method.CreateCamera, new CreateCamera { IsTargetCamera = true });
        Frames();
        var camera = All<ArchiveCamera>().Last();
        Send(Method.SetCamera, new SetCamera { Id = camera.Object.Name });   // its own view hides the body
        Send(Method.SelectObject, new SelectObject { Object = camera.index });
        Frames(3);
        var reply = ChannelBoxCom.Get.GetData();
        // The body is hidden in the camera's own view, but the reply must still report the camera
        // itself as visible.
        Assert.Equal((camera.Object.Name, true), (reply.TName, reply.OptBool));
    });

    [Fact]
    public void Bones_use_their_joint_limits_and_handles_drive_the_rig() => Run(() =>
    {
        Send(Method.AddActor, new AddActor { Id = "mira", Path = "ch/movable/mira" });
        // The actor and its rig need frames to load before they can be queried.
        Frames(60);
        var actor = All<ArchiveActor>().Single();
        var rig = actor.rig;
        var selection = ObjSelectCom.Get;

        var bone = rig.fkNodes[BonePath.LeftForeArm];
        selection.ClearAndAddSelectEntity(bone, ObjType.FK, startOpt: true);
        var position = bone.LocalPosition;
        SendEdit(OperType.SetCurValue, MoveY, 3);
        SendEdit(OperType.SetLimitMinValue, MoveY, 3);
        SendEdit(OperType.SetIsLimitMin, MoveY, isOn: true);
        // A bone can be rotated here but not moved: neither the typed value nor an enabled minimum
        // on MoveY changes its position.
        Near(position, bone.LocalPosition);
        var reply = ChannelBoxCom.Get.GetData();
        var limit = bone.Get<FKBone>()!.GetBoneLimit()!;
        var rotateY = reply.TranInfo.Axis.Single(static a => a.CAxis == RotateY);
        // The rotation range comes from the joint limit of the bone, not from limits set by a
        // user.
        Assert.Equal(("FK", limit.y_min, limit.y_max), (reply.TName, rotateY.MinValue, rotateY.MaxValue));
        Assert.Contains(reply.TranInfo, actor.tranInfo.Childs);

        var hand = rig.ikDict[IKtype.LeftHand];
        selection.ClearAndAddSelectEntity(hand.Transform, ObjType.IK, startOpt: true);
        Frames(5);
        var before = hand.targetBone!.Position;
        SendEdit(OperType.SetCurValue, MoveY, hand.Transform.LocalPosition.Y + 0.15f);
        Frames(5);
        // The handle rises by 0.15 and the solver brings the hand along; the range allows for an
        // inexact match.
        Assert.InRange(hand.targetBone.Position.Y - before.Y, 0.1f, 0.2f);
        SendEdit(OperType.SetCurValue, MoveY, 999);
        // The typed 999 must not widen the range, whose upper end comes from the handle's
        // axisLimit.
        Assert.Equal(hand.axisLimit[1].Y, ChannelOf(hand, MoveY).MaxValue);
    });

    [Fact]
    public void A_hidden_handle_or_bone_returns_with_an_undo_and_stays_hidden_in_the_file() => Run(() =>
    {
        Send(Method.AddActor, new AddActor { Id = "mira", Path = "ch/movable/mira" });
        Frames(60);
        // Looks up the rig on each call, because loading the file replaces the actor and a stored
        // rig would be stale.
        static IKComponent Rig() => All<ArchiveActor>().Single().rig;
        static (bool Handle, bool Bone) Shown() =>
            (Rig().ikDict[IKtype.LeftHand].active, Rig().fkNodes[BonePath.RightForeArm].Get<FKBone>()!.active);
        // Selects the part and switches it off through the normal command, so that each call
        // leaves one undo step. The box must report it as visible before and hidden after.
        void Hide(Transform part, ObjType type)
        {
            ObjSelectCom.Get.ClearAndAddSelectEntity(part, type, startOpt: true);
            Frames(3);
            Assert.True(ChannelBoxCom.Get.GetData().OptBool);
            Send(Method.EditCurSelectNodes, new EditCurSelectNodes { OperType = EditCurSelectNodes.Types.OperType.SetActive });
            Frames(3);
            Assert.False(ChannelBoxCom.Get.GetData().OptBool);
        }

        Hide(Rig().ikDict[IKtype.LeftHand].Transform, ObjType.IK);
        Hide(Rig().fkNodes[BonePath.RightForeArm], ObjType.FK);
        Assert.Equal((false, false), Shown());
        Undo();
        // The bone was hidden last, so it returns first, and the handle stays hidden until the
        // second undo.
        Assert.Equal((false, true), Shown());
        Undo();
        Assert.Equal((true, true), Shown());
        Redo();
        Redo();
        Assert.Equal((false, false), Shown());
        Save(File());
        Load(File());
        Assert.Equal((false, false), Shown());
    });

    /// <summary>
    /// A rig handle's channels are asked of the channel box by transform, whereas the overload
    /// above reads them from the node's own tranInfo.
    /// </summary>
    static ChannelBoxNode ChannelOf(IKCtrl handle, ChannelAxis channel) =>
        ChannelBoxCom.Get.GetChanelBoxAxis(handle.Transform)![channel];
}
