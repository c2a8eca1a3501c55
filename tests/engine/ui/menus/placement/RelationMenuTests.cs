/*
 * Checks the relation menu: parents and groups, weighted constraints, and props attached to the
 * bones of a figure. A test selects an object, opens a branch, starts a pick and taps its target
 * in the viewport. It then moves the target or plays an animation and measures how the object
 * follows. Bottom row 2 shows the parent or the attachment, and row 3 the constraint with its
 * weights. Many tests also save and load, or undo and redo, and must then look up the nodes again
 * by name or type.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Tovix3.Native;
using Xunit;

namespace Tovix.Tests;

/// <summary>The relation menu with its constraints and adsorption.</summary>
public sealed class RelationMenuTests : PlacementMenuTest
{
    /// <summary>
    /// Attaches the selected object to one bone. The row for attaching must be open. The bone's
    /// position is read again for the second tap, which chooses the bone.
    /// </summary>
    static void AdsorbTo(ArchiveActor actor, BonePath bone)
    {
        Tap("指定吸附");
        // The first tap shows the bones.
        TapInViewport(Bone(actor, bone).Position);
        TapInViewport(Bone(actor, bone).Position);
    }

    [Fact]
    public void The_rows_are_as_approved() => Run(() =>
    {
        var (_, ball) = AddChairAndBall();
        Tap("关系");
        foreach (var button in new[] { "层级", "子父", "路径", "吸附", "约束", "父子约束" }) TapAndRecord(button);
        Tap("指定约束");
        TapInViewport(ball);
        // The tap in the viewport is no menu button and records nothing, so the changed row is
        // recorded by hand.
        Record("a constraint with a source: bottom row 3", BottomRow(3));
        TapAndRecord("吸附");
        TapAndRecord("切换对象");
        AssertApproved(nameof(BottomMenuRelationInfo));
    });

    [Fact]
    public void A_parent_is_picked_selected_and_released() => Run(() =>
    {
        var (chair, ball) = AddChairAndBall();
        Tap("关系", "子父", "指定父亲");
        TapInViewport(ball);
        Assert.Equal((ball.Transform, "ball", true), (chair.Transform.Parent, BoundName(2), IsOn("指定父亲")));
        // With a parent already set, the button starts a new pick, and another tap ends it without
        // a choice.
        Tap("指定父亲");
        Assert.True(TargetPick.IsRunning);
        Tap("指定父亲");
        Assert.False(TargetPick.IsRunning);
        Tap("层级", "上一层级");
        Assert.Equal(ball, ObjSelectCom.Get.ActiveNode);
        // The ball is selected now. It has no parent, so the way up is disabled, while the chair
        // below it keeps the way down enabled.
        Assert.True(IsOn("层级") && IsDisabled("上一层级") && !IsDisabled("全部子级"));
        Tap("全部子级");
        Assert.True(IsOn("层级") && IsOn("关系"));
        Tap("关系");
        Assert.Null(BottomRow(1));

        Select(chair);
        Tap("关系", "子父", "解除");
        Assert.Equal((null, ""), (chair.Transform.Parent, BoundName(2)));
        // Releasing keeps the place in the world: the chair is still at (-1, 0, 0) and has not
        // been shifted by the parent's place.
        Near(new(-1, 0, 0), chair.Transform.Position);
    });

    [Fact]
    public void A_member_released_from_its_group_is_not_copied_with_it() => Run(() =>
    {
        var (chair, _) = AddChairAndBall();
        // Only the chair is selected, so it becomes the one member of the group and the ball stays
        // outside.
        Tap("打组");
        Select(chair);
        Tap("关系", "子父");
        Assert.StartsWith("组", BoundName(2));
        Tap("解除");
        Select(All<ArchiveGroup>().Single());
        Tap("复制", "复制自己");
        // The copy adds a second group. A third prop beside chair and ball would mean that the
        // released chair was copied as well.
        Assert.Equal((2, 2), (All<ArchiveGroup>().Count(), All<ArchiveProp>().Count()));
    });

    [Theory]
    [InlineData("吸附", "指定吸附"), InlineData("子父", "指定父亲")]
    public void A_double_click_picks_the_target_and_leaves_the_view_alone(string branch, string pick) => Run(() =>
    {
        var (chair, _) = AddChairAndBall();
        var mira = AddActor(at: new(1.2f, 0, 0));
        Select(chair);
        Tap("关系", branch, pick);
        // A double click in the viewport could also move the view, so the camera's matrix is kept
        // for comparison.
        var view = LayerCom.Get.mainCamera.Transform.LocalToWorld;
        var head = LayerCom.Get.mainCamera.ToPixel(Bone(mira, BonePath.Head).Position);
        // The taps follow each other without a pause. TapInViewport would wait after each one and
        // make two single taps of them.
        for (var i = 0; i < 2; i++) Ui.Tap(new(head.X, head.Y));
        // These frames give a camera movement time to show before the matrices are compared.
        Frames(60);
        Settle();
        Assert.Equal(view, LayerCom.Get.mainCamera.Transform.LocalToWorld);
        if (branch == "子父") Assert.Same(mira, chair.ParentNode);
        else Assert.Equal(mira.index, ConstraintCom.Get.GetConstraint(chair.index, ConstraintType.CstParent)!.Sliders.Single().CstIndex);
    });

    [Fact]
    public void Somebody_who_taps_a_locked_figure_to_attach_something_is_told_so() => Run(() =>
    {
        var (chair, _) = AddChairAndBall();
        var mira = AddActor(at: new(1.2f, 0, 0));
        // The figure is locked before the pick starts, so the first tap on it has to bring the
        // message.
        mira.SetIsLock(true);
        Select(chair);
        Tap("关系", "吸附", "指定吸附");
        TapInViewport(Bone(mira, BonePath.Spine).Position);
        Assert.Contains("该角色已锁定", SceneObject.All<TipsView>().Single().Object.Below<Label>()!.Text);
    });

    [Fact]
    public void A_constraint_is_weighted_switched_and_removed() => Run(() =>
    {
        var (chair, ball) = AddChairAndBall();
        Tap("关系", "约束", "位移约束", "指定约束");
        TapInViewport(ball);
        Move(ball.Transform, Vector3.UnitX);
        // The constraint keeps the distance to its source: the ball moves by 1 along X, and the
        // chair goes from -1 to 0.
        Near(Vector3.Zero, chair.Transform.Position);
        // The weight cell is found by its value. Ten pixels count as one, so -400 pixels lead from
        // 100 to 60.
        Drag("100", -400);
        Assert.Equal(60, ConstraintCom.Get.GetConstraint(chair.index, ConstraintType.CstPos)!.Sliders[0].Value);

        SaveAndReload();
        Select(Named("chair"));
        Tap("关系", "约束", "位移约束");
        Assert.Equal(["指定约束", "解除", "开关", "60", "key"], Captions(BottomRow(3)));
        Assert.Equal("target", BoundName(3));
        Tap("开关");
        // The place is read after the constraint is switched off, so only the following move of
        // the source could change it.
        var place = Named("chair").Transform.Position;
        Move(Named("target").Transform, Vector3.UnitX);
        Near(place, Named("chair").Transform.Position);
        Tap("解除");
        Assert.True(IsDisabled("解除"));
        // Releasing the only source removes the whole constraint from the scene, not just the
        // source in it.
        Assert.Empty(All<ArchiveConstraint>());
    });

    [Fact]
    public void An_object_refuses_its_child_as_a_source_and_explains_a_drag_that_its_constraint_prevents() => Run(() =>
    {
        var (chair, ball) = AddChairAndBall();
        var other = AddProp("pro/ball", new(0, 0, 2), "other");
        // As a child the ball moves with the chair, so a chair that followed it would depend on
        // itself.
        ball.Transform.SetParent(chair.Transform);
        var tips = new List<string>();
        using var listener = EventManager.AddEventListener(UIEvent.SHOW_TIPS, (tip, _) => tips.Add(tip));
        Select(chair);
        Tap("关系", "约束", "位移约束", "指定约束");
        TapInViewport(ball);
        // The refusal leaves the row without a name and the pick running, so the next tap can
        // choose another object without a new start.
        Assert.Equal(("", true), (BoundName(3), TargetPick.IsRunning));
        Assert.Contains("子物体", tips[^1]);
        TapInViewport(other);
        Assert.Equal("other", BoundName(3));
        // Calling the handler directly takes the place of a drag that has just ended. The tip has
        // to name the constraint that holds the chair.
        ModelSublineCom.Get.onEndOpt!(chair.Transform);
        Assert.Contains("位移约束", tips[^1]);

        // It comes along with a source that is dragged, too.
        tips.Clear();
        // When the source is selected as well, both are dragged together, so there is nothing to
        // explain.
        ObjSelectCom.Get.ClearAndAddSelectEntitys([other, chair]);
        ModelSublineCom.Get.onEndOpt!(chair.Transform);
        Assert.Empty(tips);
    });

    [Fact]
    public void An_object_stands_between_two_sources_of_the_same_weight() => Run(() =>
    {
        var (chair, ball) = AddChairAndBall();
        var other = AddProp("pro/ball", TargetPlace - Vector3.UnitX, "other");
        Tap("关系", "约束", "位移约束", "指定约束");
        TapInViewport(ball);
        Tap("指定约束");
        TapInViewport(other);
        // The first source has weight 100 and the second joins with 0, so the two cells can be
        // told apart by their numbers.
        Type("100", "50");
        Type("0", "50");
        Assert.Equal(["指定约束", "解除", "开关", "50", "key", "50"], Captions(BottomRow(3)));
        var place = chair.Transform.Position;
        // With weights of 50 and 50 the object takes half of each source's movement: 2 along Z for
        // one of them moves the chair by 1.
        Move(ball.Transform, 2 * Vector3.UnitZ);
        Near(place + Vector3.UnitZ, chair.Transform.Position);
    });

    [Fact]
    public void Changing_the_pivot_of_a_constrained_object_does_not_move_it() => Run(() =>
    {
        var (chair, ball) = AddChairAndBall();
        // Moving the pivot changes the object's own transform, so the test watches the model below
        // it, which has to stay where it is.
        var model = chair.Transform.Children[0];
        var place = model.Position;
        DragPivot(chair.Transform, Vector3.One);
        Frames();
        Tap("关系", "约束", "位移约束", "指定约束");
        TapInViewport(ball);
        // The pivot moved once before the constraint existed. This second time the constraint is
        // active and could pull the object to another place.
        DragPivot(chair.Transform, Vector3.One);
        Frames();
        Near(place, model.Position);
        Tap("位置", "轴心", "重置轴心");
        Near(place, model.Position);
    });

    [Fact]
    public void A_deleted_channel_stays_free_after_save_and_load() => Run(() =>
    {
        var (_, ball) = AddChairAndBall();
        Tap("关系", "约束", "父子约束", "指定约束");
        TapInViewport(ball);
        Send(Method.EditChannelBoxNode,
            new EditChannelBoxNode { OperType = EditChannelBoxNode.Types.OperType.DeleteChannel, CAxis = ChannelAxis.MoveY });
        Frames();
        SaveAndReload();
        Move(Named("target").Transform, Vector3.One);
        // The target moves by 1 on each axis. X goes from -1 to 0 and Z from 0 to 1, but Y stays
        // at 0 because its channel was deleted.
        Near(new(0, 0, 1), Named("chair").Transform.Position);
    });

    [Fact]
    public void An_adsorbed_prop_follows_the_chosen_bone_with_the_edited_offset() => Run(() =>
    {
        var mira = AddActor(at: new(0, 0.4f, 0));
        var sword = AddProp("pro/sword", new(-2, 0, 0), "sword");
        Select(sword);
        Tap("关系", "吸附");
        AdsorbTo(mira, BonePath.Head);
        // The second attachment becomes the one that is followed, and the first stays in the list
        // as "位置1".
        AdsorbTo(mira, BonePath.Spine);
        Assert.Equal(sword, ObjSelectCom.Get.ActiveNode);
        // Tapping the figure must only choose a bone. It may not select the figure in place of the
        // sword.
        Assert.False(OptModelIkCom.Get.IsTargetObj(mira.Transform));
        var second = BoundName(2);
        Tap("切换对象", "位置1");
        Assert.NotEqual(second, BoundName(2));
        var tips = new List<string>();
        // The listener lives only for this call, so exactly one tip is expected, and it has to
        // point to the edit button.
        using (EventManager.AddEventListener(UIEvent.SHOW_TIPS, (tip, _) => tips.Add(tip)))
            ModelSublineCom.Get.onEndOpt!(sword.Transform);
        Assert.Contains("编辑", Assert.Single(tips));
        Tap("位置2", "编辑");
        // During the edit the sword moves by itself, and the step of 1 upward becomes part of its
        // distance to the bone.
        Move(sword.Transform, Vector3.UnitY);
        Deselect();   // ends the edit

        SaveAndReload();
        Move(All<ArchiveActor>().Single().Transform, Vector3.UnitZ);
        // Y = 1 comes from the edited offset and Z = 1 from the figure's own step, so both have
        // survived the reload.
        Near(new(-2, 1, 1), Named("sword").Transform.Position);
        Select(Named("sword"));
        Tap("关系", "吸附");
        Assert.Equal((second, "100"), (BoundName(2), Captions(BottomRow(2))[3]));
    });

    [Fact]
    public void A_hand_is_picked_through_the_prop_that_lies_in_it() => Run(() =>
    {
        var mira = AddActor();
        var hand = Bone(mira, BonePath.RightHand);
        // The ball is placed just below the hand, so it lies close to the point where the bone is
        // tapped.
        var ball = AddProp("pro/ball", hand.Position - new Vector3(0, 0.1f, 0));
        Select(ball);
        Tap("关系", "吸附");
        AdsorbTo(mira, BonePath.RightHand);
        var offset = Vector3.Distance(hand.Position, ball.Transform.Position);
        Play("cheering", actors: mira);
        Assert.Equal("RightHand", BoundName(2));
        // The animation moves the hand, so an unchanged distance shows that the ball follows the
        // bone and not only the figure.
        Assert.Equal(offset, Vector3.Distance(hand.Position, ball.Transform.Position), 0.001f);
    });

    // The tap on the figure finds a fingertip.
    [Theory, InlineData("sword", true), InlineData("chair", false)]
    public void A_prop_with_a_handhold_comes_into_the_hand(string prop, bool isHeld) => Run(() =>
    {
        var mira = AddActor();
        var hand = Bone(mira, BonePath.LeftHand);
        var finger = Bone(mira, BonePath.LeftHandIndex3);
        var item = AddProp("pro/" + prop, new(2, 0, 0), "item");
        // The prop carries a child, which must not keep it from coming into the hand.
        AddProp("pro/ball", new(2, 0.5f, 0)).Transform.SetParent(item.Transform);
        // The finger's rotation is kept from before the attachment, to tell afterwards whether the
        // hand has closed.
        var bend = finger.LocalRotation;
        Select(item);
        Tap("关系", "吸附");
        AdsorbTo(mira, BonePath.LeftHandIndex3);
        // The tap meets the last joint of a finger, but the prop is attached to the hand.
        Assert.Equal("LeftHand", BoundName(2));
        Assert.Equal(isHeld, Maths.Angle(bend, finger.LocalRotation) > 10);
        // Without a handhold the chair is only attached: it stays at its place, and the fingers do
        // not bend.
        if (!isHeld)
        {
            Near(new(2, 0, 0), item.Transform.Position);
            return;
        }
        // The blade points to the thumb's side, and the hilt touches the palm.
        Assert.InRange(Vector3.Dot(item.Transform.Forward, hand.Forward), 0.95f, 1);
        Assert.InRange(Vector3.Distance(hand.Position, item.Transform.Position), 0.07f, 0.1f);
        // The place is measured from the hand, so it can be compared later, wherever the walk has
        // taken the hand.
        var place = hand.ToLocal(item.Transform.Position);
        var grip = finger.LocalRotation;
        SaveAndReload();
        // The figure from before the reload is no longer the one in the scene, so it is fetched
        // again.
        mira = All<ArchiveActor>().Single();
        Play("walking", actors: mira);
        Near(place, Bone(mira, BonePath.LeftHand).ToLocal(Named("item").Transform.Position));
        Assert.True(Maths.Angle(grip, Bone(mira, BonePath.LeftHandIndex3).LocalRotation) < 1, "The pose has opened the hand.");
        // The right hand follows the walk, so only the hand that holds something keeps its grip.
        Assert.True(Maths.Angle(grip, Bone(mira, BonePath.RightHandIndex3).LocalRotation) > 10);

        // One that lies in the hand already stays as the user has put it.
        item = (ArchiveProp)Named("item");
        Select(item);
        Tap("关系", "吸附", "解除");
        // The sword is turned by 90 after its release. Attaching it again must keep this rotation
        // and not lay it back into the standard grip.
        item.Transform.Turn(Vector3.UnitZ, 90);
        var turned = item.Transform.Rotation;
        AdsorbTo(mira, BonePath.LeftHand);
        Assert.True(Maths.Angle(turned, item.Transform.Rotation) < 0.1f);
    });

    [Theory, InlineData(BonePath.LeftHand, BonePath.LeftHandMiddle1), InlineData(BonePath.RightHand, BonePath.RightHandMiddle1)]
    public void A_bag_hangs_from_either_hand(BonePath hand, BonePath knuckle) => Run(() =>
    {
        var mira = AddActor();
        var bag = AddProp("pro/bag", new(2, 0, 0));
        Select(bag);
        Tap("关系", "吸附");
        AdsorbTo(mira, hand);
        // The direction from the hand to the knuckle stands for the fingers. A product of at least
        // 0.9 with the bag's downward direction allows about 26 degrees between them.
        var toFingers = Vector3.Normalize(Bone(mira, knuckle).Position - Bone(mira, hand).Position);
        Assert.InRange(Vector3.Dot(toFingers, -bag.Transform.Up), 0.9f, 1);
    });

    [Fact]
    public void The_hand_takes_what_replaces_the_prop_that_it_holds() => Run(() =>
    {
        var mira = AddActor();
        var hand = Bone(mira, BonePath.RightHand);
        Select(AddProp("pro/guitar", new(2, 0, 0)));
        Tap("关系", "吸附");
        AdsorbTo(mira, BonePath.RightHand);
        Send(Method.ReplaceObject, new ReplaceObject { Id = "sword", Path = "pro/handheld/sword" });
        // The replacement is finished only some time after the request, so the test waits before
        // it looks at the hand.
        WaitFor(Method.ReplaceObject);
        Play("walking", actors: mira);
        // The guitar must be gone, and the sword has to lie in the hand by the same measures as
        // one that was attached directly.
        var sword = Assert.Single(All<ArchiveProp>());
        Assert.Equal("sword", sword.id);
        Assert.InRange(Vector3.Distance(hand.Position, sword.Transform.Position), 0.07f, 0.1f);
        Assert.InRange(Vector3.Dot(sword.Transform.Forward, hand.Forward), 0.95f, 1);
    });

    [Theory]
    [InlineData(BonePath.RightHand, BonePath.RightHandThumb2, BonePath.RightHandThumb3, BonePath.RightHandIndex3)]
    [InlineData(BonePath.LeftHand, BonePath.LeftHandThumb2, BonePath.LeftHandThumb3, BonePath.LeftHandIndex3)]
    public void The_thumb_lies_round_a_thick_prop(BonePath hand, BonePath middle, BonePath end, BonePath index) => Run(() =>
    {
        var tomo = AddActor("tomo");
        var cup = AddProp("pro/cup", new(2, 0, 0));
        Select(cup);
        Tap("关系", "吸附");
        AdsorbTo(tomo, hand);
        // The joints are measured in the cup's own space, so neither the pose nor the side of the
        // body matters.
        Vector3[] thumb = [.. new[] { Bone(tomo, middle), Bone(tomo, end), Tip(end) }.Select(PlaceAtCup)];
        // The length over X and Z is the distance from the cup's upright axis, so the whole thumb
        // has to lie close round it.
        Assert.All(thumb, static place => Assert.InRange(new Vector2(place.X, place.Z).Length(), 0.048f, 0.065f));
        Assert.InRange(thumb[2].Y - PlaceAtCup(Tip(index)).Y, 0.015f, 0.022f);   // on the finger, but not in it

        Transform Tip(BonePath bone) => Bone(tomo, bone).Children[0];
        Vector3 PlaceAtCup(Transform joint) => cup.Transform.ToLocal(joint.Position);
    });

    [Theory]
    [InlineData(BonePath.RightHand, BonePath.RightHandThumb3, BonePath.RightHandIndex3, BonePath.RightHandMiddle3)]
    [InlineData(BonePath.LeftHand, BonePath.LeftHandThumb3, BonePath.LeftHandIndex3, BonePath.LeftHandMiddle3)]
    public void Three_fingertips_hold_a_pen(BonePath hand, BonePath thumb, BonePath index, BonePath middle) => Run(() =>
    {
        var tomo = AddActor("tomo");
        var pen = AddProp("pro/pen", new(2, 0, 0));
        Select(pen);
        Tap("关系", "吸附");
        AdsorbTo(tomo, hand);
        foreach (var finger in new[] { thumb, index, middle })
        {
            var bone = Bone(tomo, finger);
            // The middle between the last joint and its end stands for the fingertip, measured in
            // the space of the pen.
            var place = pen.Transform.ToLocal((bone.Position + bone.Children[0].Position) / 2);
            Assert.InRange(place.X, -0.05f, -0.006f);   // near the nib
            const float AxisHeight = 0.0058f;
            // Y and Z give the distance from the pen's long axis, which runs 0.0058 above its
            // origin. The lower limit keeps the finger out of the pen and the upper one keeps it
            // close.
            Assert.InRange(new Vector2(place.Y - AxisHeight, place.Z).Length(), 0.007f, 0.019f);   // beside the pen, but not in it
        }
    });

    [Fact]
    public void The_row_names_the_source_that_is_followed_whatever_is_undone() => Run(() =>
    {
        var mira = AddActor(at: new(0, 0.4f, 0));
        var sword = AddProp("pro/sword", new(-2, 0, 0));
        Select(sword);
        Tap("关系", "吸附");
        AdsorbTo(mira, BonePath.Head);
        AdsorbTo(mira, BonePath.Spine);
        Tap("约束", "父子约束");
        // The source attached last is the one followed, and the constraint row has to show the
        // same one as the attachment row.
        var followed = BoundName(3);
        // This takes back the second attachment, so the row has to name the first bone again.
        Undo();
        Settle();
        Assert.NotEqual(followed, BoundName(3));
        Redo();
        Settle();
        Assert.Equal((followed, "100"), (BoundName(3), Captions(BottomRow(3))[3]));

        // Ten pixels count as one, so this goes from 100 down to 0. Even without weight the source
        // is still named, because no other has taken its place.
        Drag("100", -1000);
        Assert.Equal((followed, "0"), (BoundName(3), Captions(BottomRow(3))[3]));
        Undo();
        Settle();
        Assert.Equal((followed, "100"), (BoundName(3), Captions(BottomRow(3))[3]));
        // Choosing the first position hands the full weight to the other source, and the row
        // follows with its name.
        Tap("吸附", "切换对象", "位置1", "约束", "父子约束");
        Assert.NotEqual(followed, BoundName(3));
        Assert.Equal("100", Captions(BottomRow(3))[3]);
        // One undo has to bring back the name and the weight together, although the choice changed
        // both sources.
        Undo();
        Settle();
        Assert.Equal((followed, "100"), (BoundName(3), Captions(BottomRow(3))[3]));
    });

    [Fact]
    public void A_deleted_source_leaves_the_row() => Run(() =>
    {
        var (chair, ball) = AddChairAndBall();
        Tap("关系", "约束", "位移约束", "指定约束");
        TapInViewport(ball);
        Assert.False(IsDisabled("解除"));
        ball.Delete();
        // The deletion is made directly on the node, so the report has to tell the row about it.
        EngineChangeCom.Get.Report();
        Settle();
        Assert.True(IsDisabled("解除"));
        // The constraint had this one source only, so it goes away with it.
        Assert.Null(ConstraintCom.Get.GetConstraint(chair.index, ConstraintType.CstPos));
    });
}
