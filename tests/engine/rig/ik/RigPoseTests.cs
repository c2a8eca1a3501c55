/*
 * Checks that a figure's pose survives capture, playback and mirroring, also while a handle is
 * held. ArchivePose turns the pose into a frame, RestorePose and PlayPose put a frame back, and
 * the bones are compared with a Snapshot, whose positions are in the world and whose rotations are
 * local. Slider and mirror commands go through EventManager and name no rig, so a test that
 * creates a second figure calls SetTarget before it posts further commands.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Xunit;
using OperTarget = Tovix3.SaveTovixPose.Types.OperTarget;

namespace Tovix.Tests;

public sealed class RigPoseTests : RigTest
{
    /// <summary>Gives every joint a random rotation, including fingers and toes.</summary>
    static void RandomizePose(IKComponent rig, int seed, float degrees = 20)
    {
        var random = new Random(seed);
        foreach (var (path, bone) in rig.fkNodes)
            if (!path.IsTip()) bone.LocalRotation = Maths.FromEuler(new Vector3(Next(), Next(), Next()) * degrees) * bone.LocalRotation;
        Bone(rig, BonePath.Hips).LocalPosition += new Vector3(Next(), Next(), Next()) * 0.2f;
        // The bones were written directly and not through a handle, so the rig is told before the
        // frames run.
        rig.AfterUpdatePose();
        Frames();

        // Maps 0..1 to -1..1: 0.25 becomes -0.5, which at 20 degrees is a turn of -10.
        float Next() => (float)random.NextDouble() * 2 - 1;
    }

    [Theory]
    [InlineData("tomo"), InlineData("mira"), InlineData("piko")]
    public void A_captured_pose_restores_every_joint(string id) => Run(() =>
    {
        var rig = CreateRig(id);
        RandomizePose(rig, 1);
        var before = Snapshot(rig);
        var frame = rig.ArchivePose(OperTarget.Pose);
        rig.fk.ResetTpose();
        // Shows that the pose was really lost; otherwise a restore that did nothing could pass.
        AssertGreater(MaxAngle(rig, before), 5, "T-pose");
        rig.GetIK(IKtype.LeftHand)!.poseWeight = 0;   // affects library poses only, not restoring
        rig.RestorePose(frame);
        AssertLess(MaxAngle(rig, before), 0.01f, "degrees");
        AssertLess(MaxDistance(rig, before), 1e-4f, "metres");
    });

    [Fact]
    public void A_hand_pose_changes_that_hand_only_and_the_figure_stays() => Run(() =>
    {
        var rig = CreateRig(at: new(1, 0, 0));
        EventManager.Post(FKComponet.CHANGE_FINGERS, FingerType.l_open_close, 100f, false);
        var fist = rig.ArchivePose(OperTarget.LeftHand);
        Assert.Equal(15, fist.Nodes.Count);
        Relax(CreateRig("tomo"));   // leaves the shared skeleton in another figure's pose
        SetTarget(rig);
        // The slider goes back to its middle and the hips go down, so playing the fist has fingers
        // to change and hips that it must leave alone.
        EventManager.Post(FKComponet.CHANGE_FINGERS, FingerType.l_open_close, 50f, false);
        Drag(rig, IKtype.Body, new(0, -0.2f, 0.1f));
        var before = Snapshot(rig);
        rig.PlayPose(fist);
        AssertLess((Bone(rig, BonePath.Hips).Position - before[BonePath.Hips].Position).Length(), 1e-5f, "hips");
        var changed = rig.fkNodes.Where(n => Maths.Angle(n.Value.LocalRotation, before[n.Key].Rotation) > 0.01f).Select(n => n.Key)
            .ToArray();
        // Compares enum values, so the finger bones of the left hand must stay one unbroken run in
        // BonePath.
        Assert.All(changed, path => Assert.InRange(path, BonePath.LeftHandIndex1, BonePath.LeftHandThumb4));
        // Assert.All accepts an empty list, so this shows that the fist really arrived.
        Assert.True(changed.Length >= 12);
    });

    static void SetTarget(IKComponent rig) => OptModelIkCom.Get.SetTarget(rig.Transform);

    /// <summary>
    /// Zero and two must both leave the hand alone, so the weight acts as a switch and not as a
    /// factor.
    /// </summary>
    [Theory, InlineData(0), InlineData(2)]
    public void A_part_of_the_body_takes_a_pose_only_with_a_weight_of_one(int weight) => Run(() =>
    {
        var rig = CreateRig();
        var frame = rig.ArchivePose(OperTarget.Pose);
        RandomizePose(rig, 2);
        var before = Snapshot(rig);
        rig.GetIK(IKtype.LeftHand)!.poseWeight = weight;
        rig.PlayPose(frame);
        // The cut is at the wrist: the hand and its fingers stay, while the forearm above them
        // takes the pose.
        BonePath[] kept = [BonePath.LeftHand, BonePath.LeftHandIndex2, BonePath.LeftHandThumb1];
        BonePath[] posed = [BonePath.RightHand, BonePath.LeftForeArm, BonePath.Spine, BonePath.LeftLeg];
        Assert.All(kept, path => AssertLess(Maths.Angle(Bone(rig, path).LocalRotation, before[path].Rotation), 0.01f, path.ToString()));
        Assert.All(posed, path => AssertGreater(Maths.Angle(Bone(rig, path).LocalRotation, before[path].Rotation), 0.5f, path.ToString()));
    });

    [Fact]
    public void Mirroring_twice_restores_the_pose() => Run(() =>
    {
        var rig = CreateRig(at: new(-1, 0, 0));
        RandomizePose(rig, 3);
        Relax(CreateRig("tomo"));   // the shared skeleton's pose must not affect the result
        SetTarget(rig);
        var before = Snapshot(rig);
        // Head and finger are compared in the figure's own space, since the mirror plane goes
        // through the figure, which stands at x = -1, and not through the world's origin.
        var head = Local(BonePath.Head);
        var hand = Local(BonePath.LeftHandIndex3);
        var nose = Bone(rig, BonePath.Head).Forward;
        EventManager.Post(IKComponent.MIRROR_FULLBODY);
        AssertLess((Local(BonePath.Head) - head * new Vector3(-1, 1, 1)).Length(), Millimetre, "head");
        AssertLess((Bone(rig, BonePath.Head).Forward - nose * new Vector3(-1, 1, 1)).Length(), Millimetre, "the turn of the head");
        AssertLess((Local(BonePath.RightHandIndex3) - hand * new Vector3(-1, 1, 1)).Length(), Millimetre, "finger");
        EventManager.Post(IKComponent.MIRROR_FULLBODY);
        AssertLess(MaxAngle(rig, before), 0.01f, "twice");
        AssertLess(MaxDistance(rig, before), 1e-4f, "twice");

        Vector3 Local(BonePath path) => rig.Transform.ToLocal(Bone(rig, path).Position);
    });

    /// <summary>
    /// The flag names the side that is overwritten: false copies left onto right, true copies right
    /// onto left.
    /// </summary>
    [Theory]
    [InlineData(false, BonePath.LeftHand, BonePath.RightHand), InlineData(true, BonePath.RightHand, BonePath.LeftHand)]
    public void One_side_can_be_mirrored_onto_the_other(bool isLeft, BonePath from, BonePath to) => Run(() =>
    {
        var rig = CreateRig();
        Drag(Bone(rig, from).Parent!, default, new(20, 30, 0));
        var before = Snapshot(rig);
        EventManager.Post(IKComponent.MIRROR_LEFT2RIGHT, isLeft);
        AssertLess(MaxDistance(rig, before, from, BonePath.Head), 1e-5f, "source side and head");
        // World positions serve here, as the figure is created without an offset and its mirror
        // plane is at x = 0.
        AssertLess((Bone(rig, to).Position - Bone(rig, from).Position * new Vector3(-1, 1, 1)).Length(), Millimetre, "mirrored hand");
        AssertGreater(MaxDistance(rig, before, to), 0.02f, "changed hand");
    });

    // A handle edited in the channel box stays held until the selection changes, and the scene may be saved meanwhile.
    [Fact]
    public void A_pose_can_be_captured_while_the_pelvis_is_held() => Run(() =>
    {
        var rig = CreateRig();
        var pelvis = Handle(rig, IKtype.Patpat);
        pelvis.LocalEuler += new Vector3(0, 20, 0);
        rig.OnTransform(pelvis, ChannelAxis.RotateY);
        Frames(2);
        // Captured before the end callback and compared below with the pose after it, so letting
        // go must not change what was captured.
        var frame = rig.ArchivePose(OperTarget.Pose);
        Frames(2);
        ModelSublineCom.Get.onEndOpt!(pelvis);
        Frames();
        var before = Snapshot(rig);
        rig.fk.ResetTpose();
        rig.RestorePose(frame);
        AssertLess(MaxAngle(rig, before), 0.02f, "degrees");
        // Proves that the turn of 20 degrees reached the hips; otherwise two equal rest poses
        // would pass.
        AssertGreater(Maths.Angle(Bone(rig, BonePath.Hips).LocalRotation, Quaternion.Identity), 15, "hips");
    });

    [Fact]
    public void Unknown_bones_and_cameras_of_a_frame_change_nothing() => Run(() =>
    {
        var rig = CreateRig();
        var before = Snapshot(rig);
        // A rotation with only X = 1 is a half turn, so applying one to a bone would show. The
        // path "5" is text that enum parsing would accept as a number.
        NodeTransform[] nodes = [new() { Path = "Camera", Rotation = new() { X = 1 } }, new() { Path = "Tail" },
            new() { Path = "LastBone" }, new() { Path = "5", Rotation = new() { X = 1 } }];
        rig.PlayPose(new Tovix3.Frame { Nodes = { nodes } });
        AssertLess(MaxAngle(rig, before), 0.01f, "pose");
    });

    [Fact]
    public void A_direct_pose_writes_the_bones_and_skips_unknown_names() => Run(() =>
    {
        var rig = CreateRig();
        var head = Bone(rig, BonePath.Head).LocalPosition;
        var turn = Maths.FromEuler(new(0, 40, 0));
        // A turn about Y has no X or Z part: 40 degrees gives Y = 0.342 and W = 0.940.
        NodeTransform Node(string path) => new() { Path = path, Position = new() { Y = 2 }, Rotation = new() { Y = turn.Y, W = turn.W } };
        rig.PlayPose(new() { Nodes = { Node("Tail"), Node("3"), Node("Hips"), Node("Head") } }, isEx: true);
        // Both nodes carry the position 0, 2, 0, but the hips take theirs while the head takes its
        // rotation alone.
        Assert.Equal(new(0, 2, 0), Bone(rig, BonePath.Hips).LocalPosition);
        Assert.Equal(head, Bone(rig, BonePath.Head).LocalPosition);
        AssertLess(Maths.Angle(turn, Bone(rig, BonePath.Head).LocalRotation), 0.1f, "head");
        AssertGreater(Maths.Angle(turn, Bone(rig, BonePath.LeftLeg).LocalRotation), 30, "bone number 3");
        Assert.Contains(Log.Recent, static line => line.Text == "Tail找不到骨骼");
    });

    [Fact]
    public void The_mirror_tables_pair_left_with_right() => Run(() =>
    {
        var rig = CreateRig();
        IKtype[] selected = [IKtype.LeftHand, IKtype.Body, IKtype.RightHand, IKtype.RightFoot];
        // The order counts, as sequences are compared element by element. The result holds no
        // Body, and it holds both feet although only the right one is selected.
        Assert.Equal(
            [IKtype.RightHand, IKtype.LeftHand, IKtype.LeftFoot, IKtype.RightFoot],
            rig.GetMirrors(selected.Select(type => rig.GetIK(type)!)).Select(static handle => handle.ikType));
        Assert.Equal(Muscle.Number("Right Foot Up-Down"), IKComponent.GetMuslceMirrorCfg()[Muscle.Number("Left Foot Up-Down")]);
    });

    [Fact]
    public void Closing_the_IK_frees_a_held_hand_until_the_next_drag() => Run(() =>
    {
        var rig = CreateRig();
        var before = Snapshot(rig);
        var hand = rig.GetIK(IKtype.LeftHand)!;
        hand.OnTouchBegin();
        // Closed between touch and move, so the handle goes on without the figure, and OnTouchEnd
        // must not apply the distance covered meanwhile.
        rig.CloseIK();
        Move(hand.Transform, new(0, 0.2f, 0.2f));
        hand.OnTouchEnd();
        AssertLess(MaxDistance(rig, before), Millimetre, "closed");
        Drag(hand.Transform, new(0, 0.2f, 0.2f));
        AssertGreater(MaxDistance(rig, before), 0.2f, "dragged again");
    });
}
