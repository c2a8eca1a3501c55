/*
 * Checks that a figure's pose, shape, attachments and settings come through saving, loading,
 * copying, replacing and undoing, and that self-made entries are kept rightly in their store. A
 * test typically poses a figure, keeps its joint rotations, takes it one of these ways and
 * compares the outcome. After a load or a replacement the figure is another object, so it is
 * fetched anew from the scene. The store tests work on the lists in diyPoseData and the files
 * below Paths.Data, which can hold entries from before; they therefore empty a list first or look
 * at its last entry. EditStore sends their commands and tells whether the program confirmed them.
 */
using System.Numerics;
using Google.Protobuf;
using Tovix.Platform;
using Tovix3;
using Xunit;
using static Tovix3.SaveTovixPose.Types;

namespace Tovix.Tests;

/// <summary>Saving, copying, replacing and undoing must all preserve a figure's pose exactly.</summary>
public sealed class ActorTests : FigureTest
{
    [Fact]
    public void A_figure_is_a_node_with_a_rigged_model_as_its_child() => Run(() =>
    {
        // The error has to be announced before the command that causes it, the request for a
        // figure that doesn't exist.
        LoggedErrors.Expect("nobody.txb");
        var mira = AddActor();
        Assert.Equal(("mira(Clone)_parent", "mira(Clone)"), (mira.Object.Name, mira.Transform.Children[0].Object.Name));
        Assert.Equal(["basic", "pair"], mira.Object.Below<TovixActor>()!.pose_lib);
        Assert.NotNull(mira.defaultPose);
        var record = mira.Archive();
        // A slot in use carries its own number as ID, as with quickSelects[1] further down; the
        // five of a new figure hold -1.
        Assert.Equal([-1, -1, -1, -1, -1], record.Ext.Unpack<ActorExt>().QuickSelect.Select(static s => s.ID));
        Send(Method.AddActor, new AddActor { Id = "nobody", Path = "ch/movable/nobody" });
        Frames();
        // The failed request must leave no empty node behind.
        Assert.Single(All<ArchiveActor>());
    });

    [Fact]
    public void A_new_figure_is_whole_in_its_first_picture() => Run(() =>
    {
        // The pose command needs the figure's index before the figure exists. It is taken as the
        // highest index plus one, so no other node may be added between this line and the command.
        var lastNode = All<ArchiveBase>().Max(static node => node.index);
        Send(Method.AddActor, new AddActor { Id = "mira", Path = "ch/movable/mira" });
        Send(Method.PlayPose, new PlayPose
        {
            Id = "basic",
            Path = "pose/ch/movable/basic",
            Pose = "waving",
            Type = PlayPose.Types.PoseType.Body,
            Actors = { lastNode + 1 },
        });
        Frames(1);
        var skin = All<ArchiveActor>().Single().Object.Below<SkinnedRenderer>()!;
        // The baked vertices of the first frame must equal those three frames later. A figure that
        // was shown at rest first, or settled late, would differ.
        var first = skin.Bake().Positions;
        Frames(3);
        Assert.Equal(skin.Bake().Positions, first);
    });

    // The spine is not a child of the hips meanwhile, so its local position would be taken for a bone that the user has moved.
    [Fact]
    public void A_figure_keeps_its_shape_when_saved_or_restored_while_the_pelvis_is_held() => Run(() =>
    {
        var mira = AddActor();
        Bone(mira, BonePath.Spine).LocalScale = new(1.2f);
        // Holds the pose with the spine at 1.2, taken while the pelvis is free. It is put back
        // further down while the pelvis is held, the state in which the spine has another parent.
        var atRest = new OpCommitPose(mira);
        var restingHead = Bone(mira, BonePath.Head).Position;
        Bone(mira, BonePath.Spine).LocalScale = Vector3.One;
        Select(mira);
        Send(Method.Ikfkoperation,
            new IKFKOperation { OperType = IKFKOperation.Types.OperType.Select, Ikfkname = "ikPatpat", OptBool = true });
        // Turning the chosen handle by 20 is what brings the pelvis into the held state that the
        // test needs.
        Send(Method.EditChannelBoxNode, new EditChannelBoxNode
        {
            OperType = EditChannelBoxNode.Types.OperType.SetCurValue,
            CAxis = ChannelAxis.RotateY,
            OptValue = 20,
        });
        Frames(3);
        // Makes sure that the pelvis is held; otherwise the save and the undo below would run in
        // the ordinary state and prove nothing.
        Assert.True(mira.rig.GetIK(IKtype.Patpat)!.isTouching);
        var head = Bone(mira, BonePath.Head).Position;
        Save(File());

        atRest.Undo();
        // Lets go of the handles after the undo, so that the head is measured with the bones back
        // in their usual order.
        mira.rig.ClearAll();
        Near(restingHead, Bone(mira, BonePath.Head).Position);
        Load(File());
        Near(head, Bone(All<ArchiveActor>().Single(), BonePath.Head).Position);
    });

