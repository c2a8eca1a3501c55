/*
 * Checks constraints, by which one object follows others, and attachments, which hang a prop on a
 * figure's bone. Both are set up by requests and kept as nodes of their own, ArchiveConstraint and
 * ArchiveAdsorb, which the tests count to see that empty ones disappear. A test usually ties
 * objects, moves the source, steps frames and compares the follower with a place worked out
 * beforehand. Several then save and load, and must look up their objects again before going on.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Xunit;
using static Tovix3.EditConstraintNode.Types;

namespace Tovix.Tests;

/// <summary>Objects that follow others, and objects on figures' bones.</summary>
public sealed class TieTests : FigureTest
{
    static ConstraintCom Ties => ConstraintCom.Get;

    /// <summary>
    /// The meaning of value depends on the operation: AddSlider gets the index of a source node,
    /// and ChangeSlider gets a position in the slider list.
    /// </summary>
    static void Edit(ArchiveBase target, ConstraintType type, OperType oper, ConstraintNode? node = null, float value = 0, bool isOn = false)
    {
        Send(Method.EditConstraintNode, new EditConstraintNode { TargetIndex = target.index, CstType = type, OperType = oper, Node = node, OptValue = value, OptBool = isOn });
        Frames(2);
    }

    /// <summary>
    /// Each source starts with the full weight of 100. Which of them keeps it is decided by the
    /// operation that the node is sent with.
    /// </summary>
    static ConstraintNode Follow(ConstraintType type, params ArchiveBase[] sources) =>
        new() { IsOn = true, CstType = type, Sliders = { sources.Select(static s => new ConstraintSlider { CstIndex = s.index, Value = 100 }) } };

    static ArchiveBase Point(Vector3 at)
    {
        var point = AssetsCom.Get.AddLocator()!;
        point.Transform.Position = at;
        return point.Get<ArchiveBase>()!;
    }

    // As if it hung on the source: nothing jumps when it is tied, and a turn of the source leads it around.
    [Fact]
    public void A_child_stays_where_it_is_as_its_parent_sees_it() => Run(() =>
    {
        var (child, parent) = (Point(new(2, 1, 0)), Point(new(1, 0, 0)));
        parent.Transform.Euler = new(10, 30, 0);
        child.Transform.Euler = new(0, 50, 20);
        Edit(child, ConstraintType.CstParent, OperType.AddSlider, Follow(ConstraintType.CstParent, parent), parent.index);
        Near(new(2, 1, 0), child.Transform.Position);
        // Records the child's place and turn as the parent sees them. These two must stay the same
        // while the parent turns, although the world values change.
        var (place, turn) = (parent.Transform.ToLocal(child.Transform.Position), Quaternion.Inverse(parent.Transform.Rotation) * child.Transform.Rotation);
        parent.Transform.Euler = new(40, 130, 60);
        Frames(2);
        Near(place, parent.Transform.ToLocal(child.Transform.Position));
        Assert.True(Maths.Angle(turn, Quaternion.Inverse(parent.Transform.Rotation) * child.Transform.Rotation) < 0.01f);

        // Placed anew in edit mode, and kept by the file.
        Edit(child, ConstraintType.CstParent, OperType.SetIsEdit, isOn: true);
        // In edit mode the tie must not pull the child back. Leaving the mode takes the new place
        // as the offset to keep.
        child.Transform.Position = new(5, 5, 5);
        Frames(2);
        Near(new(5, 5, 5), child.Transform.Position);
        Edit(child, ConstraintType.CstParent, OperType.SetIsEdit, isOn: false);
        Near(new(5, 5, 5), child.Transform.Position);
        place = parent.Transform.ToLocal(child.Transform.Position);
        (child.Object.Name, parent.Object.Name) = ("child", "parent");
        Save(File("tie"));
        Load(File("tie"));
        (child, parent) = (Named("child"), Named("parent"));
        // Turning the parent after the load forces the tie to act, so a child that had merely been
        // saved in the right place would fail.
        parent.Transform.Euler = new(0, 10, 0);
        Frames(2);
        Near(place, parent.Transform.ToLocal(child.Transform.Position));
        Assert.Equal(child.index, All<ArchiveConstraint>().Single().targetIndex);
    });

    [Fact]
    public void A_position_keeps_its_distance_from_the_mean() => Run(() =>
    {
        var (target, a, b) = (Point(new(5, 0, 0)), Point(default), Point(new(2, 0, 0)));
        // The sources at X = 0 and X = 2 have their mean at X = 1, so the target at X = 5 keeps a
        // distance of 4.
        Edit(target, ConstraintType.CstPos, OperType.SetWeight, Follow(ConstraintType.CstPos, a, b));
        Near(new(5, 0, 0), target.Transform.Position);
        b.Transform.Position = new(4, 0, 2);
        Frames(2);
        // The second source now stands at (4, 0, 2), which moves the mean to (2, 0, 1). Adding the
        // distance of 4 along X gives (6, 0, 1).
        Near(new(6, 0, 1), target.Transform.Position);
        Ties.SetConstraintForbidden(target.Transform, ChannelAxis.MoveX, true);
        // GetFreeze is false for the forbidden axis and true for one that the constraint still
        // drives.
        Assert.False(All<ArchiveConstraint>().Single().GetFreeze(ChannelAxis.MoveX));
        Assert.True(All<ArchiveConstraint>().Single().GetFreeze(ChannelAxis.MoveY));
    });

    [Fact]
    public void The_newest_source_leads_and_whoever_goes_is_forgotten() => Run(() =>
    {
        var (target, a, b, c) = (Point(default), Point(Vector3.UnitX), Point(Vector3.UnitY), Point(Vector3.UnitZ));
        // Merely asking must not create a constraint: the answer has no node and the scene stays
        // empty.
        Edit(target, ConstraintType.CstRot, OperType.GetData);
        Assert.Null(WaitFor<EditConstraintNode>(Method.EditConstraintNode).Node);
        Assert.Empty(All<ArchiveConstraint>());
        Edit(target, ConstraintType.CstParent, OperType.AddSlider, Follow(ConstraintType.CstParent, a, b, c), c.index);
        // All three were sent with 100, but the source named in the request takes the lead and the
        // others drop to 0.
        Assert.Equal([0, 0, 100], Weights());
        // The value 1 is a place in the list, so the second source, b, takes over.
        Edit(target, ConstraintType.CstParent, OperType.ChangeSlider, Ties.GetConstraint(target.index, ConstraintType.CstParent), 1);
        Assert.Equal([0, 100, 0], Weights());
        // The middle one goes: weights must not slip to their neighbours' sources.
        Ties.CheckDeleteTarget(a.index);
        // With a gone, b moves from place 1 to place 0 and must bring its weight of 100 along.
        Assert.Equal([100, 0], Weights());
        // The running component has to list the same sources in the same order as the stored
        // sliders.
        Assert.Equal([b.Transform, c.Transform], target.Get<ParentConstraint>()!.Sources.Select(static s => s.Target));

        float[] Weights() => [.. Ties.GetConstraint(target.index, ConstraintType.CstParent)!.Sliders.Select(static s => s.Value)];
    });

    [Fact]
    public void Empty_ties_go_each_for_itself_and_nobody_follows_its_follower() => Run(() =>
    {
        var (a, b, source) = (Point(default), Point(Vector3.UnitX), Point(Vector3.UnitY));
        Edit(a, ConstraintType.CstParent, OperType.AddSlider, Follow(ConstraintType.CstParent, source), source.index);
        Edit(b, ConstraintType.CstParent, OperType.AddSlider, Follow(ConstraintType.CstParent, source), source.index);
        Assert.Equal(2, All<ArchiveConstraint>().Count());
        // Both ties lose their only source at once, and each must be removed, together with its
        // component on the follower.
        Ties.CheckDeleteTarget(source.index);
        Frames(10);
        Assert.Empty(All<ArchiveConstraint>());
        Assert.Null(a.Get<ParentConstraint>());

        Edit(a, ConstraintType.CstParent, OperType.AddSlider, Follow(ConstraintType.CstParent, b), b.index);
        // This would close a circle. The newer tie wins: only the one that has b as its target is
        // left.
        Edit(b, ConstraintType.CstParent, OperType.AddSlider, Follow(ConstraintType.CstParent, a), a.index);
        Frames(10);
        Assert.Equal(b.index, All<ArchiveConstraint>().Single().targetIndex);
    });

    /// <summary>
    /// The channel may be forbidden before the tie exists or after, and both orders must give the
    /// same result.
    /// </summary>
    [Theory]
    [InlineData(ConstraintType.CstPos, true)]
    [InlineData(ConstraintType.CstPos, false)]
    [InlineData(ConstraintType.CstParent, true)]
    public void A_forbidden_channel_is_not_driven_before_or_after_a_reload(ConstraintType type, bool isForbiddenFirst) => Run(() =>
    {
        var chair = AddProp("pro/chair", name: "chair");
        var ball = AddProp("pro/ball", name: "ball");
        // The constraint of a child must not be mistaken for the chair's own.
        var child = Point(default);
        child.Transform.SetParent(chair.Transform);
        Edit(child, ConstraintType.CstRot, OperType.AddSlider, Follow(ConstraintType.CstRot, ball), ball.index);
        if (isForbiddenFirst) ForbidMoveY();
        Edit(chair, type, OperType.AddSlider, Follow(type, ball), ball.index);
        if (!isForbiddenFirst) ForbidMoveY();

        ball.Transform.Position = new(1, 2, 3);
        Frames(2);
        // Chair and ball started at the same place, so the chair takes over X and Z exactly while
        // Y stays at 0.
        Near(new(1, 0, 3), chair.Transform.Position);
        SaveAndReload();
        // Moving the ball to new values after the reload shows that both the tie and the ban on Y
        // were kept in the file.
        Named("ball").Transform.Position = new(4, 5, 6);
        Frames(2);
        Near(new(4, 0, 6), Named("chair").Transform.Position);

        void ForbidMoveY()
        {
            Select(chair);
            Send(Method.EditChannelBoxNode, new EditChannelBoxNode
            {
                OperType = EditChannelBoxNode.Types.OperType.SetForbidden,
                CAxis = ChannelAxis.MoveY,
                OptBool = true,
            });
            Frames();
        }
    });

    /// <summary>
    /// Adding needs an actor and a bone. Selecting and deleting pass no actor, so Info stays null
    /// and the entry is named by its index.
    /// </summary>
    static void Hold(ArchiveBase prop, SetAdsorbNode.Types.OperType oper, ArchiveActor? actor = null, BonePath bone = default, int index = 0)
    {
        Send(Method.SetAdsorbNode, new SetAdsorbNode
        {
            OperType = oper,
            PropIndex = prop.index,
            Index = index,
            Info = actor == null ? null : new() { ActorIndex = actor.index, Path = bone.ToString(), Name = bone.ToString() },
        });
        Frames(2);
    }

    [Fact]
    public void Each_bone_remembers_where_the_object_was() => Run(() =>
    {
        var (mira, ball) = (AddActor(), AddProp("pro/ball"));
        Hold(ball, SetAdsorbNode.Types.OperType.Add, mira, BonePath.LeftHand);
        Near(Bone(mira, BonePath.LeftHand).Position, ball.Transform.Position);
        ball.Transform.LocalPosition = new(0.1f, 0, 0);
        Hold(ball, SetAdsorbNode.Types.OperType.Add, mira, BonePath.Head);
        ball.Transform.LocalPosition = new(0, 0.3f, 0);
        var node = Ask(Method.GetAdsorbNode, new GetAdsorbNode { PropIndex = ball.index }).Node;
        // Adding the head keeps the entry of the hand but switches it off, so that one entry is on
        // at a time.
        Assert.Equal([false, true], node.Infos.Select(static i => i.IsOn));
        // The entry is addressed by its own Index value, not by its position in the list.
        Hold(ball, SetAdsorbNode.Types.OperType.Select, index: node.Infos[0].Index);
        Assert.Same(Bone(mira, BonePath.LeftHand), ball.Transform.Parent);
        // The offset given on the hand must return, although the ball has since had another one on
        // the head.
        Near(new(0.1f, 0, 0), ball.Transform.LocalPosition);
        ball.Transform.LocalPosition = new(0.2f, 0, 0);   // nobody but the file asks for it now

        Save(File("held"));
        Load(File("held"));
        (mira, ball) = (All<ArchiveActor>().Single(), All<ArchiveProp>().Single());
        Assert.Same(Bone(mira, BonePath.LeftHand), ball.Transform.Parent);
        Near(new(0.2f, 0, 0), ball.Transform.LocalPosition);
        Hold(ball, SetAdsorbNode.Types.OperType.Add, mira, BonePath.RightHand);
        var ids = AdsorbCom.Get.GetAdsorb(ball.index)!.Infos.Select(static i => i.Index).ToArray();
        // An entry added after loading must not reuse an index that came from the file.
        Assert.Equal(3, ids.Distinct().Count());

        // The indices were copied to an array beforehand, so deleting entries doesn't disturb the
        // loop. With the last entry gone the ball hangs on nothing and the attachment node
        // disappears.
        foreach (var id in ids) Hold(ball, SetAdsorbNode.Types.OperType.Del, index: id);
        Assert.Null(ball.Transform.Parent);
        Assert.Empty(All<ArchiveAdsorb>());
        Assert.Empty(Ask(Method.GetAdsorbNode, new GetAdsorbNode { PropIndex = ball.index }).Node.Infos);
    });
}
