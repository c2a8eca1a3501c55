using System.Numerics;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class PoseUndoTests : FigureTest
{
    [Fact]
    public void Binding_to_a_parent_and_the_poses_before_it_are_undone_one_by_one() => Run(() =>
    {
        var table = AddProp("pro/table", new(3, 0, 0));
        table.Transform.Euler = new(0, 90, 0);
        table.Transform.LocalScale = new(2);
        var mira = AddActor(at: new(0, 0, 1));
        var rest = JointRotations(mira);
        Play("walking", actors: mira);
        var walking = JointRotations(mira);
        Select(mira);
        Send(Method.EditCurSelectNodes, new EditCurSelectNodes
        {
            OperType = EditCurSelectNodes.Types.OperType.BindParent,
            OptValue = table.index,
        });
        Frames(2);

        Undo();
        AssertSamePose(walking, mira);
        Assert.Null(mira.Transform.Parent);
        Near(new(0, 0, 1), mira.Transform.Position);
        Near(Vector3.One, mira.Transform.WorldScale);
        Undo();
        AssertSamePose(rest, mira);

        Redo();
        Redo();
        AssertSamePose(walking, mira);
        Near(new(0, 0, 1), mira.Transform.Position);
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

        Undo();
        AssertSamePose(rest, mira);
        Assert.Equal(["ikLeftHand"], mira.quickSelects[0].IkfkName);
        Assert.Equal(["ikRightHand"], mira.quickDisplays[0].IkfkName);
        Assert.False(mira.isShowFK);
    });
}