    [Fact]
    public void The_scale_of_the_hips_is_saved_and_undone() => Run(() =>
    {
        var mira = AddActor();
        Play("walking", actors: mira);
        // Used by itself here, apart from the history: it keeps the pose as it is at this moment,
        // and its Undo puts that back.
        var unscaled = new OpCommitPose(mira);
        // The head stands above the hips, so its position shows whether their scale has been
        // applied.
        var unscaledHead = Bone(mira, BonePath.Head).Position;
        Bone(mira, BonePath.Hips).LocalScale = new(1.3f);
        var scaledHead = Bone(mira, BonePath.Head).Position;
        Save(File());

        unscaled.Undo();
        Near(unscaledHead, Bone(mira, BonePath.Head).Position);
        Load(File());
        Near(scaledHead, Bone(All<ArchiveActor>().Single(), BonePath.Head).Position);
    });

    // Handle weights apply only to library poses; a loaded pose must be restored in full.
    [Fact]
    public void A_pose_survives_save_and_load() => Run(() =>
    {
        var mira = AddActor(at: new(1, 0, 0));
        var tomo = AddActor("tomo", new(-1, 0, 0));
        mira.Transform.Euler = new(0, 40, 0);
        PoseByHand(mira);
        PoseByHand(tomo, 2);
        // If loading went by handle weights, this 0 would keep the left arm from its saved pose.
        tomo.rig.GetIK(IKtype.LeftHand)!.poseWeight = 0;
        mira.isShowFK = false;
        Bone(mira, BonePath.Head).LocalScale = new(1.5f);
        // Shifts the toe by 0.02 against its joint. Rotations alone couldn't bring that back, so
        // the file must hold the bone's position too.
        Bone(mira, BonePath.LeftToeBase).Position += Vector3.UnitY / 50;
        var head = Bone(mira, BonePath.Head).WorldScale;
        var toe = Bone(mira, BonePath.LeftToeBase).LocalPosition;
        mira.quickSelects[1] = new() { ID = 1, IkfkName = { "ikLeftHand" } };
        // Measured after the edits above and before saving, as the values that the loaded figures
        // must show.
        var poses = new[] { JointRotations(mira), JointRotations(tomo) };
        var hips = Bone(mira, BonePath.Hips).Position;
        Save(File("figures"));
        Load(File("figures"));
        var loaded = All<ArchiveActor>().Single(static a => a.id == "mira");
        var other = All<ArchiveActor>().Single(static a => a.id == "tomo");
        AssertSamePose(poses[0], loaded);
        AssertSamePose(poses[1], other);
        Near(hips, Bone(loaded, BonePath.Hips).Position);
        Near(head, Bone(loaded, BonePath.Head).WorldScale);
        Near(toe, Bone(loaded, BonePath.LeftToeBase).LocalPosition);
        Assert.Equal(("ikLeftHand", false), (loaded.quickSelects[1].IkfkName.Single(), loaded.isShowFK));
    });

    [Fact]
    public void A_copy_has_the_same_pose() => Run(() =>
    {
        var mira = AddActor();
        PoseByHand(mira);
        var copy = (ArchiveActor)AssetsCom.Get.CopyAsset(mira)!;
        AssertSamePose(JointRotations(mira), copy);
        // The copy must be a node of its own, with its own index, and not the same figure under a
        // second reference.
        Assert.NotEqual(mira.index, copy.index);
    });

