using System.Numerics;
using Tovix.Platform;
using OperTarget = Tovix3.SaveTovixPose.Types.OperTarget;

namespace Tovix3;

// Whole poses: played, kept, mirrored.
public sealed partial class IKComponent
{
    static readonly HashSet<HumanBone> LeftFingers = Fingers(HumanBone.LeftThumbProximal), RightFingers = Fingers(HumanBone.RightThumbProximal);

    /// <summary>Handles whose pose weight says whether a pose takes their bones.</summary>
    static readonly (IKtype Handle, HumanBone[] Bones)[] BonesByHandle =
    [
        (IKtype.LeftFoot, [HumanBone.LeftFoot, HumanBone.LeftLowerLeg, HumanBone.LeftUpperLeg]),
        (IKtype.RightFoot, [HumanBone.RightFoot, HumanBone.RightLowerLeg, HumanBone.RightUpperLeg]),
        (IKtype.LeftHand, [HumanBone.LeftHand, .. LeftFingers]),
        (IKtype.RightHand, [HumanBone.RightHand, .. RightFingers]),
        (IKtype.LeftArmBend, [HumanBone.LeftUpperArm, HumanBone.LeftLowerArm]),
        (IKtype.RightArmBend, [HumanBone.RightUpperArm, HumanBone.RightLowerArm]),
        (IKtype.LeftShoulder, [HumanBone.LeftShoulder, HumanBone.LeftUpperArm]),
        (IKtype.RightShoulder, [HumanBone.RightShoulder, HumanBone.RightUpperArm]),
        (IKtype.spine, [HumanBone.Spine, HumanBone.Chest, HumanBone.UpperChest]),
        (IKtype.Head, [HumanBone.Neck, HumanBone.Head]),
    ];

    static HashSet<HumanBone> Fingers(HumanBone first) => [.. Enumerable.Range((int)first, 15).Select(static i => (HumanBone)i)];

    public HumanPose GetHumanPose()
    {
        var pose = new HumanPose();
        WithSpineAttached(() => figure.Read(pose));
        return pose;
    }

    public void SetHumanPose(HumanPose pose) => WithSpineAttached(() => figure.Write(pose));

    // A pelvis handle may stay touched while it is selected: its chest hangs elsewhere then.
    void WithSpineAttached(Action work)
    {
        if (detachedSpine == null)
        {
            work();
            return;
        }
        var pelvis = GetIK(IKtype.Patpat)!;
        Release(pelvis);
        work();
        Hold(pelvis);
    }

    public StandardSkeleton GetStandardSkeleton() => StandardSkeleton.Shared;

    /// <summary>The present pose as a frame.</summary>
    public Frame ArchivePose(OperTarget operType) => TovixActor.SavePose(this, operType);

    public void PlayPose(PoseLibItem item) => PlayPose(item.Pose);

    /// <summary>Handles with pose weight 0 keep their part of the body as it is.</summary>
    public void PlayPose(Frame frame)
    {
        Log.Info("PlayPose");
        TovixActor.PlayPose(this, frame, PosedBones());
        AfterUpdatePose();
    }

    /// <summary>For undo, copies and files: all of the frame, whatever the handles' weights, and the selection stays.</summary>
    public void RestorePose(Frame frame)
    {
        TovixActor.PlayPose(this, frame);
        BodyChanged();
    }

    /// <summary>Null: all.</summary>
    HashSet<HumanBone>? PosedBones()
    {
        if (Array.TrueForAll(BonesByHandle, p => GetIK(p.Handle)?.poseWeight != 0)) return null;
        var bones = new HashSet<HumanBone>();
        foreach (var (handle, handleBones) in BonesByHandle)
            if (GetIK(handle)?.poseWeight != 0) bones.UnionWith(handleBones);
        return bones;
    }

    /// <summary>After every change of pose that no handle made.</summary>
    public void AfterUpdatePose()
    {
        BodyChanged();
        ObjSelectCom.Get.ResetRootPos();   // the selection stays: whoever tries one pose after another must not lose the menu
    }

    /// <summary>Handles, sliders and solver go on from the body as it stands.</summary>
    internal void BodyChanged()
    {
        CaptureToeRestPose();
        fk.UpdateBindPose();
        if (!steps.Enabled) return;   // they look when they wake
        SyncHandles();
        RebuildWeights();
    }

    /// <summary>Left and right change places.</summary>
    public void MirrorFullbody()
    {
        SetHumanPose(GetHumanPose().Mirrored());
        var rotations = ExtraJoints.Select(static j => (j.Path, j.Joint.LocalRotation)).ToArray();
        foreach (var (path, rotation) in rotations)
            if (GetBindingNode(path.Mirrored()) is { } other) other.LocalRotation = Mirrored(rotation);
        AfterUpdatePose();
    }

    /// <summary>One side takes the other's pose: the left the right's with <paramref name="isLeft"/>.</summary>
    public void MirrorLeft2Right(bool isLeft)
    {
        var pose = GetHumanPose();
        for (var bone = HumanBone.Hips; bone <= HumanBone.UpperChest; bone++)
            if (bone.Mirrored() is var other && other != bone && IsLeft(bone) == isLeft && bone is not (HumanBone.LeftEye or HumanBone.RightEye))
                pose[bone] = pose[other] * new Vector3(1, -1, -1);
        SetHumanPose(pose);
        foreach (var (path, joint) in ExtraJoints)
            if (path.Mirrored() != path && path.IsLeft() == isLeft && GetBindingNode(path.Mirrored()) is { } other)
                joint.LocalRotation = Mirrored(other.LocalRotation);
        AfterUpdatePose();
    }

    // Left bones stand before their right ones.
    static bool IsLeft(HumanBone bone) => bone < bone.Mirrored();

    static Quaternion Mirrored(Quaternion rotation) => new(rotation.X, -rotation.Y, -rotation.Z, rotation.W);
}
