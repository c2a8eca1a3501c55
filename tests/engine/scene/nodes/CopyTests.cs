/*
 * Checks that copies of figures, props, lights and groups keep grips, locks, poses and parents,
 * also through undo, redo and reloading. A typical test attaches an object to a hand with Attach,
 * selects the figure, calls CopySelection and compares the ball's place in each hand through
 * AssertGrips. Edits made directly on a transform are followed by ReportEdit where a later copy or
 * undo has to take them into account. A fresh copy lies on its original and becomes the selection,
 * so calling CopySelection again copies the copy.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Xunit;
using static Tovix3.SetSelectionMode.Types;

namespace Tovix.Tests;

/// <summary>Copies bring along what their originals hold.</summary>
public sealed class CopyTests : FigureTest
{
    static void CopySelection()
    {
        Send(Method.CopyObject, new CopyObject { OperType = CopyObject.Types.OperType.CopySelf });
        Frames(2);
    }

    static void SetMode(SelectionMode mode)
    {
        Send(Method.SetSelectionMode, new SetSelectionMode { Mode = mode });
        Frames();
    }

    /// <summary>Attaches an object to a left hand, as the menu or as the adsorb panel does.</summary>
    static void Attach(ArchiveBase item, ArchiveActor figure, bool byMenu)
    {
        // Needed by the menu way only, which names the hand by its path below the figure; the
        // other way sends a bone record instead.
        var hand = Bone(figure, BonePath.LeftHand);
        if (!byMenu)
        {
            var bone = new ActorBoneInfo { ActorIndex = figure.index, Path = "LeftHand", Name = "左手" };
            Send(Method.SetAdsorbNode, new SetAdsorbNode { PropIndex = item.index, Info = bone });
            Frames(2);
            // Gives the ball an offset of its own in the hand, so that a copy which merely snaps
            // to the bone would be noticed.
            item.Transform.LocalPosition = new(0.05f, 0.02f, 0);
            ReportEdit();
            return;
        }
        var source = new ConstraintSlider { CstIndex = figure.index, LocalPath = TovixUtils.GetPath(hand, figure.Transform), Value = 100 };
        Send(Method.EditConstraintNode, new EditConstraintNode
        {
            TargetIndex = item.index,
            CstType = ConstraintType.CstParent,
            OperType = EditConstraintNode.Types.OperType.AddSlider,
            Node = new() { IsOn = true, CstType = ConstraintType.CstParent, Sliders = { source } },
            OptValue = figure.index,
        });
        Frames(2);
    }

    /// <summary>
    /// Evaluated anew at each enumeration, so it gives the current places even after Grips has
    /// moved the figures.
    /// </summary>
    static IEnumerable<Vector3> BallPlaces => All<ArchiveProp>().Select(static ball => ball.Transform.Position);

    /// <summary>The ball's place in each left hand. The figures are moved apart, because copies lie on each other.</summary>
    static Vector3[] Grips()
    {
        // Fixed as an array, so that both loops give each figure the same i and the second shift
        // cancels the first exactly.
        var figures = All<ArchiveActor>().ToArray();
        // Places the figures 10 units further apart by index (0, 10, 20), well beyond the search
        // radius of 1 below; without this, two balls would be near each hand.
        foreach (var (i, figure) in figures.Index()) figure.Transform.Position += new Vector3(10 * i, 0, 0);
        Frames(2);
        var grips = Array.ConvertAll(figures, static figure =>
        {
            var hand = Bone(figure, BonePath.LeftHand);
            // Fails if a hand has no ball or more than one. The result is in the hand's own space,
            // so it can be compared between figures standing in different places.
            return hand.ToLocal(Assert.Single(BallPlaces, place => Vector3.Distance(place, hand.Position) < 1));
        });
        foreach (var (i, figure) in figures.Index()) figure.Transform.Position -= new Vector3(10 * i, 0, 0);
        Frames(2);
        return grips;
    }

    static void AssertGrips(int count, Vector3 expected)
    {
        var grips = Grips();
        // Counts all props, so callers may have no props in the scene other than the held balls.
        Assert.Equal((count, count), (grips.Length, All<ArchiveProp>().Count()));
        Assert.All(grips, grip => Near(expected, grip));
    }

    /// <summary>
    /// With the lock on the group, the copy ends up outside it and unlocked; with the lock on the
    /// ball, the copy stays in the group and is locked too. The single tip must end with the advice
    /// for that case.
    /// </summary>
    [Theory]
    [InlineData(false, "拖动即可移开"), InlineData(true, "请先解锁再移开")]
    public void A_copy_leaves_a_locked_group_but_keeps_a_lock_of_its_own(bool isOwn, string advice) => Run(() =>
    {
        var ball = AddProp("pro/ball", new(1, 0, 0));
        var group = AssetsCom.Get.AddGroup()!.Get<ArchiveGroup>()!;
        // Turned before the ball joins, so that a copy leaving the group has to carry its world
        // position over rather than its local one.
        group.Transform.Euler = new(0, 90, 0);
        group.AddToGroup(ball);
        (isOwn ? (ArchiveBase)ball : group).SetIsLock(true);
        Select(ball);
        var tips = new List<string>();
        using var listener = EventManager.AddEventListener(UIEvent.SHOW_TIPS, (tip, _) => tips.Add(tip));
        CopySelection();
        var copy = All<ArchiveProp>().Single(prop => prop != ball);
        Assert.Equal((isOwn ? group : null, isOwn), (copy.ParentNode, copy.IsLocked));
        Near(ball.Transform.Position, copy.Transform.Position);
        Assert.EndsWith(advice, Assert.Single(tips));
        SaveAndReload();
        // The original counts as locked in both cases, through its group or by itself, so only the
        // copy's value varies.
        Assert.Equal([true, isOwn], All<ArchiveProp>().Select(static prop => prop.IsLocked).OrderDescending());
    });

    /// <summary>
    /// What is selected along with the figure: nothing, the ball in multi mode, the whole scene, or
    /// the ball joined with the figure into a group.
    /// </summary>
    public enum Way { Alone, WithItem, Everything, InGroup }

    [Fact]
    public void Saving_during_a_preview_returns_held_things_to_the_users_own_pose() => Run(() =>
    {
        var figure = AddActor();
        var ball = AddProp("pro/ball");
        Attach(ball, figure, byMenu: true);
        Send(Method.SetIsPreviewPose, new SetIsPreviewPose
        {
            OperType = SetIsPreviewPose.Types.OperType.SetData,
            OptBool = true,
        });
        Play("handsOnHips", actors: figure);
        Save(File());
        Frames();
        // Archives the scene again after the save and keeps the nodes that differ from the saved
        // ones. Nodes with an index below the figure's are left out of the check.
        var changed = ArchiveCom.Get.ArchiveAll(out _).Nodes.Except(ArchiveCom.Get.lastSaved!.Nodes);
        Assert.DoesNotContain(changed, node => node.Index >= figure.index);
    });

    [Theory]
    [InlineData(true, Way.Alone), InlineData(true, Way.WithItem), InlineData(true, Way.Everything), InlineData(true, Way.InGroup)]
    [InlineData(false, Way.Alone), InlineData(false, Way.WithItem), InlineData(false, Way.Everything), InlineData(false, Way.InGroup)]
    public void The_copy_of_a_figure_holds_its_own_ball_in_the_same_grip(bool byMenu, Way way) => Run(() =>
    {
        var figure = AddActor(at: new(1, 0, 0));
        var ball = AddProp("pro/ball", new(3, 0, 0));
        Attach(ball, figure, byMenu);
        // Measured before copying, as the reference for the original and the copy at each later
        // stage.
        var grip = Grips().Single();
        Select(figure);
        if (way == Way.WithItem) SetMode(SelectionMode.Multi);
        if (way is Way.WithItem or Way.InGroup) ObjSelectCom.Get.ClearAndAddSelectEntitys([figure, ball]);
        if (way == Way.Everything) Send(Method.SelectAllObj);
        if (way == Way.InGroup) Send(Method.EditGroup, new EditGroup());
        Frames(2);

        CopySelection();
        SetMode(SelectionMode.Single);
        AssertGrips(2, grip);
        // One undo has to remove the copied figure together with its ball, and one redo has to
        // bring both back in the same grip.
        Undo();
        AssertGrips(1, grip);
        Redo();
        AssertGrips(2, grip);
        SaveAndReload();
        AssertGrips(2, grip);
    });

    [Fact]
    public void Each_copy_in_a_row_is_one_undo_step() => Run(() =>
    {
        var figure = AddActor();
        Attach(AddProp("pro/ball"), figure, byMenu: true);
        Select(figure);
        CopySelection();
        All<ArchiveActor>().Last().Transform.Position = new(2, 0, 0);
        ReportEdit();
        CopySelection();
        Frames(3);
        // The second copy repeats the shift given to the first: 0, then 2, then 2 + 2 = 4. The
        // undo below takes back only the last figure and its ball, leaving two of each.
        Assert.Equal([0, 2, 4], All<ArchiveActor>().Select(static copy => copy.Transform.Position.X));
        Undo();
        Assert.Equal((2, 2), (All<ArchiveActor>().Count(), All<ArchiveProp>().Count()));
    });

    /// <summary>
    /// Unposed, the shift of 2 is repeated and the second copy lands at 4. A pose played in between
    /// ends the row, so it lands on the first copy at 2. Either way it has the first copy's pose.
    /// </summary>
    [Theory]
    [InlineData(false, 4), InlineData(true, 2)]
    public void A_row_of_copies_ends_when_a_copy_is_posed(bool isPosed, float expected) => Run(() =>
    {
        Select(AddActor());
        CopySelection();
        var first = All<ArchiveActor>().Last();
        first.rig.Transform.Position = new(2, 0, 0);   // as by the dot in its ring
        ReportEdit();
        if (isPosed) Play("waving", actors: first);
        CopySelection();
        var second = All<ArchiveActor>().Last();
        Near(new(expected, 0, 0), second.rig.Transform.Position);
        AssertSamePose(JointRotations(first), second);
    });

    [Theory]
    [InlineData("pro/ball")]
    [InlineData("light")]
    [InlineData("group")]
    public void Things_of_all_kinds_are_copied_in_a_row(string kind) => Run(() =>
    {
        ArchiveBase original = kind == "light" ? Node<ArchiveLight>(AssetsCom.Get.AddLight(TXLightType.Point)) : AddProp("pro/ball");
        original.Transform.Position = default;
        Select(original);
        // Wraps the selected ball in a group, which is then what gets copied.
        if (kind == "group") Send(Method.EditGroup, new EditGroup());
        Frames(2);
        CopySelection();
        var copy = ArchiveCom.SelectedNode!;
        copy.Transform.Position += new Vector3(2, 0, 0);
        ReportEdit();
        // The first copy was moved to 2 by hand; each further copy adds the same step without
        // another move.
        foreach (var expected in (ReadOnlySpan<float>)[4, 6])
        {
            CopySelection();
            Assert.Equal(expected, ArchiveCom.SelectedNode!.Transform.Position.X, 1e-4f);
        }
    });

    /// <summary>
    /// A copy that was not moved hides its ball and light inside the originals, so deleting it
    /// removes them as well. Moved by 2 they can be seen and stay, leaving two of each.
    /// </summary>
    [Theory]
    [InlineData(0, 1), InlineData(2, 2)]
    public void What_a_deleted_copy_held_stays_only_where_it_can_be_seen(float moved, int remaining) => Run(() =>
    {
        var figure = AddActor();
        Attach(AddProp("pro/ball"), figure, byMenu: true);
        Attach(Node<ArchiveLight>(AssetsCom.Get.AddLight(TXLightType.Point)), figure, byMenu: true);
        // The lights the scene had before the attached one; the counts below add the attached ones
        // to it.
        var lights = All<ArchiveLight>().Count() - 1;
        Select(figure);
        CopySelection();
        All<ArchiveActor>().Last().Transform.Position = new(moved, 0, 0);
        ReportEdit();
        Frames(2);

        Send(Method.DelObject, new DelObject());
        Frames(2);
        Assert.Equal((1, remaining, lights + remaining), Counts());
        // The figure and whatever was deleted with it return in a single undo, whichever case
        // applied.
        Undo();
        Assert.Equal((2, 2, lights + 2), Counts());

        static (int, int, int) Counts() => (All<ArchiveActor>().Count(), All<ArchiveProp>().Count(), All<ArchiveLight>().Count());
    });

    [Theory, InlineData(true), InlineData(false)]
    public void The_copy_of_an_attached_object_alone_is_free(bool byMenu) => Run(() =>
    {
        var figure = AddActor();
        var ball = AddProp("pro/ball");
        Attach(ball, figure, byMenu);
        var place = ball.Transform.Position;
        Select(ball);
        // Only the menu way drives the channels by a constraint; an object attached by the panel
        // follows the hand without one.
        Assert.Equal(byMenu, ChannelBoxCom.Get.GetData().TranInfo.Axis.Any(IsDriven));
        CopySelection();
        figure.Transform.Position = new(5, 0, 0);
        Frames(2);
        var copy = All<ArchiveProp>().Single(prop => prop != ball);
        // After the figure moves by 5, the original has followed it and the copy has stayed where
        // it was made.
        Near(place, copy.Transform.Position);
        Near(place + new Vector3(5, 0, 0), ball.Transform.Position);
        Select(copy);
        Assert.DoesNotContain(ChannelBoxCom.Get.GetData().TranInfo.Axis, IsDriven);

        static bool IsDriven(ChannelBoxNode channel) => channel.State == ChannelBoxNode.Types.ChannelBoxState.ConstraintRelation;
    });

    [Fact]
    public void The_copy_of_a_posed_figure_has_the_prop_of_the_pose_until_its_own_next_pose() => Run(() =>
    {
        OpenLibrary();
        var figure = AddActor();
        Play("throwing", actors: figure);
        var sword = All<ArchiveProp>().Single();
        Select(figure);
        CopySelection();
        Undo();
        // Undoing the copy must leave the very same sword object, and the log must show no
        // destroyed constraint for it.
        Assert.Equal([sword], All<ArchiveProp>());
        Assert.DoesNotContain(Log.Recent, static line => line.Text.StartsWith("sword_parent_Constraint Destroy"));
        Redo();
        Assert.Equal(2, All<ArchiveProp>().Count());
        // A new pose on the copy removes only the copy's sword; the original figure keeps its own.
        Play("waving", actors: All<ArchiveActor>().Single(copy => copy != figure));
        Assert.Equal([sword], All<ArchiveProp>());
    });

    [Fact]
    public void A_camera_that_is_mounted_on_a_figure_is_not_copied_with_it_but_a_lamp_on_its_ball_is() => Run(() =>
    {
        var figure = AddActor();
        var ball = AddProp("pro/ball");
        var lamp = Node<ArchiveLight>(AssetsCom.Get.AddLight(TXLightType.Point));
        Attach(ball, figure, byMenu: true);
        Attach(CameraCom.FindByIndex(1)!, figure, byMenu: true);
        Bind(lamp, ball);
        // Selected again, because Bind leaves the lamp selected.
        Select(figure);
        CopySelection();
        Assert.Equal((2, 2), (All<ArchiveCamera>().Count(), All<ArchiveProp>().Count()));
        // The type filter leaves out the light that the scene has from the start.
        var copy = All<ArchiveLight>().Single(light => light != lamp && light.GetTXLightType() == TXLightType.Point);
        // The copied lamp hangs on a prop other than the original ball, which can only be the
        // ball's copy, as there are two props.
        Assert.NotSame(ball.Transform, copy.Transform.Parent);
        Assert.IsType<ArchiveProp>(copy.ParentNode);
    });

    static void Bind(ArchiveBase child, ArchiveBase parent)
    {
        // The message acts on the current selection and names only the parent, so the child has to
        // be selected first.
        Select(child);
        const EditCurSelectNodes.Types.OperType Operation = EditCurSelectNodes.Types.OperType.BindParent;
        Send(Method.EditCurSelectNodes, new EditCurSelectNodes { OperType = Operation, OptValue = parent.index });
        Frames(2);
    }
}
