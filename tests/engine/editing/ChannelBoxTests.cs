using Tovix3;
using Xunit;
using static Tovix3.ChannelAxis;
using static Tovix3.EditChannelBoxNode.Types;

namespace Tovix.Tests;

public sealed class ChannelBoxTests : SceneFileTest
{
    static ChannelBoxCom Box => ChannelBoxCom.Get;

    static ArchiveProp AddSelected(string name = "chair")
    {
        var prop = AddProp("pro/" + name);
        ObjSelectCom.Get.ClearAndAddSelectEntity(prop.Transform, ObjType.Prop, startOpt: true);
        return prop;
    }

    static void Do(OperType what, ChannelAxis channel = MoveX, float value = 0, bool isOn = false)
    {
        Send(Method.EditChannelBoxNode, new EditChannelBoxNode { OperType = what, CAxis = channel, OptValue = value, OptBool = isOn });
        Frames();
    }

    static ChannelBoxNode Of(ArchiveBase node, ChannelAxis channel) => node.tranInfo.Axis.Single(a => a.CAxis == channel);

    [Fact]
    public void Without_a_selection_there_is_nothing_to_tell() => Run(() =>
    {
        Do(OperType.SetCurValue, MoveX, 3);
        Assert.Equal(new(), Ask(Method.EditChannelBoxNode, new EditChannelBoxNode { OperType = OperType.GetData }));
    });

    [Fact]
    public void Numbers_move_turn_and_stretch() => Run(() =>
    {
        var chair = AddSelected();
        chair.Transform.LocalEuler = new(0.4f, 30.6f, 0);
        Do(OperType.SetCurValue, MoveY, 2.5f);
        Do(OperType.SetCurValue, RotateX, 10);
        Near(new(0, 2.5f, 0), chair.Transform.LocalPosition);
        Near(new(10, 31, 0), chair.Transform.LocalEuler);
        var told = Ask(Method.EditChannelBoxNode, new EditChannelBoxNode { OperType = OperType.GetData });
        Assert.Equal((chair.Object.Name, true, 10), (told.TName, told.OptBool, told.TranInfo.Axis.Count));
        Assert.Equal(31, told.TranInfo.Axis.Single(static a => a.CAxis == RotateY).CurValue);
    });

    [Theory]
    [InlineData(false, 1, 2, 3, /* to */ 2, 2, 3)]
    [InlineData(true, 1, 2, 3, /* to */ 2, 4, 6)]
    [InlineData(true, 0, 2, 3, /* to */ 2, 2, 2)]   // no proportion to keep
    public void Uniform_scale_keeps_proportions(bool isUniform, float x, float y, float z, float newX, float newY, float newZ) => Run(() =>
    {
        var chair = AddSelected();
        chair.SetIsUniformScale(isUniform);
        chair.Transform.LocalScale = new(x, y, z);
        Do(OperType.SetCurValue, ScaleX, 2);
        Near(new(newX, newY, newZ), chair.Transform.LocalScale);
        Assert.Contains(Heard, static c => c.Main == Method.OnTransformChangeBy3D);
    });

    [Fact]
    public void Limits_hold_for_numbers_and_handles() => Run(() =>
    {
        var chair = AddSelected();
        Do(OperType.SetLimitMinValue, MoveX, 5);
        Do(OperType.SetLimitMaxValue, MoveX, 8);
        Assert.Equal(0, chair.Transform.LocalPosition.X);   // known, but not in force
        Do(OperType.SetIsLimitMin, MoveX, isOn: true);
        Assert.Equal(5, chair.Transform.LocalPosition.X);
        Do(OperType.SetIsLimitMax, MoveX, isOn: true);
        Do(OperType.SetCurValue, MoveX, 99);
        Assert.Equal(8, chair.Transform.LocalPosition.X);
        Do(OperType.SetLimitMinValue, MoveX, 20);
        Assert.Equal(8, Of(chair, MoveX).MinValue);
        Assert.True(Box.IsLock(chair.Transform, SublineOptMode.Move, AxisType.X));
        Assert.False(Box.IsLock(chair.Transform, SublineOptMode.Move, AxisType.Y));

        chair.Transform.LocalPosition = new(-3, 1, 1);
        Box.UpdateTransformByLimit(chair.Transform, SublineOptMode.Move);
        Near(new(8, 1, 1), chair.Transform.LocalPosition);
    });