    [Fact]
    public void Undo_and_redo_cover_library_poses_and_unrecorded_edits() => Run(() =>
    {
        var mira = AddActor();
        var tomo = AddActor("tomo", new(1, 0, 0));
        var rest = JointRotations(tomo);
        PoseByHand(mira);
        // Makes the pose by hand a step of its own, so that the later undos stop at it and don't
        // run on to the rest pose.
        ReportEdit();
        var first = JointRotations(mira);
        Play("onChair", actors: tomo);
        var sitting = JointRotations(tomo);
        // Like a slider, this changes bones without a command.
        Bone(mira, BonePath.LeftHandIndex2).Turn(Vector3.UnitZ, 40);
        Bone(mira, BonePath.Head).LocalScale = new(2);
        ReportEdit();
        var second = JointRotations(mira);

        // The last steps are the pose of tomo and then the second edit of mira, and they are
        // undone in reverse. Both figures are checked, since a step of one must leave the other as
        // it is.
        Undo();
        AssertSamePose(first, mira);
        Near(Vector3.One, Bone(mira, BonePath.Head).LocalScale);
        AssertSamePose(sitting, tomo);
        Undo();
        AssertSamePose(rest, tomo);
        AssertSamePose(first, mira);
        Redo();
        AssertSamePose(sitting, tomo);
        Redo();
        AssertSamePose(second, mira);
    });

    // This must also hold for the first drag, before which the history is empty.
    [Fact]
    public void A_drag_is_one_undo_step() => Run(() =>
    {
        var mira = AddActor();
        var gizmo = ModelSublineCom.Get;
        PoseByHand(mira);
        Select(mira);
        // The pose by hand has not been reported, so the drag must take it as its starting point:
        // Undo has to return here and not to the rest pose.
        var before = JointRotations(mira);
        var hand = mira.rig.GetIK(IKtype.LeftHand)!;
        gizmo.SetTarget(hand.Transform, null, updatePos: true);
        // The test calls the gizmo's handlers itself, in the order of a drag. What happens between
        // start and end must become one step.
        gizmo.onStartOpt!(hand.Transform);
        hand.Transform.Position += new Vector3(0.1f, 0.2f, 0.1f);
        // The handle has moved, but the arm follows it in the frames after, so these must pass
        // before the drag ends.
        Frames(3);
        gizmo.onEndOpt!(hand.Transform);
        Frames(2);
        var after = JointRotations(mira);
        // A drag that turned nothing would pass the undo and redo checks below without meaning, so
        // the forearm must have turned.
        Assert.True(Maths.Angle(before["LeftForeArm"], after["LeftForeArm"]) > 1);
        OperStackCom.Get.Undo();
        AssertSamePose(before, mira);
        OperStackCom.Get.Redo();
        AssertSamePose(after, mira);
    });

