using System.Numerics;
using Tovix3;
using Xunit;
using static Tovix3.OperHistory.Types;

namespace Tovix.Tests;

public sealed class PoseUndoTests : FigureTest
{
    static void Step(OperType direction)
    {
        Send(Method.OperHistory, new OperHistory { OperType = direction });
        Frames(2);
    }

    [Fact]
    public void Undo_after_binding_to_a_parent_steps_through_the_earlier_edits_without_a_jump() => Run(() =>
    {
        var table = AddProp("pro/table", new(3, 0, 0));
        table.Transform.Euler = new(0, 90, 0);
        table.Transform.LocalScale = new(2);
        var mira = AddActor();
        var rest = JointRotations(mira);
        OperStackCom.Get.RecordPoses(mira);
        mira.Transform.Position = new(0, 0, 1);
        Play("walking", actors: mira);
        var walking = JointRotations(mira);
        Select(mira);
        Send(Method.EditCurSelectNodes, new EditCurSelectNodes
        {
            OperType = EditCurSelectNodes.Types.OperType.BindParent,
            OptValue = table.index,
        });

        Step(OperType.Last);
        AssertSamePose(rest, mira);
        Near(new(0, 0, 1), mira.Transform.Position);
        Step(OperType.Last);
        Near(Vector3.Zero, mira.Transform.Position);
        Near(Vector3.UnitZ, mira.Transform.Forward);
        Near(Vector3.One, mira.Transform.WorldScale);

        table.Transform.Position += Vector3.UnitY;
        Step(OperType.Next);
        Step(OperType.Next);
        AssertSamePose(walking, mira);
        Near(new(0, 1, 1), mira.Transform.Position);
        Assert.Same(table.Transform, mira.Transform.Parent);
    });

    [Fact]
    public void Undo_keeps_quick_sets_and_handle_switches() => Run(() =>
    {
        var mira = AddActor();
        var rest = JointRotations(mira);
        Play("walking", actors: mira);
        mira.quickSelects[0] = new() { ID = 0, IkfkName = { "ikLeftHand" } };
        mira.quickDisplays[0] = new() { ID = 0, IkfkName = { "ikRightHand" } };
        mira.isShowFK = false;

        Step(OperType.Last);
        AssertSamePose(rest, mira);
        Assert.Equal(["ikLeftHand"], mira.quickSelects[0].IkfkName);
        Assert.Equal(["ikRightHand"], mira.quickDisplays[0].IkfkName);
        Assert.False(mira.isShowFK);
    });
}
