using System.Numerics;
using Tovix.Platform;
using Tovix3.Tools;
using OperTarget = Tovix3.SaveTovixPose.Types.OperTarget;

namespace Tovix3;

// Applying and capturing whole poses.
public sealed partial class IKComponent
{
    const float SameDegrees = 0.1f;   // If a bone's own rotation differs more from the rest of a record, that was edited.

    static readonly HashSet<HumanBone> LeftFingers = Fingers(HumanBone.LeftThumbProximal);
    static readonly HashSet<HumanBone> RightFingers = Fingers(HumanBone.RightThumbProximal);

    /// <summary>The bones that each handle's pose weight includes in, or excludes from, an applied pose.</summary>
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

    public void SetHumanPose(HumanPose pose)
    {
        PauseAnimation();
        WithSpineAttached(() => figure.Write(pose));
    }

    /// <summary>The figure's animation would overwrite whatever poses it.</summary>
    void PauseAnimation()
    {
        if (Actor is { isPlaying: true } playing) playing.isPlaying = false;
    }

    ArchiveActor? Actor => Object.Above<ArchiveActor>();

    // The pelvis handle can stay held while it is selected, and the spine is detached during that time.
    internal void WithSpineAttached(Action work)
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

    /// <summary>Captures the current pose as a frame.</summary>
    public Frame ArchivePose(OperTarget operType) => TovixActor.SavePose(this, operType);

    public void PlayPose(PoseLibItem item) => PlayPose(item.Pose);

    /// <summary>Applies a pose. Body parts whose handle has pose weight 0 are left unchanged.</summary>
    /// <param name="isEx">Writes the whole frame straight to the bones, without retargeting.</param>
    public void PlayPose(Frame frame, bool isEx = false)
    {
        Log.Info("PlayPose");
        if (isEx) WithSpineAttached(() => TovixActor.PlayPose2(frame, this));
        else TovixActor.PlayPose(this, frame, PosedBones());
        AfterUpdatePose();
    }

    /// <summary>Applies the whole frame regardless of pose weights, for undo, copying and loading. The selection is unaffected.</summary>
    /// <param name="sliders">The result of <see cref="GetSliders"/> when the frame was captured, if it is known.</param>
    public void RestorePose(Frame frame, IReadOnlyDictionary<string, float>? sliders = null)
    {
        TovixActor.PlayPose(this, frame);
        foreach (var (bone, saved) in BonesOf(frame))
        {
            if (saved.OwnRotation is not { } r) continue;
            var exact = new Quaternion(r.X, r.Y, r.Z, r.W);
            if (Maths.Angle(exact, bone.LocalRotation) < SameDegrees) bone.LocalRotation = exact;
        }
        // A pose places the body in the world, which is not exact below a parent that stretches the figure.
        if (frame.Nodes.FirstOrDefault(static node => node.Path == nameof(HumanBone.Hips))?.Position is { } place)
            Hips.LocalPosition = ProtocalTools.StructToVector3(place);
        if (sliders != null) AssumeSliders(sliders);
        BodyChanged();
    }

    /// <summary>The figure's bones that a frame poses.</summary>
    internal IEnumerable<(Transform Bone, NodeTransform Saved)> BonesOf(Frame frame)
    {
        foreach (var node in frame.Nodes)
        {
            var bone = Enum.TryParse<HumanBone>(node.Path, out var human) ? fk.GetBone(human)
                : Enum.TryParse<BonePath>(node.Path, out var path) ? GetBindingNode(path) : null;
            if (bone != null) yield return (bone, node);
        }
    }

    /// <summary>
    /// The pose as it stands, joint by joint. Unlike a frame, it can be put back without rounding errors. <see cref="BodyChanged"/> must
    /// follow if it stays.
    /// </summary>
    internal BodyState State
    {
        get
        {
            var joints = new Dictionary<Transform, Placement>();
            WithSpineAttached(() =>
            {
                foreach (var joint in fkNodes.Values.Concat(Enum.GetValues<HumanBone>().Select(figure.Bone).OfType<Transform>()))
                    joints[joint] = Placement.Of(joint);
            });
            return new(joints, GetSliders(), mpr.Posed);
        }
        set => WithSpineAttached(() =>
        {
            foreach (var (joint, placement) in value.Joints) placement.ApplyTo(joint);
            AssumeSliders(value.Sliders);
            mpr.Posed = value.Face;
        });
    }

    /// <summary>Moves a hand or foot as a part of a pose.</summary>
    internal void MoveEnd(End end, Vector3 position)
    {
        fik.MoveEnd(end, position);
        AfterUpdatePose();
    }

    /// <summary>Returns the bones that a pose may change, or null for all.</summary>
    HashSet<HumanBone>? PosedBones()
    {
        if (Array.TrueForAll(BonesByHandle, p => TakesPose(p.Handle))) return null;
        var bones = new HashSet<HumanBone>();
        foreach (var (handle, handleBones) in BonesByHandle)
            if (TakesPose(handle)) bones.UnionWith(handleBones);
        return bones;

        bool TakesPose(IKtype handle) => GetIK(handle) is not { poseWeight: not 1 };
    }

    /// <summary>Call this after any pose change that was not made through a handle.</summary>
    public void AfterUpdatePose()
    {
        if (!areSlidersAssumed) LeaveToPose();
        BodyChanged();
        // Keep the selection, so that the menu stays open while the user tries poses.
        ObjSelectCom.Get.ResetRootPos();
    }

    /// <summary>The sliders of a hand or foot that has another pose now count from that.</summary>
    void LeaveToPose()
    {
        var current = GetHumanPose();
        fk.LeaveToPose(current);
        foreach (var foot in feet) foot.LeaveToPose(current, fk.bindPose);
    }

    /// <summary>Rebases the handles, sliders and solver on the body's current pose.</summary>
    internal void BodyChanged()
    {
        CaptureToeRestPose();
        fk.UpdateBindPose();
        areSlidersAssumed = false;
        if (!steps.Enabled) return;   // handles are synced when the rig becomes active
        ResetIK();
        RebuildWeights();
    }
}