    [Fact]
    public void A_replacement_figure_keeps_the_pose_and_attachments() => Run(() =>
    {
        OpenLibrary();
        var mira = AddActor(at: new(1, 0, 2));
        var ball = AddProp("pro/ball");
        mira.Transform.Euler = new(0, 70, 0);
        // This pose brings a sword, which gives the replacement something to take over besides the
        // ball that is attached by command.
        PoseByHand(mira, from: "throwing");
        Send(Method.SetAdsorbNode, new SetAdsorbNode
        {
            PropIndex = ball.index,
            Info = new() { ActorIndex = mira.index, Path = "Head", Name = "头" },
        });
        Frames();
        // Set after the frame in which the ball is attached, so that it counts from the head. The
        // same offset must be found on the new figure's head.
        ball.Transform.LocalPosition = new(0, 0.2f, 0);
        var group = Node<ArchiveGroup>(AssetsCom.Get.AddGroup());
        group.AddToGroup(mira);
        Select(mira);
        var pose = JointRotations(mira);
        // Names no node to replace, so it applies to the selection.
        Send(Method.ReplaceObject, new ReplaceObject { Id = "tomo", Path = "ch/movable/tomo" });
        Frames(3);

        var tomo = All<ArchiveActor>().Single();
        Assert.Equal(ReplaceObject.Types.OperType.ReplaceFinish, WaitFor<ReplaceObject>(Method.ReplaceObject).OperType);
        AssertSamePose(pose, tomo);
        Near(new(1, 0, 2), tomo.Transform.Position);
        // The new figure must take the old one's place in the group, with no dead member left
        // beside it.
        Assert.Equal([tomo], group.members);
        Assert.Same(Bone(tomo, BonePath.Head), ball.Transform.Parent);
        Near(new(0, 0.2f, 0), ball.Transform.LocalPosition);
        // The sword must go over to the new figure's hand. It is judged by its distance, below
        // 0.2, and not by an exact place.
        var sword = All<ArchiveProp>().Single(static p => p.id == "sword");
        Assert.True(Vector3.Distance(sword.Transform.Position, Bone(tomo, BonePath.RightHand).Position) < 0.2f);

        // Saves once more after the replacement, to check that the new id, the pose and the
        // attachment are also what gets written.
        Save(File("replaced"));
        Load(File("replaced"));
        Assert.Equal("tomo", All<ArchiveActor>().Single().id);
        AssertSamePose(pose, All<ArchiveActor>().Single());
        Assert.Same(Bone(All<ArchiveActor>().Single(), BonePath.Head),
            All<ArchiveProp>().Single(static p => p.id == "ball").Transform.Parent);
    });

    [Fact]
    public void A_replacement_prop_keeps_the_placement_and_children() => Run(() =>
    {
        var table = AddProp("pro/table", new(1, 0, 2));
        var ball = AddProp("pro/ball", new(1, 0.8f, 2));
        // The ball hangs on the table with a place of its own in the world. It has to change its
        // parent to the chair without moving from (1, 0.8, 2).
        ball.Transform.SetParent(table.Transform);
        Select(table);
        Send(Method.ReplaceObject, new ReplaceObject { Id = "chair", Path = "pro/chair" });
        Frames(3);
        Assert.False(table.Alive());
        var chair = All<ArchiveProp>().Single(p => p != ball);
        Assert.Equal("chair_parent", chair.Object.Name);
        // Both the id and the path in the archive must name the new model, or the old one would
        // come back on loading.
        Assert.Equal(("chair", "pro/chair"), (chair.id, chair.Archive().Ext.Unpack<PropExt>().FilePath));
        Near(new(1, 0, 2), chair.Transform.Position);
        Assert.Same(chair.Transform, ball.Transform.Parent);
        Near(new(1, 0.8f, 2), ball.Transform.Position);
    });

    [Fact]
    public void Self_made_poses_and_figures_survive_a_restart() => Run(() =>
    {
        var mira = AddActor();
        var store = ArchiveCom.Get.diyPoseData;
        PoseByHand(mira);
        var pose = JointRotations(mira);
        Select(mira);
        Assert.True(EditStore(OperTarget.Pose));
        Assert.True(EditStore(OperTarget.Actor));
        // Reads the lists from disk again, so the entries used below come from the files and not
        // from memory.
        ArchiveCom.Get.ReadLocalDiyPose();   // as at the next startup

        // Another pose is put on first, so that the stored one has something to change.
        Play("relaxed", actors: mira);
        Select(mira);
        // New entries go to the end of the list, so the last one is ours even if the store held
        // others before.
        AssetsCom.Get.PlayLocalPose(store.diyposeList[^1]);
        AssertSamePose(pose, mira);
        AssertSamePose(pose, (ArchiveActor)AssetsCom.Get.LoadDiyArchiveNode(store.diyActorList[^1])!);
    });

