using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Xunit;
using static Tovix3.SaveTovixPose.Types;

namespace Tovix.Tests;

/// <summary>A pose is the user's work: no way of keeping or moving a figure may lose any of it.</summary>
public sealed class ActorTests : FigureTest
{
    [Fact]
    public void A_figure_is_a_place_with_a_model_that_can_be_posed() => Run(() =>
    {
        LoggedErrors.Expect("nobody.txb");
        var mira = AddActor();
        Assert.Equal(("mira(Clone)_parent", "mira(Clone)"), (mira.Object.Name, mira.Transform.Children[0].Object.Name));
        Assert.Equal(["basic", "hands", "pair"], mira.Object.Below<TovixActor>()!.pose_lib);
        Assert.NotNull(mira.defaultPose);
        var record = mira.Archive();
        Assert.Equal([-1, -1, -1, -1, -1], record.Ext.Unpack<ActorExt>().QuickSelect.Select(static s => s.ID));
        Send(Method.AddActor, new AddActor { Id = "nobody", Path = "ch/movable/nobody" });
        Frames();
        Assert.Single(All<ArchiveActor>());
    });

    // The handles' weights are for poses of the library: a file must come back whole.
    [Fact]
    public void A_pose_outlives_the_file() => Run(() =>
    {
        var (mira, tomo) = (AddActor(at: new(1, 0, 0)), AddActor("tomo", new(-1, 0, 0)));
        mira.Transform.Euler = new(0, 40, 0);
        PoseByHand(mira);
        PoseByHand(tomo, 2);
        tomo.rig.GetIK(IKtype.LeftHand)!.poseWeight = 0;
        mira.isShowFK = false;
        Bone(mira, BonePath.Head).LocalScale = new(1.5f);
        Bone(mira, BonePath.LeftToeBase).Position += Vector3.UnitY / 50;
        var (head, toe) = (Bone(mira, BonePath.Head).WorldScale, Bone(mira, BonePath.LeftToeBase).LocalPosition);
        mira.quickSelects[1] = new() { ID = 1, IkfkName = { "ikLeftHand" } };
        var (poses, hips) = (new[] { JointRotations(mira), JointRotations(tomo) }, Bone(mira, BonePath.Hips).Position);
        Save(File("figures"));
        Load(File("figures"));
        var (again, other) = (All<ArchiveActor>().Single(static a => a.id == "mira"), All<ArchiveActor>().Single(static a => a.id == "tomo"));
        AssertSamePose(poses[0], again);
        AssertSamePose(poses[1], other);
        Near(hips, Bone(again, BonePath.Hips).Position);
        Near(head, Bone(again, BonePath.Head).WorldScale);
        Near(toe, Bone(again, BonePath.LeftToeBase).LocalPosition);
        Assert.Equal(("ikLeftHand", false), (again.quickSelects[1].IkfkName.Single(), again.isShowFK));
    });

    [Fact]
    public void A_copy_takes_the_pose() => Run(() =>
    {
        var mira = AddActor();
        PoseByHand(mira);
        var copy = (ArchiveActor)AssetsCom.Get.CopyAsset(mira)!;
        AssertSamePose(JointRotations(mira), copy);
        Assert.NotEqual(mira.index, copy.index);
    });

    [Fact]
    public void Undo_and_redo_go_through_poses_however_they_were_made() => Run(() =>
    {
        var history = OperStackCom.Get;
        var (mira, tomo) = (AddActor(), AddActor("tomo", new(1, 0, 0)));
        var rest = JointRotations(tomo);
        PoseByHand(mira);
        history.RecordPoses(mira);
        var first = JointRotations(mira);
        Play("onChair", actors: tomo);
        var sitting = JointRotations(tomo);
        // As a slider does it: nobody tells the history.
        Bone(mira, BonePath.LeftHandIndex2).Turn(Vector3.UnitZ, 40);
        Bone(mira, BonePath.Head).LocalScale = new(2);
        var second = JointRotations(mira);

        Step(OperHistory.Types.OperType.Last);
        AssertSamePose(first, mira);
        Near(Vector3.One, Bone(mira, BonePath.Head).LocalScale);
        AssertSamePose(sitting, tomo);
        Step(OperHistory.Types.OperType.Last);
        AssertSamePose(rest, tomo);
        AssertSamePose(first, mira);
        Step(OperHistory.Types.OperType.Next);
        AssertSamePose(sitting, tomo);
        Step(OperHistory.Types.OperType.Next);
        AssertSamePose(second, mira);

        static void Step(OperHistory.Types.OperType way)
        {
            Send(Method.OperHistory, new OperHistory { OperType = way });
            Frames(2);
        }
    });

