/*
 * Rearranges nodes by grouping, binding, attaching to bones, constraining and hiding, then checks
 * that copies, deletions and saved files follow the present hierarchy. The helpers mostly work as
 * a user would: they set the selection, send a message that acts on it, and let some frames pass.
 * Selection is therefore shared state, and each helper that sets it replaces what was selected
 * before. After a load, tests look nodes up again by name, type or camera index instead of using
 * the references from before.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Xunit;
using Edits = Tovix3.EditCurSelectNodes.Types.OperType;
using LayerEdits = Tovix3.DisplayLayerOperation.Types.OperType;

namespace Tovix.Tests;

/// <summary>Copying, dissolving and saving after the hierarchy has been rearranged.</summary>
public sealed class HierarchyTests : FigureTest
{
    /// <summary>
    /// Relies on the new group becoming the active node once the command has run; the cast throws
    /// if another kind of node is active.
    /// </summary>
    static ArchiveGroup Group(params ArchiveBase[] nodes)
    {
        ObjSelectCom.Get.ClearAndAddSelectEntitys(nodes);
        Send(Method.EditGroup, new EditGroup());
        Frames(2);
        return (ArchiveGroup)ObjSelectCom.Get.ActiveNode!;
    }

    static void Ungroup(ArchiveGroup group)
    {
        Select(group);
        Send(Method.EditGroup, new EditGroup { OperType = EditGroup.Types.OperType.Remove });
        Frames(2);
    }

    /// <summary>
    /// The message names no node, so the node is selected first. With the defaults isOn is false,
    /// so SetActive without further arguments hides the node. For BindParent, value carries the
    /// index of the new parent.
    /// </summary>
    static void Edit(ArchiveBase node, Edits edit, bool isOn = false, float value = 0)
    {
        Select(node);
        Send(Method.EditCurSelectNodes, new EditCurSelectNodes { OperType = edit, OptBool = isOn, OptValue = value });
        Frames(2);
    }

    static void Delete(ArchiveBase node)
    {
        Select(node);
        Send(Method.DelObject, new DelObject());
        Frames(10);
    }

    /// <summary>
    /// Attaches the ball to the left hand through the attachment command, so the program records a
    /// bone link and not just a changed parent.
    /// </summary>
    static (ArchiveActor Figure, ArchiveProp Ball) FigureWithBall()
    {
        var figure = AddActor();
        var ball = AddProp("pro/ball");
        Send(Method.SetAdsorbNode, new SetAdsorbNode
        {
            PropIndex = ball.index,
            Info = new() { ActorIndex = figure.index, Path = "LeftHand", Name = "左手" },
        });
        Frames();
        return (figure, ball);
    }

    /// <summary>
    /// Gives each source the full weight of 100. The same source may be passed more than once,
    /// which one test uses to get duplicate entries.
    /// </summary>
    static void Constrain(ArchiveBase target, params ArchiveBase[] sources) =>
        ConstraintCom.Get.GetArchiveConstraint(target.index)!.UpdateInfo(ConstraintType.CstParent, new()
        {
            IsOn = true,
            CstType = ConstraintType.CstParent,
            Sliders = { sources.Select(static source => new ConstraintSlider { CstIndex = source.index, Value = 100 }) },
        });

    /// <summary>Stores the scene as a self-made one, and loads that into an empty scene.</summary>
    static ArchiveScene TurnIntoSet()
    {
        Send(Method.SaveTovixPose, new SaveTovixPose { OperTarget = SaveTovixPose.Types.OperTarget.Scene });
        Frames();
        var store = ArchiveCom.Get.diyPoseData.diySceneList;
        // The scene just stored is the last entry. The record is held here because the entry is
        // deleted from the list next, which also keeps the list from growing with each test.
        var record = store[^1];
        Send(Method.SaveTovixPose, new SaveTovixPose
        {
            OperTarget = SaveTovixPose.Types.OperTarget.Scene,
            OperType = SaveTovixPose.Types.OperType.Delete,
            Index = store.Count - 1,
        });
        Load("");
        var set = (ArchiveScene)AssetsCom.Get.LoadDiyArchiveNode(record)!;
        Frames(2);
        return set;
    }

    static ArchiveCamera AddTargetCamera()
    {
        Send(Method.CreateCamera, new CreateCamera { IsTargetCamera = true });
        Frames(2);
        // Finds the new camera by the fixed index 2, so the helper returns the right one only for
        // the first camera a test adds.
        return CameraCom.FindByIndex(2)!;
    }

    static bool IsPickable(ArchiveBase node) => node.Object.AllBelow<Collider>().Exists(static collider => collider.Enabled);

    /// <summary>
    /// Runs a new query at each use, so it reflects the scene at that moment. Sorting the rounded x
    /// values makes the comparison independent of node order.
    /// </summary>
    static IEnumerable<float> PropPlaces => All<ArchiveProp>().Select(static prop => MathF.Round(prop.Transform.Position.X, 2)).Order();

    [Fact]
    public void Dissolving_a_group_keeps_what_was_copied_grouped_or_bound_into_it() => Run(() =>
    {
        var first = AddProp("pro/ball", new(1, 0, 0));
        var second = AddProp("pro/ball", new(2, 0, 0));
        var group = Group(first, second);
        // The copy is expected to land in the group beside its source, at x = 1. A nested group
        // and a bound ball follow, so dissolving has three kinds of later additions to preserve:
        // 1, 1, 2 and 3 must all remain.
        AssetsCom.Get.CopyAsset(first);
        Group(second);
        Edit(AddProp("pro/ball", new(3, 0, 0)), Edits.BindParent, value: group.index);
        Ungroup(group);
        Assert.Equal([1, 1, 2, 3], PropPlaces);
    });

    [Fact]
    public void The_members_of_a_dissolved_group_stay_on_its_bone_after_loading() => Run(() =>
    {
        var mira = AddActor(at: new(0.4f, 0, 0));
        Play("walking", actors: mira);
        var (ball, lamp) = (AddProp("pro/ball", new(0.5f, 0.1f, 0), "ball"), AddProp("pro/lamp", new(0.7f, 0.1f, 0), "lamp"));
        ObjSelectCom.Get.ClearAndAddSelectEntitys([ball, lamp]);
        Send(Method.EditGroup, new EditGroup());
        Frames(3);
        var group = All<ArchiveGroup>().Single();
        // PropIndex takes the index of a group here, so the whole group hangs on the foot bone.
        // Dissolving it must hand the members over to that bone.
        Send(Method.SetAdsorbNode, new SetAdsorbNode
        {
            PropIndex = group.index,
            Info = new() { ActorIndex = mira.index, Path = "RightFoot", Name = "RightFoot" },
        });
        Frames(3);
        Select(group);
        Send(Method.EditGroup, new EditGroup { OperType = EditGroup.Types.OperType.Remove });
        Frames(3);
        // Noted after the group is gone, so the load has to restore both the bone and each
        // member's offset from it.
        var places = new[] { ball.Transform.Position, lamp.Transform.Position };
        SaveAndReload();
        Near(places[0], Named("ball").Transform.Position);
        Near(places[1], Named("lamp").Transform.Position);
        Assert.Same(Bone(All<ArchiveActor>().Single(), BonePath.RightFoot), Named("ball").Transform.Parent);
    });

    [Fact]
    public void Copies_and_pivot_edits_act_on_what_a_group_holds_now() => Run(() =>
    {
        var stays = AddProp("pro/ball", new(1, 0, 0));
        var regrouped = AddProp("pro/ball", new(2, 0, 0));
        var leaves = AddProp("pro/ball", new(3, 0, 0));
        var group = Group(stays, regrouped, leaves);
        // Moving the nested group by 10 takes its ball from 2 to 12. That ball still belongs to
        // the outer group, one level further down.
        Group(regrouped).Transform.Position = new(10, 0, 0);
        // Takes this ball out of the group and hangs it on a chair at x = 4, so later edits and
        // copies of the group must leave it alone.
        Edit(leaves, Edits.BindParent, value: AddProp("pro/chair", new(4, 0, 0)).index);
        AssetsCom.Get.CopyAsset(stays)!.Transform.Position = new(5, 0, 0);

        // Only the pivot may move, so all places stay: 1 and 5 in the group, 12 in the nested one,
        // 3 and 4 outside.
        Edit(group, Edits.ResetAxis);
        Assert.Equal([1, 3, 4, 5, 12], PropPlaces);
        // Copies what the group holds now: 1, 5 and 12 appear twice, while 3 and 4 stay single.
        AssetsCom.Get.CopyAsset(group);
        Assert.Equal([1, 1, 3, 4, 5, 5, 12, 12], PropPlaces);
    });

    [Fact]
    public void Grouping_a_figure_with_its_attached_prop_leaves_the_prop_in_its_hand() => Run(() =>
    {
        var (figure, ball) = FigureWithBall();
        Group(figure, ball);
        // The ball already hangs below the selected figure, so it travels with it and must not be
        // pulled out into the group.
        Assert.Same(Bone(figure, BonePath.LeftHand), ball.Transform.Parent);
    });

    [Fact]
    public void A_prop_that_was_taken_from_a_hand_does_not_jump_back_on_load() => Run(() =>
    {
        var (_, ball) = FigureWithBall();
        // Binding to the chair has to end the link to the hand. If the link were still saved,
        // loading would put the ball back on the bone.
        Edit(ball, Edits.BindParent, value: AddProp("pro/chair", name: "chair").index);
        ball.Object.Name = "ball";
        ball.Transform.Position = new(4, 0, 0);
        SaveAndReload();
        Assert.Same(Named("chair").Transform, Named("ball").Transform.Parent);
        Near(new(4, 0, 0), Named("ball").Transform.Position);
    });

    [Fact]
    public void The_copy_of_a_scene_set_has_its_own_attachments() => Run(() =>
    {
        FigureWithBall();
        AssetsCom.Get.CopyAsset(TurnIntoSet());
        Frames(2);
        Assert.Equal(2, All<ArchiveActor>().Count());
        // If the copy shared its attachments with the source, one hand could end up with two balls
        // and the other with none; each must hold exactly one.
        Assert.All(All<ArchiveActor>(), static figure => Assert.Single(Bone(figure, BonePath.LeftHand).Object.AllBelow<ArchiveProp>()));
    });

    [Fact]
    public void Dissolving_a_scene_set_keeps_hidden_nodes_constraints_and_camera_targets() => Run(() =>
    {
        var hidden = AddProp("pro/ball", name: "hidden");
        Edit(hidden, Edits.SetActive, isOn: false);
        // Uses the hidden node as the source, so dissolving the set has to preserve a constraint
        // that points at an inactive node.
        Constrain(AddProp("pro/chair", name: "chair"), hidden);
        AddTargetCamera();
        TurnIntoSet().RemoveScene();
        Frames(2);
        Assert.False(Named("hidden").Object.Active);
        Assert.Same(Named("chair").Transform, All<ArchiveConstraint>().Single().Transform.Parent);
        var camera = All<ArchiveCamera>().Single(static camera => camera.isTargetCamera);
        // The target must hang on its own camera again after the set is gone, not on the scene
        // root or a leftover of the set.
        Assert.Same(camera.Transform, camera.targetTran!.Parent);
    });

    [Fact]
    public void A_self_made_scene_does_not_inherit_the_lock_of_a_display_layer() => Run(() =>
    {
        Select(AddProp("pro/ball"));
        Send(Method.DisplayLayerOperation, new DisplayLayerOperation { OperType = DisplayLayerOperation.Types.OperType.CreateSelected });
        Frames();
        Send(Method.DisplayLayerOperation, new DisplayLayerOperation
        {
            OperType = DisplayLayerOperation.Types.OperType.Lock,
            LayerID = DisplayLayerCom.Get.GetData()[^1].LayerID,
            IsOn = true,
        });
        // The lock belongs to the layer and not to the prop, so storing the scene must not write
        // it down as the prop's own.
        TurnIntoSet();
        Assert.True(IsPickable(All<ArchiveProp>().Single()));
    });

    [Fact]
    public void A_removed_source_leaves_its_constraints_entirely() => Run(() =>
    {
        var usedTwice = AddProp("pro/ball");
        var group = Group(AddProp("pro/ball"));
        // Lists one source twice, so deleting it has to remove both entries. Dissolving the group
        // takes the last source, and a constraint without sources must disappear.
        Constrain(AddProp("pro/chair"), usedTwice, usedTwice, group);
        Delete(usedTwice);
        Ungroup(group);
        Frames(10);
        Assert.Empty(All<ArchiveConstraint>());
    });

    [Fact]
    public void Locks_and_shadows_can_be_switched_while_a_node_is_hidden() => Run(() =>
    {
        var ball = AddProp("pro/ball");
        Edit(ball, Edits.SetLock, isOn: true);
        Edit(ball, Edits.SetActive, isOn: false);
        // Both the unlock and the shadow change happen while the ball is inactive, and must take
        // effect when it is shown again.
        Edit(ball, Edits.SetLock, isOn: false);
        Edit(ball, Edits.SetCastShadow, isOn: false);
        Edit(ball, Edits.SetActive, isOn: true);
        Assert.True(IsPickable(ball));
        Assert.DoesNotContain(ball.Object.AllBelow<Renderer>(), static renderer => renderer.CastShadows);

        Edit(ball, Edits.SetLock, isOn: true);
        // Hides the locked ball through its group. Showing the group after loading must not enable
        // the colliders of a member with its own lock.
        Edit(Group(ball), Edits.SetActive, isOn: false);
        SaveAndReload();
        Edit(All<ArchiveGroup>().Single(), Edits.SetActive, isOn: true);
        Assert.False(IsPickable(All<ArchiveProp>().Single()));
    });

    [Fact]
    public void Resetting_a_node_that_was_loaded_hidden_does_not_shrink_it_to_nothing() => Run(() =>
    {
        Edit(AddProp("pro/ball", new(2, 0, 0), "ball"), Edits.SetActive, isOn: false);
        SaveAndReload();
        // The node was inactive when loaded, so the values it is reset to must not come from an
        // unfinished state: scale 1 and x = 2 are expected.
        Edit(Named("ball"), Edits.ResetAll);
        Near(Vector3.One, Named("ball").Transform.LocalScale);
        Near(new(2, 0, 0), Named("ball").Transform.Position);
    });

    [Fact]
    public void A_camera_target_keeps_its_constraint_through_saving_and_a_copy_gets_a_target_of_its_own() => Run(() =>
    {
        var camera = AddTargetCamera();
        var place = camera.targetTran!.Position;
        Constrain(camera.targetTran.Get<ArchiveBase>()!, AddProp("pro/ball", name: "ball"));
        SaveAndReload();
        // The second round saves what the first load rebuilt, which catches links that survive
        // only one trip through a file.
        SaveAndReload();
        var copy = CameraCom.Get.CopyCamera(2)!.Get<ArchiveCamera>()!;
        // Moves the constraint's source. The original target follows by one unit, while the copy's
        // target stays at the old place because it has no part in that constraint.
        Named("ball").Transform.Position += Vector3.UnitX;
        Frames(2);
        Near(place + Vector3.UnitX, CameraCom.FindByIndex(2)!.targetTran!.Position);
        Near(place, copy.targetTran!.Position);
        // Targets are locators themselves, so two cameras must give exactly two, with no leftovers
        // from loading or copying.
        Assert.Equal(2, All<ArchiveLocator>().Count());
    });

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_hidden_camera_target_stays_hidden_when_its_camera_moves_and_after_loading(bool byLayer) => Run(() =>
    {
        var camera = AddTargetCamera();
        var target = camera.targetTran!.Get<ArchiveBase>()!;
        if (byLayer)
        {
            Select(target);
            Send(Method.DisplayLayerOperation, new DisplayLayerOperation { OperType = LayerEdits.CreateSelected });
            Frames();
            var layer = DisplayLayerCom.Get.GetData()[^1].LayerID;
            // IsOn is left unset and thus false, so this Show command hides the layer.
            Send(Method.DisplayLayerOperation, new DisplayLayerOperation { OperType = LayerEdits.Show, LayerID = layer });
        }
        else Edit(target, Edits.SetActive);
        // Moving the camera updates a camera and its target together, and that must not switch the
        // hidden target on again.
        camera.cameraTran.Position += Vector3.UnitX;
        Frames(2);
        Assert.False(target.Object.Active);
        SaveAndReload();
        Assert.False(CameraCom.FindByIndex(2)!.targetTran!.Object.Active);
    });

    [Fact]
    public void A_camera_becomes_free_when_its_target_is_deleted_with_a_parent() => Run(() =>
    {
        var camera = AddTargetCamera();
        // The target is deleted only as a member of its group, so the camera has to notice the
        // loss although the target was never deleted by name.
        Delete(Group(camera.targetTran!.Get<ArchiveBase>()!));
        Assert.False(camera.isTargetCamera);
    });

    [Fact]
    public void A_camera_target_under_another_parent_keeps_its_place_and_is_deleted_with_its_camera() => Run(() =>
    {
        var camera = AddTargetCamera();
        var target = camera.targetTran!.Get<ArchiveBase>()!;
        Edit(target, Edits.BindParent, value: AddProp("pro/chair", new(3, 0, 0)).index);
        var place = target.Transform.Position;
        Near(place, CameraCom.Get.CopyCamera(2)!.Get<ArchiveCamera>()!.targetTran!.Position);
        // Removes the copy, which got index 3, together with its target, so that the later check
        // for locators concerns the first camera alone.
        Delete(CameraCom.FindByIndex(3)!);
        Save(File());
        // The target hangs under the chair, so it is not deleted as a child of the camera; the
        // camera itself must see to its removal.
        Delete(camera);
        Assert.Empty(All<ArchiveLocator>());
        Load(File());
        Near(place, CameraCom.FindByIndex(2)!.targetTran!.Position);
    });

    [Fact]
    public void Deleting_everything_that_can_be_selected_in_a_loaded_scene_spares_the_rest() => Run(() =>
    {
        AddProp("pro/chair");
        AssetsCom.Get.AddLocator();
        SaveAndReload();
        try
        {
            // Locators are left out of the selectable types, so select-all must skip the one in
            // the scene and the deletion must spare it.
            SetSelectable(SetSelectionType.Types.SelectionType.Prop, SetSelectionType.Types.SelectionType.Scene);
            Send(Method.SelectAllObj);
            Frames();
            Send(Method.DelObject, new DelObject());
            Frames(10);
        }
        finally { SetSelectable([.. Enum.GetValues<SetSelectionType.Types.SelectionType>()]); }
        Assert.Empty(All<ArchiveProp>());
        Assert.Single(All<ArchiveLocator>());

        // The given types replace the whole set. The setting outlasts the command, which is why
        // the caller restores all types in a finally block, even after a failure.
        static void SetSelectable(params SetSelectionType.Types.SelectionType[] types)
        {
            Send(Method.SetSelectionType, new SetSelectionType { SelTypes = { types } });
            Frames();
        }
    });

    [Fact]
    public void All_selected_nodes_are_freed_from_their_parents() => Run(() =>
    {
        var table = AddProp("pro/table", new(1, 0, 0));
        var balls = new[] { AddProp("pro/ball", new(1, 1, 0)), AddProp("pro/ball", new(2, 1, 0)) };
        ObjSelectCom.Get.ClearAndAddSelectEntitys(balls);
        // Both rounds act on the same selection: first both balls get the table as parent, then
        // none. The second ball must keep its world position throughout.
        foreach (var (edit, parent) in (ReadOnlySpan<(Edits, Transform?)>)[(Edits.BindParent, table.Transform), (Edits.UnbindParent, null)])
        {
            Send(Method.EditCurSelectNodes, new EditCurSelectNodes { OperType = edit, OptValue = table.index });
            Frames(2);
            Assert.All(balls, ball => Assert.Same(parent, ball.Transform.Parent));
        }
        Near(new(2, 1, 0), balls[1].Transform.Position);
    });

    [Fact]
    public void Aligned_nodes_stay_where_they_were_sent_when_the_last_one_is_tied() => Run(() =>
    {
        var source = AddProp("pro/ball", new(0.5f, 0, 0));
        var chair = AddProp("pro/chair", new(3, 0, 0));
        var tied = AddProp("pro/ball", new(-0.5f, 0, 0));
        Constrain(tied, source);
        // The tied ball is last in the selection and its constraint holds it at -0.5. The chair
        // must go to the source at 0.5, and not end up where the tied ball was held.
        ObjSelectCom.Get.ClearAndAddSelectEntitys([chair, tied]);
        foreach (var edit in (ReadOnlySpan<Edits>)[Edits.BindAlign, Edits.AlignX])
        {
            Send(Method.EditCurSelectNodes, new EditCurSelectNodes { OperType = edit, OptValue = source.index });
            Frames(5);
        }
        Near(new(-0.5f, 0, 0), tied.Transform.Position);
        Near(new(0.5f, 0, 0), chair.Transform.Position);
    });
}