    [Fact]
    public void Self_made_entries_are_copied_overwritten_and_deleted_by_index() => Run(() =>
    {
        // The store may hold props from an earlier test. The loop below deletes at index 0 until
        // none is left.
        var store = ArchiveCom.Get.diyPoseData;
        while (store.diyPropList.Count > 0) EditStore(OperTarget.Prop, OperType.Delete);
        Select(AddProp("pro/chair", name: "chair"));
        Assert.True(EditStore(OperTarget.Prop));
        Select(AddProp("pro/ball", name: "ball"));
        Assert.True(EditStore(OperTarget.Prop, OperType.Copy));
        // Index 1 exists only because the copy has added a second entry to the chair.
        Assert.True(EditStore(OperTarget.Prop, OperType.OverWrite, 1));
        // Deleting past the end is confirmed and changes nothing, while overwriting past the end,
        // in the next line, is not confirmed.
        Assert.True(EditStore(OperTarget.Prop, OperType.Delete, 7));
        Assert.False(EditStore(OperTarget.Prop, OperType.OverWrite, 7));
        Assert.False(EditStore(OperTarget.Pose));   // a ball has no pose
        Assert.Equal(["chair", "ball"], store.diyPropList.Select(static n => n.Name));
        // The same list must come back from the file, which shows that the changes above were
        // written and not just made in memory.
        ArchiveCom.Get.ReadLocalDiyPose();
        Assert.Equal(["chair", "ball"], store.diyPropList.Select(static n => n.Name));
        // Both calls delete at index 0, since the second entry moves up after the first is gone.
        Assert.True(EditStore(OperTarget.Prop, OperType.Delete));
        Assert.True(EditStore(OperTarget.Prop, OperType.Delete));
        ArchiveCom.Get.ReadLocalDiyPose();
        Assert.Empty(store.diyPropList);
    });

    [Fact]
    public void Entries_that_another_copy_of_the_program_saved_meanwhile_are_kept() => Run(() =>
    {
        var store = ArchiveCom.Get.diyPoseData;
        while (store.diyPropList.Count > 0) EditStore(OperTarget.Prop, OperType.Delete);
        Select(AddProp("pro/chair", name: "first"));
        EditStore(OperTarget.Prop);
        Select(AddProp("pro/ball", name: "second"));
        EditStore(OperTarget.Prop);

        // The other copy deletes the first entry and adds one.
        var file = Path.Combine(Paths.Data, "pose", "4.txb");
        var others = DIYNode.Parser.ParseFrom(System.IO.File.ReadAllBytes(file));
        others.NodeArray.RemoveAt(0);
        others.NodeArray.Add(new ArchiveNode { Name = "third" });
        System.IO.File.WriteAllBytes(file, others.ToByteArray());

        // This copy lists first and second, but the file now holds second and third. Index 1 means
        // second here and third in the file, so the deletion has to go by the entry itself. What
        // remains is third alone.
        EditStore(OperTarget.Prop, OperType.Delete, 1);   // the second, as this copy lists them
        Assert.Equal(["third"], store.diyPropList.Select(static n => n.Name));
        // The list in memory must take over the change of the other copy too, or the next save
        // would undo it in the file.
        Assert.Equal(store.diyPropList, DIYNode.Parser.ParseFrom(System.IO.File.ReadAllBytes(file)).NodeArray);
    });

    [Fact]
    public void A_self_made_scene_keeps_its_attachments() => Run(() =>
    {
        var mira = AddActor();
        var ball = AddProp("pro/ball");
        Send(Method.SetAdsorbNode, new SetAdsorbNode
        {
            PropIndex = ball.index,
            Info = new() { ActorIndex = mira.index, Path = "LeftHand", Name = "左手" },
        });
        Frames();
        Assert.True(EditStore(OperTarget.Scene));
        var stored = ArchiveCom.Get.diyPoseData.diySceneList[^1];
        Assert.DoesNotContain(stored.Nodes, static n => n.Name == "c_0");
        // The entry is loaded beside the scene that it was made from, so there are now two figures
        // and two balls. The loaded ball must hang on the loaded figure's hand and not on the
        // first one's.
        AssetsCom.Get.LoadDiyArchiveNode(stored);
        Frames();
        var loaded = All<ArchiveActor>().Single(a => a != mira);
        Assert.Same(Bone(loaded, BonePath.LeftHand), All<ArchiveProp>().Single(p => p != ball).Transform.Parent);
    });