    [Fact]
    public void Angles_are_limited_around_zero() => Run(() =>
    {
        var chair = AddSelected();
        chair.Transform.LocalEuler = new(0, -10, 0);
        Do(OperType.SetLimitMinValue, RotateY, -20);
        Do(OperType.SetLimitMaxValue, RotateY, 20);
        Do(OperType.SetIsLimitMin, RotateY, isOn: true);
        Do(OperType.SetIsLimitMax, RotateY, isOn: true);
        Near(new(0, 350, 0), chair.Transform.LocalEuler);
        Box.UpdateTransformByLimit(chair.Transform, SublineOptMode.Rotate);
        Near(new(0, 350, 0), chair.Transform.LocalEuler);
        chair.Transform.LocalEuler = new(0, -50, 0);
        Box.UpdateTransformByLimit(chair.Transform, SublineOptMode.Rotate);
        Near(new(0, 340, 0), chair.Transform.LocalEuler);
    });

    [Fact]
    public void What_is_locked_or_forbidden_stays_and_is_kept() => Run(() =>
    {
        var chair = AddSelected();
        Do(OperType.SetForbidden, MoveX, isOn: true);
        Do(OperType.SetCurValue, MoveX, 3);
        chair.Transform.LocalPosition = new(0, 2, 0);   // by hand, since the box last looked
        Do(OperType.SetAxisLock, MoveY, isOn: true);
        Do(OperType.SetCurValue, MoveY, 9);
        Near(new(0, 2, 0), chair.Transform.LocalPosition);

        chair.Object.Name = "kept";
        Save(File());
        Load(File());
        var loaded = Named("kept");
        Assert.True(Box.IsLock(loaded.Transform, SublineOptMode.Move, AxisType.X));
        Assert.True(Box.IsLock(loaded.Transform, SublineOptMode.Move, AxisType.Y));

        loaded.SetIsLock(true);
        ObjSelectCom.Get.ClearAndAddSelectEntity(loaded.Transform, ObjType.Prop, startOpt: true);
        Do(OperType.SetCurValue, MoveZ, 3);
        Assert.Equal(0, loaded.Transform.LocalPosition.Z);
        Assert.True(loaded.tranInfo.IsLock);   // looking at it changes nothing
    });

    [Fact]
    public void Every_selected_object_gets_the_value_and_no_more() => Run(() =>
    {
        var (chair, ball) = (AddProp("pro/chair", new(1, 0, 0)), AddProp("pro/ball", new(2, 0, 0)));
        ObjSelectCom.Get.ClearAndAddSelectEntitys([chair, ball]);
        Frames();
        Do(OperType.SetCurValue, MoveX, 5);
        Frames(3);
        Assert.Equal((5, 5), (chair.Transform.LocalPosition.X, ball.Transform.LocalPosition.X));
    });

    [Fact]
    public void Bones_have_the_limits_of_their_joints_and_handles_pull_the_body() => Run(() =>
    {
        Send(Method.AddActor, new AddActor { Id = "mira", Path = "ch/movable/mira" });
        Frames(60);
        var actor = All<ArchiveActor>().Single();
        var (rig, selection) = (actor.rig, ObjSelectCom.Get);

        var bone = rig.fkNodes[BonePath.LeftForeArm];
        selection.ClearAndAddSelectEntity(bone, ObjType.FK, startOpt: true);
        var place = bone.LocalPosition;
        Do(OperType.SetCurValue, MoveY, 3);
        Near(place, bone.LocalPosition);
        var (told, limit) = (Box.GetData(), bone.Get<FKBone>()!.GetBoneLimit()!);
        var turn = told.TranInfo.Axis.Single(static a => a.CAxis == RotateY);
        Assert.Equal(("FK", limit.y_min, limit.y_max), (told.TName, turn.MinValue, turn.MaxValue));
        Assert.Contains(told.TranInfo, actor.tranInfo.Childs);

        var hand = rig.ikDict[IKtype.LeftHand];
        selection.ClearAndAddSelectEntity(hand.Transform, ObjType.IK, startOpt: true);
        Frames(5);
        var before = hand.targetBone!.Position;
        Do(OperType.SetCurValue, MoveY, hand.Transform.LocalPosition.Y + 0.15f);
        Frames(5);
        Assert.InRange(hand.targetBone.Position.Y - before.Y, 0.1f, 0.2f);
        Do(OperType.SetCurValue, MoveY, 999);
        Assert.Equal(hand.axisLimit[1].Y, Of(hand, MoveY).MaxValue);
    });

    static ChannelBoxNode Of(IKCtrl handle, ChannelAxis channel) => Box.GetChanelBoxAxis(handle.Transform)![channel];
}
