/*
 * Checks how objects follow others through constraints and how props stay attached to bones, also
 * across undo, copying, saving and reloading. Most tests build a small scene with AddLocator,
 * AddProp or AddActor, issue commands through Edit or SendAdsorb, and then compare transforms or
 * the stored archive nodes. Follow builds the list of sources that Edit sends. Frames have to pass
 * between moving a source and reading its follower, and objects are looked up again with Named or
 * All after a load.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Xunit;
using static Tovix3.EditConstraintNode.Types;
using Edits = Tovix3.EditCurSelectNodes.Types.OperType;

namespace Tovix.Tests;

/// <summary>Constraints, and objects attached to figures' bones.</summary>
public sealed class ConstraintTests : FigureTest
{
    /// <summary>
    /// Sends one constraint command and steps two frames, so that its effect can be read on return.
    /// The meaning of value depends on the operation: AddSlider callers pass the object index of a
    /// source, while ChangeSlider takes a position in the slider list.
    /// </summary>
    static void Edit(ArchiveBase target, ConstraintType type, OperType operation, ConstraintNode? node = null,
        float value = 0, bool isOn = false)
    {
        Send(Method.EditConstraintNode, new EditConstraintNode
        {
            TargetIndex = target.index,
            CstType = type,
            OperType = operation,
            Node = node,
            OptValue = value,
            OptBool = isOn,
        });
        Frames(2);
    }

    /// <summary>
    /// Gives every source a weight of 100. The inner braces call Add on the existing Sliders
    /// collection with the whole sequence; nothing is assigned to the property.
    /// </summary>
    static ConstraintNode Follow(params ArchiveBase[] sources) => new()
    {
        IsOn = true,
        Sliders = { sources.Select(static s => new ConstraintSlider { CstIndex = s.index, Value = 100 }) },
    };

    /// <summary>
    /// Returns the archive node rather than the scene object, because commands address their
    /// targets and sources by the node's index.
    /// </summary>
    static ArchiveBase AddLocator(Vector3 position)
    {
        var locator = AssetsCom.Get.AddLocator()!;
        locator.Transform.Position = position;
        return locator.Get<ArchiveBase>()!;
    }

    // The target behaves like a child: it does not jump when constrained, and it orbits when the source rotates.
    [Fact]
    public void What_a_figure_holds_is_hidden_and_shown_with_it() => Run(() =>
    {
        OpenLibrary();
        var figure = AddActor();
        // The pose brings the openbook prop with it, so hiding the figure has to cover props of
        // the pose as well as attached ones.
        Play("reading", actors: figure);
        var sword = AddProp("pro/handheld/sword");
        AttachTo(sword, figure, BonePath.LeftHand);
        var umbrella = AddProp("pro/handheld/umbrella");
        AttachTo(umbrella, figure, BonePath.LeftHand);
        // The umbrella is hidden on its own before the figure is. Undoing the figure's hide may
        // therefore bring back only the book and the sword.
        Show(umbrella, false);
        Show(figure, false);
        AssertSeen();
        Undo();
        AssertSeen("openbook", "sword");
        Redo();
        AssertSeen();
        SaveAndReload();
        AssertSeen();
        figure = All<ArchiveActor>().Single();
        Select(figure);
        Send(Method.CopyObject, new CopyObject { OperType = CopyObject.Types.OperType.CopySelf });
        Frames(5);
        AssertSeen();
        // The copy was made from a hidden figure, so both have to be shown. That yields two books
        // and two swords, while both umbrellas stay hidden through their own state.
        foreach (var copy in All<ArchiveActor>().ToArray()) Show(copy, true);
        AssertSeen("openbook", "openbook", "sword", "sword");

        static void Show(ArchiveBase node, bool isOn)
        {
            Select(node);
            Send(Method.EditCurSelectNodes, new EditCurSelectNodes { OperType = Edits.SetActive, OptBool = isOn });
            Frames(3);
        }

        // The visible ids are sorted but not made distinct, so expected ids must be given in
        // sorted order, with one entry for each visible prop.
        static void AssertSeen(params string[] props) =>
            Assert.Equal(props, All<ArchiveProp>().Where(static prop => prop.Object.ActiveInScene).Select(static prop => prop.id).Order());
    });

    [Fact]
    public void A_parent_constraint_keeps_the_offset_in_the_space_of_its_source() => Run(() =>
    {
        var child = AddLocator(new(2, 1, 0));
        var parent = AddLocator(new(1, 0, 0));
        // Both objects are turned before the constraint is made, so an offset kept in world axes
        // instead of the parent's own would fail below.
        parent.Transform.Euler = new(10, 30, 0);
        child.Transform.Euler = new(0, 50, 20);
        Edit(child, ConstraintType.CstParent, OperType.AddSlider, Follow(parent), parent.index);
        Near(new(2, 1, 0), child.Transform.Position);
        // Position and rotation are both expressed relative to the parent. These two values must
        // stay constant however the parent turns, which is what being its child would give.
        var offset = parent.Transform.ToLocal(child.Transform.Position);
        var rotationOffset = Quaternion.Inverse(parent.Transform.Rotation) * child.Transform.Rotation;
        parent.Transform.Euler = new(40, 130, 60);
        Frames(2);
        Near(offset, parent.Transform.ToLocal(child.Transform.Position));
        Assert.True(Maths.Angle(rotationOffset, Quaternion.Inverse(parent.Transform.Rotation) * child.Transform.Rotation) < 0.01f);

        // An offset set in edit mode survives save and load.
        Edit(child, ConstraintType.CstParent, OperType.SetIsEdit, isOn: true);
        // With edit mode on, the constraint must not pull the child back. Leaving edit mode has to
        // adopt the place it was moved to as the new offset, so the child stays at (5, 5, 5).
        child.Transform.Position = new(5, 5, 5);
        Frames(2);
        Near(new(5, 5, 5), child.Transform.Position);
        Edit(child, ConstraintType.CstParent, OperType.SetIsEdit, isOn: false);
        Near(new(5, 5, 5), child.Transform.Position);
        offset = parent.Transform.ToLocal(child.Transform.Position);
        child.Object.Name = "child";
        parent.Object.Name = "parent";
        Save(File("constraint"));
        Load(File("constraint"));
        child = Named("child");
        parent = Named("parent");
        // Turning the reloaded parent forces a new pose. The check can then pass only if the
        // offset itself was stored, not just the child's last position.
        parent.Transform.Euler = new(0, 10, 0);
        Frames(2);
        Near(offset, parent.Transform.ToLocal(child.Transform.Position));
        Assert.Equal(child.index, All<ArchiveConstraint>().Single().targetIndex);
    });

    [Fact]
    public void A_position_constraint_keeps_its_offset_from_the_mean_of_the_sources() => Run(() =>
    {
        var target = AddLocator(new(5, 0, 0));
        var a = AddLocator(default);
        var b = AddLocator(new(2, 0, 0));
        // The sources' mean is (1, 0, 0), so the target at (5, 0, 0) gets the offset (4, 0, 0).
        // Moving b to (4, 0, 2) shifts the mean to (2, 0, 1), and adding the offset gives (6, 0,
        // 1).
        Edit(target, ConstraintType.CstPos, OperType.SetWeight, Follow(a, b));
        Near(new(5, 0, 0), target.Transform.Position);
        b.Transform.Position = new(4, 0, 2);
        Frames(2);
        Near(new(6, 0, 1), target.Transform.Position);
        ConstraintCom.Get.SetConstraintForbidden(target.Transform, ChannelAxis.MoveX, true);
        // GetFreeze answers in the opposite sense to the forbidden flag: false for the forbidden
        // channel, true for one that the constraint still drives.
        Assert.False(All<ArchiveConstraint>().Single().GetFreeze(ChannelAxis.MoveX));
        Assert.True(All<ArchiveConstraint>().Single().GetFreeze(ChannelAxis.MoveY));
    });

    [Fact]
    public void A_new_source_gets_the_full_weight_and_a_deleted_one_is_removed() => Run(() =>
    {
        var target = AddLocator(default);
        var a = AddLocator(Vector3.UnitX);
        var b = AddLocator(Vector3.UnitY);
        var c = AddLocator(Vector3.UnitZ);
        // Asking about a constraint that does not exist must answer with a null Node and must not
        // create an archive node as a side effect.
        Edit(target, ConstraintType.CstRot, OperType.GetData);
        Assert.Null(WaitFor<EditConstraintNode>(Method.EditConstraintNode).Node);
        Assert.Empty(All<ArchiveConstraint>());
        // Follow sends 100 for all three, but passing the index of c makes it the new source: it
        // keeps 100 and the other two drop to 0.
        Edit(target, ConstraintType.CstParent, OperType.AddSlider, Follow(a, b, c), c.index);
        Assert.Equal([0, 0, 100], Weights());
        // The current record is sent back with 1, the list position of b, so the full weight moves
        // from c to b.
        Edit(target, ConstraintType.CstParent, OperType.ChangeSlider, ParentRecord(), 1);
        Assert.Equal([0, 100, 0], Weights());
        // After a source is removed, the remaining weights must stay with their own sources.
        ConstraintCom.Get.CheckDeleteTarget(a.index);
        Assert.Equal([100, 0], Weights());
        Assert.Equal([b.Transform, c.Transform], target.Get<ParentConstraint>()!.Sources.Select(static s => s.Target));
        // The deleted b held the whole weight and c had 0. The last source left must take over the
        // 100, or nothing would drive the target.
        b.Delete();
        Assert.Equal([100], Weights());

        ConstraintNode ParentRecord() => ConstraintCom.Get.GetConstraint(target.index, ConstraintType.CstParent)!;
        float[] Weights() => [.. ParentRecord().Sliders.Select(static s => s.Value)];
    });

    /// <summary>
    /// Two targets share one source, so removing that source once has to empty both constraints.
    /// The archive nodes and the ParentConstraint component must all be gone after the frames have
    /// run.
    /// </summary>
    [Fact]
    public void Empty_constraint_nodes_are_removed() => Run(() =>
    {
        var a = AddLocator(default);
        var b = AddLocator(Vector3.UnitX);
        var source = AddLocator(Vector3.UnitY);
        Edit(a, ConstraintType.CstParent, OperType.AddSlider, Follow(source), source.index);
        Edit(b, ConstraintType.CstParent, OperType.AddSlider, Follow(source), source.index);
        Assert.Equal(2, All<ArchiveConstraint>().Count());
        ConstraintCom.Get.CheckDeleteTarget(source.index);
        Frames(10);
        Assert.Empty(All<ArchiveConstraint>());
        Assert.Null(a.Get<ParentConstraint>());
    });

    [Theory]
    [InlineData(2, ConstraintType.CstParent, 1), InlineData(3, ConstraintType.CstParent, 2), InlineData(4, ConstraintType.CstPos, 3)]
    [InlineData(3, ConstraintType.CstAim, 3)]   // nobody runs after another
    public void A_constraint_that_closes_a_ring_replaces_the_one_that_led_back(int objects, ConstraintType type, int remaining) => Run(() =>
    {
        ArchiveBase[] ring = [.. Enumerable.Range(0, objects).Select(static i => AddLocator(new(i, 0, 0)))];
        for (var i = 0; i < objects; i++)
        {
            // The modulo closes the ring on the last pass. With three objects, 0 follows 1, 1
            // follows 2 and 2 follows 0; the last command costs one older constraint, which leaves
            // two.
            var next = ring[(i + 1) % objects];
            Edit(ring[i], type, OperType.AddSlider, Follow(next), next.index);
        }
        Frames(10);
        Assert.Equal(remaining, All<ArchiveConstraint>().Count());
        // A count alone would also pass if the new constraint had been refused, so the last
        // object's constraint must be among the survivors.
        Assert.Contains(All<ArchiveConstraint>(), last => last.targetIndex == ring[^1].index);
    });

    [Theory]
    [InlineData(true), InlineData(false)]
    public void A_ring_through_a_member_of_a_group_is_opened_too(bool isGroupFirst) => Run(() =>
    {
        var group = AssetsCom.Get.AddGroup()!.Get<ArchiveGroup>()!;
        var member = AddLocator(Vector3.UnitX);
        member.Transform.SetParent(group.Transform);
        var other = AddLocator(Vector3.UnitZ);
        (ArchiveBase Follower, ArchiveBase Source)[] pairs = [(group, other), (other, member)];
        foreach (var (follower, source) in isGroupFirst ? pairs : pairs.Reverse())
            Edit(follower, ConstraintType.CstParent, OperType.AddSlider, Follow(source), source.index);
        member.Transform.Position += Vector3.UnitX;
        Frames(10);
        // The first ten frames let the followers settle. If the ring were still closed, the member
        // could keep drifting during the next ten, so the positions are compared exactly.
        var position = member.Transform.Position;
        Frames(10);
        Assert.Equal(position, member.Transform.Position);
        // The constraint made last is the one that stays: that of other when the group came first,
        // otherwise that of the group.
        Assert.Equal(isGroupFirst ? other.index : group.index, Assert.Single(All<ArchiveConstraint>()).targetIndex);
    });

    [Fact]
    public void The_newest_of_two_constraints_decides_after_a_reload_too() => Run(() =>
    {
        var chair = AddProp("pro/chair", name: "chair");
        var turned = AddLocator(new(3, 0, 0));
        turned.Transform.Euler = new(0, 70, 20);
        var aim = Follow(AddLocator(new(0, 0, -4)));
        Edit(chair, ConstraintType.CstAim, OperType.AddSlider, aim);
        Edit(chair, ConstraintType.CstRot, OperType.AddSlider, Follow(turned));
        // Removing the aim and adding it again makes it newer than the rotation constraint,
        // although it was created first. A reload that restored the two in their first order could
        // end in a different rotation.
        Edit(chair, ConstraintType.CstAim, OperType.RemoveSlider, new() { CstType = ConstraintType.CstAim });
        Edit(chair, ConstraintType.CstAim, OperType.AddSlider, aim);
        var rotation = chair.Transform.Rotation;
        SaveAndReload();
        Frames(3);
        Assert.True(Maths.Angle(rotation, Named("chair").Transform.Rotation) < 0.1f);
    });

    [Fact]
    public void Commands_without_a_source_are_ignored() => Run(() =>
    {
        var chair = AddProp("pro/chair");
        // An empty node names no source. Neither adding it nor changing a constraint that was
        // never made may move the chair from the origin.
        Edit(chair, ConstraintType.CstParent, OperType.AddSlider, new());
        Edit(chair, ConstraintType.CstParent, OperType.ChangeSlider, new() { IsEdit = true });
        Select(AddProp("pro/ball"));   // ends abandoned edits
        Near(default, chair.Transform.Position);
    });

    [Theory]
    [InlineData(ConstraintType.CstPos, true)]
    [InlineData(ConstraintType.CstPos, false)]
    [InlineData(ConstraintType.CstParent, true)]
    public void A_forbidden_channel_is_not_driven_before_or_after_a_reload(ConstraintType type, bool isForbiddenFirst) => Run(() =>
    {
        var chair = AddProp("pro/chair", name: "chair");
        var ball = AddProp("pro/ball", name: "ball");
        // The constraint of a child must not be mistaken for the chair's own.
        var child = AddLocator(default);
        child.Transform.SetParent(chair.Transform);
        Edit(child, ConstraintType.CstRot, OperType.AddSlider, Follow(ball), ball.index);
        // The channel is forbidden either before the constraint exists or after it, because the
        // ban has to hold in both orders.
        if (isForbiddenFirst) ForbidMoveY();
        Edit(chair, type, OperType.AddSlider, Follow(ball), ball.index);
        if (!isForbiddenFirst) ForbidMoveY();

        ball.Transform.Position = new(1, 2, 3);
        Frames(2);
        // Chair and ball both start at the origin, so there is no offset: the chair takes x and z
        // from the ball at (1, 2, 3), while y stays 0.
        Near(new(1, 0, 3), chair.Transform.Position);
        SaveAndReload();
        Named("ball").Transform.Position = new(4, 5, 6);
        Frames(2);
        Near(new(4, 0, 6), Named("chair").Transform.Position);

        void ForbidMoveY()
        {
            // The channel box command carries no target index and acts on the selection, so the
            // chair has to be selected first.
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

    [Fact]
    public void The_channel_box_of_a_group_leaves_the_constraints_of_its_members_alone() => Run(() =>
    {
        var (chair, ball) = (AddProp("pro/chair"), AddProp("pro/ball"));
        Edit(chair, ConstraintType.CstPos, OperType.AddSlider, Follow(ball), ball.index);
        // EditGroup wraps the selected chair in a new group, which is then selected itself so that
        // DeleteAllChannel is aimed at the group.
        Select(chair);
        Send(Method.EditGroup, new EditGroup());
        Frames();
        var group = All<ArchiveGroup>().Single();
        Select(group);
        Send(Method.EditChannelBoxNode, new EditChannelBoxNode { OperType = EditChannelBoxNode.Types.OperType.DeleteAllChannel });
        Frames(2);
        Assert.All(group.tranInfo.Axis, static box => Assert.Equal(ChannelBoxNode.Types.ChannelBoxState.Null, box.State));
        // The group's own channels are cleared by now, but its member must still be driven by the
        // ball.
        ball.Transform.Position = new(1, 2, 3);
        Frames(2);
        Near(new(1, 2, 3), chair.Transform.Position);
    });

    /// <summary>
    /// Sends one attachment command and steps two frames. Adding needs actor and bone; selecting
    /// and deleting address an existing binding by index and leave Info null.
    /// </summary>
    static void SendAdsorb(ArchiveBase prop, SetAdsorbNode.Types.OperType operation, ArchiveActor? actor = null,
        BonePath bone = default, int index = 0)
    {
        Send(Method.SetAdsorbNode, new SetAdsorbNode
        {
            OperType = operation,
            PropIndex = prop.index,
            Index = index,
            Info = actor == null ? null : new() { ActorIndex = actor.index, Path = bone.ToString(), Name = bone.ToString() },
        });
        Frames(2);
    }

    [Fact]
    public void Each_bone_binding_keeps_its_own_offset() => Run(() =>
    {
        var mira = AddActor();
        var ball = AddProp("pro/ball");
        // No bone has this value, so its text form is just the number. The command must be dropped
        // without leaving an empty attachment node behind.
        SendAdsorb(ball, SetAdsorbNode.Types.OperType.Add, mira, (BonePath)999);
        Assert.Empty(All<ArchiveAdsorb>());
        SendAdsorb(ball, SetAdsorbNode.Types.OperType.Add, mira, BonePath.LeftHand);
        Near(Bone(mira, BonePath.LeftHand).Position, ball.Transform.Position);
        ball.Transform.LocalPosition = new(0.1f, 0, 0);
        // Adding a second binding switches the ball to the head. The hand's offset of 0.1 has to
        // be stored at that moment, because the next line overwrites the local position.
        SendAdsorb(ball, SetAdsorbNode.Types.OperType.Add, mira, BonePath.Head);
        ball.Transform.LocalPosition = new(0, 0.3f, 0);
        var node = Ask(Method.GetAdsorbNode, new GetAdsorbNode { PropIndex = ball.index }).Node;
        Assert.Equal([false, true], node.Infos.Select(static i => i.IsOn));
        // Returning to the first binding must restore both its bone as parent and its own offset,
        // not the 0.3 set for the head.
        SendAdsorb(ball, SetAdsorbNode.Types.OperType.Select, index: node.Infos[0].Index);
        Assert.Same(Bone(mira, BonePath.LeftHand), ball.Transform.Parent);
        Near(new(0.1f, 0, 0), ball.Transform.LocalPosition);
        ball.Transform.LocalPosition = new(0.2f, 0, 0);   // only the save picks up this move

        Save(File("held"));
        Load(File("held"));
        mira = All<ArchiveActor>().Single();
        ball = All<ArchiveProp>().Single();
        Assert.Same(Bone(mira, BonePath.LeftHand), ball.Transform.Parent);
        Near(new(0.2f, 0, 0), ball.Transform.LocalPosition);
        // Ids given out after a load must not collide with the two that were loaded, since Select
        // and Del find a binding by its id.
        SendAdsorb(ball, SetAdsorbNode.Types.OperType.Add, mira, BonePath.RightHand);
        var ids = AdsorbCom.Get.GetAdsorb(ball.index)!.Infos.Select(static i => i.Index).ToArray();
        Assert.Equal(3, ids.Distinct().Count());

        foreach (var id in ids) SendAdsorb(ball, SetAdsorbNode.Types.OperType.Del, index: id);
        Assert.Null(ball.Transform.Parent);
        Assert.Empty(All<ArchiveAdsorb>());
        // With no attachment left, the query still has to answer with a node whose list is empty,
        // not with a null one.
        Assert.Empty(Ask(Method.GetAdsorbNode, new GetAdsorbNode { PropIndex = ball.index }).Node.Infos);
    });

    [Fact]
    public void What_a_hand_holds_stays_in_it_when_it_is_grouped() => Run(() =>
    {
        var mira = AddActor();
        var ball = AddProp("pro/ball");
        SendAdsorb(ball, SetAdsorbNode.Types.OperType.Add, mira, BonePath.LeftHand);
        ObjSelectCom.Get.ClearAndAddSelectEntitys([ball, AddProp("pro/chair", name: "chair")]);
        Send(Method.EditGroup, new EditGroup { OperType = EditGroup.Types.OperType.CreateBySelect });
        Frames(2);
        Assert.Single(All<ArchiveGroup>());
        SaveAndReload();
        mira = All<ArchiveActor>().Single();
        ball = All<ArchiveProp>().First(static prop => prop.Object.Name != "chair");
        // Membership and attachment are separate here: ParentNode names the group, while the ball
        // still has to move with the hand when the figure does.
        Assert.IsType<ArchiveGroup>(ball.ParentNode);
        mira.Transform.Position += Vector3.UnitX;
        Frames(2);
        Near(Bone(mira, BonePath.LeftHand).Position, ball.Transform.Position);
    });

    [Fact]
    public void A_released_object_returns_to_its_parent_even_after_a_reload() => Run(() =>
    {
        var mira = AddActor();
        var table = AddProp("pro/table", name: "table");
        var ball = AddProp("pro/ball", name: "ball");
        ball.Transform.SetParent(table.Transform);
        SendAdsorb(ball, SetAdsorbNode.Types.OperType.Add, mira, BonePath.LeftHand);
        SaveAndReload();
        // The second round saves a scene that was itself loaded, so the remembered parent must
        // survive loading and not only the first save.
        SaveAndReload();
        ball = (ArchiveProp)Named("ball");
        Assert.NotNull(ball.Transform.Parent!.Object.Above<ArchiveActor>());

        Select(Named("table"));
        // Deleting the table and undoing it comes between attaching and releasing. The ball must
        // then return to the table that is found by name now, so the remembered parent has to
        // survive that as well.
        Send(Method.DelObject);
        Frames(2);
        Undo();
        SendAdsorb(ball, SetAdsorbNode.Types.OperType.DelAll);
        Assert.Same(Named("table"), ball.ParentNode);
    });

    [Theory, InlineData(true), InlineData(false)]
    public void Nothing_is_put_onto_what_follows_it(bool isBone) => Run(() =>
    {
        OpenLibrary();
        var mira = AddActor();
        Play("throwing", actors: mira);
        ArchiveBase sword = All<ArchiveProp>().Single();
        var other = AddActor(at: new(2, 0, 0));
        // The sword comes with mira's pose and moves with her, and other follows the sword.
        // Putting mira onto other or onto the sword would make her follow herself, so both
        // commands must be refused.
        Edit(other, ConstraintType.CstParent, OperType.AddSlider, Follow(sword), sword.index);
        if (isBone) SendAdsorb(mira, SetAdsorbNode.Types.OperType.Add, other, BonePath.LeftHand);
        else
        {
            Select(mira);
            Send(Method.EditCurSelectNodes,
                new EditCurSelectNodes { OperType = EditCurSelectNodes.Types.OperType.BindParent, OptValue = sword.index });
        }
        Frames(2);
        Assert.Null(mira.Transform.Parent);
        // One step of mira must move the sword by exactly one step. If a ring had formed, the
        // distance could grow over the ten frames.
        var place = sword.Transform.Position;
        mira.Transform.Position += Vector3.UnitX;
        Frames(10);
        Near(place + Vector3.UnitX, sword.Transform.Position);
    });

    [Theory, InlineData(true), InlineData(false)]
    public void An_object_that_is_put_elsewhere_is_no_longer_attached(bool isGroup) => Run(() =>
    {
        var mira = AddActor();
        var table = AddProp("pro/table", name: "table");
        var ball = AddProp("pro/ball", name: "ball");
        SendAdsorb(ball, SetAdsorbNode.Types.OperType.Add, mira, BonePath.LeftHand);
        Select(ball);
        // Grouping and binding to a new parent must both end the attachment, and undo must bring
        // back the binding together with the bone as real parent.
        if (isGroup) Send(Method.EditGroup, new EditGroup());
        else Send(Method.EditCurSelectNodes,
            new EditCurSelectNodes { OperType = EditCurSelectNodes.Types.OperType.BindParent, OptValue = table.index });
        Frames(2);
        Assert.Empty(Infos());
        Undo();
        Assert.Single(Infos());
        Assert.Same(Bone(mira, BonePath.LeftHand), ball.Transform.Parent);
        Redo();
        Assert.Empty(Infos());
        // Attaching anew must start from an empty list: a single binding to the head, with no
        // trace of the earlier one to the hand.
        SendAdsorb(ball, SetAdsorbNode.Types.OperType.Add, mira, BonePath.Head);
        Assert.Equal("Head", Assert.Single(Infos()).BoneInfo.Path);
        SendAdsorb(ball, SetAdsorbNode.Types.OperType.DelAll);
        // Release returns the ball to where it was put before: the table if it was bound there,
        // something other than the table if it was grouped.
        Assert.Equal(isGroup, ball.ParentNode != table);

        IEnumerable<AdsorbInfo> Infos() => Ask(Method.GetAdsorbNode, new GetAdsorbNode { PropIndex = ball.index }).Node.Infos;
    });

    [Fact]
    public void An_object_does_not_run_after_its_own_child() => Run(() =>
    {
        var table = AddLocator(default);
        var child = AddLocator(Vector3.UnitX);
        child.Transform.SetParent(table.Transform);
        // The constraint is accepted but must rest while its source is a child of the target, or
        // each move of the table would push its own source further away.
        Edit(table, ConstraintType.CstParent, OperType.AddSlider, Follow(child), child.index);
        child.Transform.LocalPosition = new(2, 0, 0);
        Frames(10);
        Near(default, table.Transform.Position);

        child.Transform.SetParent(null);
        // Once the child is free, the constraint takes effect with the offset from its creation.
        // The child was then at x = 1 and the table at 0, so a child at 5 puts the table at 4.
        child.Transform.Position = new(5, 0, 0);
        Frames(2);
        Near(new(4, 0, 0), table.Transform.Position);
    });
}