    // The first one too, and only for the figure that was dragged.
    [Fact]
    public void A_drag_is_one_step_back() => Run(() =>
    {
        var (mira, handles) = (AddActor(), ModelSublineCom.Get);
        PoseByHand(mira);
        Select(mira);
        var (before, hand) = (JointRotations(mira), mira.rig.GetIK(IKtype.LeftHand)!);
        handles.SetTarget(hand.Transform, null, updatePos: true);
        handles.onStartOpt!(hand.Transform);
        hand.Transform.Position += new Vector3(0.1f, 0.2f, 0.1f);
        Frames(3);
        handles.onEndOpt!(hand.Transform);
        Frames(2);
        var after = JointRotations(mira);
        Assert.True(Maths.Angle(before["LeftForeArm"], after["LeftForeArm"]) > 1);
        OperStackCom.Get.Undo();
        AssertSamePose(before, mira);
        OperStackCom.Get.Redo();
        AssertSamePose(after, mira);
    });

    [Fact]
    public void Replaced_figures_keep_pose_and_belongings() => Run(() =>
    {
        OpenLibrary();
        var (mira, ball) = (AddActor(at: new(1, 0, 2)), AddProp("pro/ball"));
        mira.Transform.Euler = new(0, 70, 0);
        PoseByHand(mira, from: "throwing");
        Send(Method.SetAdsorbNode, new SetAdsorbNode { PropIndex = ball.index, Info = new() { ActorIndex = mira.index, Path = "Head", Name = "头" } });
        Frames();
        ball.Transform.LocalPosition = new(0, 0.2f, 0);
        var group = Node<ArchiveGroup>(AssetsCom.Get.AddGroup());
        group.AddToGroup(mira);
        Select(mira);
        var pose = JointRotations(mira);
        Send(Method.ReplaceObject, new ReplaceObject { Id = "tomo", Path = "ch/movable/tomo" });
        Frames(3);

        var tomo = All<ArchiveActor>().Single();
        Assert.Equal(ReplaceObject.Types.OperType.ReplaceFinish, WaitFor<ReplaceObject>(Method.ReplaceObject).OperType);
        AssertSamePose(pose, tomo);
        Near(new(1, 0, 2), tomo.Transform.Position);
        Assert.Equal([tomo], group.members);
        Assert.Same(Bone(tomo, BonePath.Head), ball.Transform.Parent);
        Near(new(0, 0.2f, 0), ball.Transform.LocalPosition);
        var sword = All<ArchiveProp>().Single(static p => p.id == "sword");
        Assert.True(Vector3.Distance(sword.Transform.Position, Bone(tomo, BonePath.RightHand).Position) < 0.2f);

        Save(File("replaced"));
        Load(File("replaced"));
        Assert.Equal("tomo", All<ArchiveActor>().Single().id);
        AssertSamePose(pose, All<ArchiveActor>().Single());
        Assert.Same(Bone(All<ArchiveActor>().Single(), BonePath.Head), All<ArchiveProp>().Single(static p => p.id == "ball").Transform.Parent);
    });

    [Fact]
    public void Replaced_props_keep_place_and_belongings() => Run(() =>
    {
        var (table, ball) = (AddProp("pro/table", new(1, 0, 2)), AddProp("pro/ball", new(1, 0.8f, 2)));
        ball.Transform.SetParent(table.Transform);
        Select(table);
        Send(Method.ReplaceObject, new ReplaceObject { Id = "chair", Path = "pro/chair" });
        Frames(3);
        Assert.False(table.Alive());
        var chair = All<ArchiveProp>().Single(p => p != ball);
        Assert.Equal(("chair", "pro/chair"), (chair.id, chair.Archive().Ext.Unpack<PropExt>().FilePath));
        Near(new(1, 0, 2), chair.Transform.Position);
        Assert.Same(chair.Transform, ball.Transform.Parent);
        Near(new(1, 0.8f, 2), ball.Transform.Position);
    });

