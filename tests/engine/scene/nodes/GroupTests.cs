/*
 * Checks how nodes are put into groups, locked with them, copied, aligned and released again. Each
 * test builds its scene inside Run, either with direct calls through the local helpers or with
 * EditGroup messages that act on the current selection. Frames lets the scene advance before
 * results are read, so a step that depends on a sent message has to come after it. Groups made by
 * the Group helper are not selected by it, so tests that go on with messages select their target
 * first.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using VuVOD;
using Xunit;

namespace Tovix.Tests;

public sealed class GroupTests : FigureTest
{
    /// <summary>
    /// Fills the group by direct calls, so neither the selection nor the EditGroup command takes
    /// part. Called without members it yields an empty group, which the naming test relies on.
    /// </summary>
    static ArchiveGroup Group(params ArchiveBase[] members)
    {
        var group = Node<ArchiveGroup>(AssetsCom.Get.AddGroup());
        foreach (var member in members) group.AddToGroup(member);
        return group;
    }

    static ArchiveBase AddLocator(float x, float y = 0, float z = 0)
    {
        var locator = AssetsCom.Get.AddLocator()!;
        locator.Transform.Position = new(x, y, z);
        return locator.Get<ArchiveBase>()!;
    }

    /// <summary>
    /// Removes the node through the registry rather than the DelObject command, then advances the
    /// scene so that callers see the result of the destruction.
    /// </summary>
    static void Delete(ArchiveBase node)
    {
        Ring.Get.RemoveGoEntity(node.index, destroy: true);
        Frames();
    }

    [Fact]
    public void Nesting_is_limited_so_that_the_file_stays_readable() => Run(() =>
    {
        Send(Method.SelectObject, new SelectObject { Object = AddProp("pro/ball").index });
        // A new group becomes the selection, so each message wraps the previous group and nests
        // one level deeper. Of 110 attempts only 30 to 60 may succeed; the range leaves the exact
        // limit open.
        for (var i = 0; i < 110; i++) Send(Method.EditGroup, new EditGroup());
        Frames();
        var groupCount = All<ArchiveGroup>().Count();
        Assert.InRange(groupCount, 30, 60);
        Save(File());
        Load(File());
        // Confirms that the scene really came from the saved file before the group count is
        // compared.
        Assert.Equal(SceneSource.File, ArchiveCom.Get.lastLoad);
        Assert.Equal(groupCount, All<ArchiveGroup>().Count());
    });

    [Fact]
    public void A_node_can_be_picked_only_while_neither_it_nor_a_group_above_it_is_locked() => Run(() =>
    {
        var locked = AddProp("pro/ball");
        var free = AddActor();
        var removed = AddProp("pro/cup");
        locked.SetIsLock(true);
        var group = Group(locked, free, removed);
        group.SetIsLock(true);
        // Clearing the member's own lock after the group was locked must not free it, because the
        // lock of the group above still counts.
        free.SetIsLock(false);
        Assert.Equal([false, false, false], Pickable());
        GroupCom.Detach(removed);
        Assert.Equal([false, false, true], Pickable());
        // With the group open, only the node's own lock matters: the first stays shut, while the
        // other two can be picked.
        group.SetIsLock(false);
        Assert.Equal([false, true, true], Pickable());
        group.SetIsLock(true);
        // Dissolving a group that is still locked must lift its lock from the members, yet leave
        // the first node's own lock in force.
        group.RemoveGroup();
        Assert.Equal([false, true, true], Pickable());

        bool[] Pickable() => [.. ((ArchiveBase[])[locked, free, removed]).Select(CanBePicked)];

        // One enabled collider anywhere below the node is enough to count as pickable, so a locked
        // node must have them all disabled.
        static bool CanBePicked(ArchiveBase node) => node.Object.AllBelow<Collider>().Any(static collider => collider.Enabled);
    });

    [Fact]
    public void A_locked_node_stays_locked_when_its_grouping_is_undone_and_redone() => Run(() =>
    {
        var locked = AddProp("pro/ball");
        locked.SetIsLock(true);
        Send(Method.SelectObject, new SelectObject { Object = locked.index });
        Frames(5);
        Send(Method.EditGroup, new EditGroup());
        Frames(5);
        Undo();
        Assert.Empty(All<ArchiveGroup>());
        Redo();
        // Single also proves that redo brings back exactly one group. The collider check that
        // follows shows that the member's own lock survived the regrouping.
        Assert.Same(All<ArchiveGroup>().Single(), locked.ParentNode);
        Assert.DoesNotContain(locked.Object.AllBelow<Collider>(), static collider => collider.Enabled);
    });

    [Fact]
    public void Grouping_a_member_does_not_free_it_from_its_locked_group() => Run(() =>
    {
        var ball = AddProp("pro/ball");
        var group = Group(ball);
        group.SetIsLock(true);
        Select(ball);
        SendByPerson(Method.EditGroup, new EditGroup());
        Frames(2);
        Assert.Same(group, ball.ParentNode);
        // With the group itself selected too, an outer group may be made around it. That gives two
        // groups in total, while the ball remains a member of the inner, locked one.
        ObjSelectCom.Get.ClearAndAddSelectEntitys([group, ball]);
        SendByPerson(Method.EditGroup, new EditGroup());
        Frames(2);
        Assert.Equal((group, 2), (ball.ParentNode, All<ArchiveGroup>().Count()));
    });

    [Fact]
    public void The_members_of_a_locked_group_cannot_be_picked_after_its_end_was_undone() => Run(() =>
    {
        var ball = AddProp("pro/ball");
        var group = Group(ball);
        group.SetIsLock(true);
        Select(group);
        Send(Method.EditGroup, new EditGroup { OperType = EditGroup.Types.OperType.Remove });
        Frames(5);
        // Checks the state in between, so that the final assertion can only hold if undo disables
        // the colliders again.
        Assert.Contains(ball.Object.AllBelow<Collider>(), static collider => collider.Enabled);
        Undo();
        Assert.DoesNotContain(ball.Object.AllBelow<Collider>(), static collider => collider.Enabled);
    });

    [Fact]
    public void What_lies_in_a_selected_node_stays_there_when_everything_is_grouped_again() => Run(() =>
    {
        var table = AddProp("pro/table");
        var book = AddProp("pro/book");
        // The book hangs on the table without any group. Select-all covers both, but only the
        // topmost selected nodes may move, which gives the chain outer, inner, table, book.
        book.Transform.SetParent(table.Transform);
        GroupAll();
        var inner = All<ArchiveGroup>().Single();
        GroupAll();
        var outer = All<ArchiveGroup>().Single(group => group != inner);
        Assert.Contains(inner, outer.members);
        Assert.Contains(table, inner.members);
        Assert.Same(inner, table.ParentNode);
        Assert.Same(table, book.ParentNode);

        static void GroupAll()
        {
            Send(Method.SelectAllObj);
            Frames();
            Send(Method.EditGroup, new EditGroup());
            Frames();
        }
    });

    [Fact]
    public void A_group_is_named_with_the_lowest_free_number() => Run(() =>
    {
        var groups = new[] { Group(), Group(), Group() };
        Assert.Equal(["组0", "组1", "组2"], groups.Select(static g => g.Object.Name));
        // Leaves a gap at 1 while 0 and 2 are taken, so the next group must fill the gap instead
        // of becoming number 3.
        Delete(groups[1]);
        Assert.Equal("组1", Group().Object.Name);
    });

    [Fact]
    public void Deleting_a_group_deletes_its_members_but_dissolving_it_does_not() => Run(() =>
    {
        var inside = AddLocator(1);
        var moved = AddLocator(2);
        var free = AddLocator(3);
        var deleted = Group(inside, moved);
        // Leaves the group by a plain change of parent, not through GroupCom.Detach, so deletion
        // has to go by what the group holds at that moment.
        moved.Transform.SetParent(null);
        var dissolved = Group(free);
        // Carries the member from 3 to 8 along x. Dissolving must then keep that world position,
        // and not fall back to 3.
        dissolved.Transform.Position = new(5, 0, 0);
        dissolved.RemoveGroup();
        Delete(deleted);
        Assert.False(inside.Alive());
        Assert.Null(Ring.Get.GetGoEntity(inside.index));
        Assert.True(moved.Alive());
        Assert.True(free.Alive() && free.Transform.Parent == null);
        Near(new(8, 0, 0), free.Transform.Position);
    });

    [Fact]
    public void Pivot_edits_leave_the_members_in_place_and_aligning_moves_them() => Run(() =>
    {
        var a = AddLocator(0, 1);
        var b = AddLocator(2, 5);
        var deleted = AddLocator(9);
        var group = Group(a, b, deleted);
        Delete(deleted);
        // The pivot moves to the middle of the remaining members: (0, 1) and (2, 5) give (1, 3).
        // The deleted locator at x = 9 would pull it away if it were still counted.
        group.ResetAxis();
        Near(new(1, 3, 0), group.Transform.Position);
        Near(new(2, 5, 0), b.Transform.Position);

        DragPivot(group.Transform, Vector3.One);
        Near(new(2, 5, 0), b.Transform.Position);

        // Unlike the pivot edits, this moves members: b drops from height 5 to 1, the height of a,
        // and keeps its x of 2.
        group.ResetAlignY();
        Near(new(2, 1, 0), b.Transform.Position);
    });

    [Fact]
    public void The_selection_is_grouped_under_its_parent_and_can_be_copied_and_dissolved() => Run(() =>
    {
        var parent = AddLocator(0, 4).Transform;
        var chair = AddProp("pro/chair", new(1, 0, 0));
        var ball = AddProp("pro/ball", new(3, 0, 0));
        chair.Transform.SetParent(parent);
        ball.Transform.SetParent(parent);
        ObjSelectCom.Get.ClearAndAddSelectEntity(chair.Transform, ObjType.Prop, startOpt: true);
        Send(Method.EditGroup, new EditGroup());
        Frames();
        var group = All<ArchiveGroup>().Single();
        // The new group takes the place of the chair under the common parent. The ball has the
        // same parent but was not selected, so it stays out.
        Assert.Same(parent, group.Transform.Parent);
        Assert.Equal([chair], group.members);
        Near(new(1, 0, 0), chair.Transform.Position);
        Assert.Equal(group.index, Ring.Get.GetGoEntity<SelectedTarget>()!.id);

        group.AddToGroup(ball);
        // Shifts both members by one, from 1 and 3 to 2 and 4. The copy must show these current
        // positions, and its two props bring the total to four.
        group.Transform.Position += Vector3.UnitX;
        var copy = GroupCom.Get.CopyGroup(group.index)!;
        Assert.NotEqual(group.Object.Name, copy.Object.Name);
        Assert.Equal([2, 4], copy.Get<ArchiveGroup>()!.members.Select(static m => MathF.Round(m.Transform.Position.X)));
        Assert.Equal(4, All<ArchiveProp>().Count());

        // Acts on the selection, which must still be the first group and not its copy. The chair
        // returns to the original parent, and the copy is the one group left.
        Send(Method.EditGroup, new EditGroup { OperType = EditGroup.Types.OperType.Remove });
        Frames();
        Assert.Same(parent, chair.Transform.Parent);
        Assert.Single(All<ArchiveGroup>());
    });

    [Theory]
    [InlineData(SetSelectionMode.Types.SelectionMode.Single), InlineData(SetSelectionMode.Types.SelectionMode.Multi)]
    public void A_figure_is_grouped_by_its_hand_unless_something_else_is_selected(SetSelectionMode.Types.SelectionMode mode) => Run(() =>
    {
        var figure = AddActor();
        var chair = AddProp("pro/chair");
        Send(Method.SetSelectionMode, new SetSelectionMode { Mode = mode });
        Select(figure);
        var hand = figure.rig.GetIK(IKtype.LeftHand)!.GetControl();
        // Selects the hand control after the figure. In multi mode the hand remains the selected
        // item after grouping, in single mode the new group replaces it.
        ObjSelectCom.Get.OnOptSelect(hand, ObjType.IK, null, updatePos: true, is3DSelected: true);
        Send(Method.EditGroup, new EditGroup());
        Frames();
        var group = All<ArchiveGroup>().Single();
        Assert.Equal([figure], group.members);
        var isMulti = mode == SetSelectionMode.Types.SelectionMode.Multi;
        Assert.Same(isMulti ? hand : group.Transform, ObjSelectCom.Get.Selected.Single().transform);

        ObjSelectCom.Get.ClearAndAddSelectEntitys([chair]);
        // Now a hand is selected next to a chair. The chair alone is grouped, because a hand
        // stands for its figure only when nothing else is selected.
        ObjSelectCom.Get.AddSelectEntitys([ObjSelectCom.Get.ItemOf(hand, ObjType.IK)]);
        Send(Method.EditGroup, new EditGroup());
        // A message without a mode carries the enum's zero value, so both rows of the theory end
        // in the same mode.
        Send(Method.SetSelectionMode, new SetSelectionMode());
        Frames();
        Assert.Equal([chair], All<ArchiveGroup>().Single(other => other != group).members);
    });

    [Fact]
    public void A_group_can_also_be_dissolved_in_multi_selection() => Run(() =>
    {
        Group(AddProp("pro/chair"));
        Send(Method.SetSelectionMode, new SetSelectionMode { Mode = SetSelectionMode.Types.SelectionMode.Multi });
        Select(All<ArchiveGroup>().Single());
        Send(Method.EditGroup, new EditGroup { OperType = EditGroup.Types.OperType.Remove });
        Send(Method.SetSelectionMode, new SetSelectionMode());
        Frames();
        Assert.Empty(All<ArchiveGroup>());
    });
}