    [Fact]
    public void An_unreadable_store_file_is_renamed() => Run(() =>
    {
        var file = Path.Combine(Paths.Data, "pose", "5.txb");
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        // Text that can't be read as a store message, in place of the file that the next line
        // reads.
        System.IO.File.WriteAllText(file, "\u0001 no store");
        ArchiveCom.Get.ReadLocalDiyPose();
        Assert.Empty(ArchiveCom.Get.diyPoseData.diyQuadList);
        Assert.False(System.IO.File.Exists(file));
        // The content stays on disk under another name, out of the way of a later save to the same
        // file.
        Assert.True(System.IO.File.Exists(file + ".bad"));
    });

    /// <summary>
    /// Returns whether the confirmation came within two frames; a refused command shows by its
    /// absence. Earlier messages are cleared first, or the confirmation of a previous call would
    /// count for this one. Copying, overwriting and deleting go by index, 0 if none is given.
    /// </summary>
    static bool EditStore(OperTarget target, OperType type = OperType.Save, int index = 0)
    {
        Received.Clear();
        Send(Method.SaveTovixPose, new SaveTovixPose { OperTarget = target, OperType = type, Index = index });
        Frames(2);
        return Received.Exists(static c => c.Main == Method.SaveTovixPoseDone);
    }

    [Fact]
    public void A_save_during_a_preview_writes_the_users_own_pose_and_does_not_disturb() => Run(() =>
    {
        var mira = AddActor();
        PoseByHand(mira);
        var own = JointRotations(mira);
        SetPreview(true);
        Play("handsOnHips", actors: mira);
        var previewed = JointRotations(mira);
        // The preview must look different from the user's pose, or the test couldn't tell which of
        // the two was saved.
        AssertPoseChanged(own, mira);
        Save(File());
        // Saving needs the user's pose while the preview is on show, so afterwards the previewed
        // pose must be back and the preview still on.
        AssertSamePose(previewed, mira);
        Assert.True(AssetsCom.Get.isPlayPreviewPose);
        // Ending the preview gives the figure its own pose back; the file, loaded next, must hold
        // that same pose.
        SetPreview(false);
        AssertSamePose(own, mira);
        Load(File());
        AssertSamePose(own, All<ArchiveActor>().Single());
    });

    [Fact]
    public void A_replacement_during_a_preview_takes_the_users_own_pose() => Run(() =>
    {
        var mira = AddActor();
        PoseByHand(mira);
        var own = JointRotations(mira);
        SetPreview(true);
        Play("handsOnHips", actors: mira);
        // Sent while the preview is still on, so the joints on show are not the ones to take over.
        // The figure is named by its index here and need not be selected.
        Send(Method.ReplaceObject, new ReplaceObject { Id = "tomo", Path = "ch/movable/tomo", Object = mira.index });
        Frames(3);
        AssertSamePose(own, All<ArchiveActor>().Single());
    });

    /// <summary>
    /// Switches the preview on or off. Poses played while it is on are shown on the figure but
    /// don't replace its own pose.
    /// </summary>
    static void SetPreview(bool isOn)
    {
        const SetIsPreviewPose.Types.OperType Set = SetIsPreviewPose.Types.OperType.SetData;
        Send(Method.SetIsPreviewPose, new SetIsPreviewPose { OperType = Set, OptBool = isOn });
        Frames();
    }

    [Fact]
    public void A_copied_figure_keeps_its_channel_limits() => Run(() =>
    {
        var mira = AddActor();
        Select(mira);
        Send(Method.EditChannelBoxNode, new EditChannelBoxNode
        {
            OperType = EditChannelBoxNode.Types.OperType.SetAxisLock,
            CAxis = ChannelAxis.MoveY,
            OptBool = true,
        });
        Frames();
        var copy = AssetsCom.Get.CopyAsset(mira)!;
        // Limits are looked up by Transform, so the copy must have received a lock for its own.
        Assert.True(ChannelBoxCom.Get.IsLock(copy.Transform, SublineOptMode.Move, AxisType.Y));
    });
}