    [Fact]
    public void Self_made_poses_and_figures_come_back() => Run(() =>
    {
        var (mira, store) = (AddActor(), ArchiveCom.Get.diyPoseData);
        PoseByHand(mira);
        var pose = JointRotations(mira);
        Select(mira);
        Assert.True(Keep(OperTarget.Pose));
        Assert.True(Keep(OperTarget.Actor));
        ArchiveCom.Get.ReadLocalDiyPose();   // as the next start does

        Play("relaxed", actors: mira);
        Select(mira);
        AssetsCom.Get.PlayLocalPose(store.diyposeList[^1]);
        AssertSamePose(pose, mira);
        AssertSamePose(pose, (ArchiveActor)AssetsCom.Get.LoadDiyArchiveNode(store.diyActorList[^1])!);
    });

    [Fact]
    public void The_store_of_self_made_things_is_edited_by_place() => Run(() =>
    {
        var store = ArchiveCom.Get.diyPoseData;
        while (store.diyPropList.Count > 0) Keep(OperTarget.Prop, OperType.Delete);
        Select(AddProp("pro/chair", name: "chair"));
        Assert.True(Keep(OperTarget.Prop));
        Select(AddProp("pro/ball", name: "ball"));
        Assert.True(Keep(OperTarget.Prop, OperType.Copy));
        Assert.True(Keep(OperTarget.Prop, OperType.OverWrite, 1));
        Assert.True(Keep(OperTarget.Prop, OperType.Delete, 7));
        Assert.False(Keep(OperTarget.Prop, OperType.OverWrite, 7));
        Assert.False(Keep(OperTarget.Pose));   // a ball has no pose
        Assert.Equal(["chair", "ball"], store.diyPropList.Select(static n => n.Name));
        ArchiveCom.Get.ReadLocalDiyPose();
        Assert.Equal(["chair", "ball"], store.diyPropList.Select(static n => n.Name));
        Assert.True(Keep(OperTarget.Prop, OperType.Delete));
        Assert.True(Keep(OperTarget.Prop, OperType.Delete));
        ArchiveCom.Get.ReadLocalDiyPose();
        Assert.Empty(store.diyPropList);
    });

    [Fact]
    public void A_whole_scene_is_kept_with_its_ties() => Run(() =>
    {
        var (mira, ball) = (AddActor(), AddProp("pro/ball"));
        Send(Method.SetAdsorbNode, new SetAdsorbNode { PropIndex = ball.index, Info = new() { ActorIndex = mira.index, Path = "LeftHand", Name = "左手" } });
        Frames();
        Assert.True(Keep(OperTarget.Scene));
        var kept = ArchiveCom.Get.diyPoseData.diySceneList[^1];
        Assert.DoesNotContain(kept.Nodes, static n => n.Name == "c_0");
        AssetsCom.Get.LoadDiyArchiveNode(kept);
        Frames();
        var again = All<ArchiveActor>().Single(a => a != mira);
        Assert.Same(Bone(again, BonePath.LeftHand), All<ArchiveProp>().Single(p => p != ball).Transform.Parent);
    });

    [Fact]
    public void An_unreadable_store_is_set_aside() => Run(() =>
    {
        var file = Path.Combine(Paths.Data, "pose", "5.txb");
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        System.IO.File.WriteAllText(file, "\u0001 no store");
        ArchiveCom.Get.ReadLocalDiyPose();
        Assert.Empty(ArchiveCom.Get.diyPoseData.diyQuadList);
        Assert.False(System.IO.File.Exists(file));
        Assert.True(System.IO.File.Exists(file + ".bad"));
    });

    static bool Keep(OperTarget target, OperType type = OperType.Save, int index = 0)
    {
        Heard.Clear();
        Send(Method.SaveTovixPose, new SaveTovixPose { OperTarget = target, OperType = type, Index = index });
        Frames(2);
        return Heard.Exists(static c => c.Main == Method.SaveTovixPoseDone);
    }
}
