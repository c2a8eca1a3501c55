/*
 * Builds the constraints through which tracking moves an avatar, as child objects in three layers.
 * SetupRigging, which ModelAnimator calls at its start, creates the bone overrides and the arm
 * chains, builds the rig and then hands both arms to IK. Afterwards, callers turn bones through
 * Transforms and move arms through the targets and hints, and UseHandIK switches an arm between
 * the two ways. The object needs a Humanoid, from which the bones come.
 */
using Tovix.Platform;
using static Tovix.Platform.HumanBone;

namespace RuruzAdi;

/// <summary>Builds an avatar's rig: a rotation override for every bone, and a two-bone IK chain for each arm.</summary>
public sealed class RigAnimator : Component
{
    const string NamePrefix = "Rig:";

    readonly Dictionary<HumanBone, OverrideTransform> _transforms = [];
    TwoBoneIKConstraint? leftArm;
    TwoBoneIKConstraint? rightArm;
    TwoBoneIKConstraint? leftLeg;
    TwoBoneIKConstraint? rightLeg;

    public IReadOnlyDictionary<HumanBone, OverrideTransform> Transforms => _transforms;

    /// <summary>
    /// Null until the chain exists: the arms get theirs in SetupHands, the legs in SetupLegs.
    /// </summary>
    public Transform? leftHandTarget => leftArm?.Target;
    public Transform? leftHandHint => leftArm?.Hint;
    public Transform? rightHandTarget => rightArm?.Target;
    public Transform? rightHandHint => rightArm?.Hint;
    public Transform? leftLegTarget => leftLeg?.Target;
    public Transform? leftLegHint => leftLeg?.Hint;
    public Transform? rightLegTarget => rightLeg?.Target;
    public Transform? rightLegHint => rightLeg?.Hint;

    Humanoid anim => Get<Humanoid>()!;

    /// <summary>Both arms start on IK. The legs' layer stays empty until <see cref="SetupLegs"/>.</summary>
    public void SetupRigging()
    {
        var builder = Add<RigBuilder>();
        // The order matters, as the layers are picked by index below.
        builder.Layers.AddRange(new[] { "RigLayerOffset", "RigLayerHands", "RigLayerLegs" }.Select(name => NewObject(name, Transform)));
        SetupOffsets(builder.Layers[0].Transform);
        SetupHands(builder.Layers[1].Transform);
        builder.Build();
        // Needs both the chains and the overrides, so it comes after the two setups.
        UseHandIK(leftHand: true, enable: true);
        UseHandIK(leftHand: false, enable: true);
        // ModelControl.Init resets the avatar before any override exists, so only this second
        // reset gives the constraints their rest rotations.
        Get<ModelControl>()?.ResetVRMAnimator();
    }

    public void SetupOffsets(Transform layer)
    {
        _transforms.Clear();
        var offsets = NewObject("Offsets", layer).Transform;
        // Every enum value gets an entry, which is why UseHandIK can index the dictionary without
        // a check.
        foreach (var bone in Enum.GetValues<HumanBone>()) CreateBone(offsets, bone, local: true);
    }

    public OverrideTransform CreateBone(Transform parent, HumanBone bone, bool local)
    {
        var constraint = NewObject(bone.ToString(), parent).Add<OverrideTransform>();
        constraint.Bind(anim, bone);
        constraint.IsLocal = local;
        // A second call for the same bone replaces the entry but leaves the earlier constraint
        // object in the scene.
        return _transforms[bone] = constraint;
    }

    public void SetupHands(Transform layer)
    {
        leftArm = CreateChain(NewObject("LeftHandIK", layer), "Left ", LeftUpperArm, LeftLowerArm, LeftHand);
        rightArm = CreateChain(NewObject("RightHandIK", layer), "Right ", RightUpperArm, RightLowerArm, RightHand);
    }

    public void SetupLegs(Transform layer)
    {
        // The side is empty here, so both targets are called "Rig:Target" and only their owners
        // tell them apart; those of the arms are "Rig:Left Target" and "Rig:Right Target".
        leftLeg = CreateChain(NewObject("Left Leg", layer), "", LeftUpperLeg, LeftLowerLeg, LeftFoot);
        rightLeg = CreateChain(NewObject("Right Leg", layer), "", RightUpperLeg, RightLowerLeg, RightFoot);
    }

    /// <summary>Lets an arm follow either its IK target or the rotations of its shoulder, upper arm and forearm.</summary>
    public void UseHandIK(bool leftHand, bool enable)
    {
        (leftHand ? leftArm : rightArm)!.Weight = enable ? 1 : 0;
        // The weights are opposites, so that the two ways do not compete for the same bones. The
        // hand is in the wrist group and keeps its override in both cases.
        foreach (var bone in BoneSettings.GetBones(leftHand ? BoneSettings.LEFT_ARM : BoneSettings.RIGHT_ARM))
            _transforms[bone].Weight = enable ? 0 : 1;
    }

    static SceneObject NewObject(string name, Transform parent) => new(NamePrefix + name, parent);

    /// <summary>
    /// Target and hint become children of the chain's own object, not of the arm or leg, so they do
    /// not move along with the bones they steer.
    /// </summary>
    TwoBoneIKConstraint CreateChain(SceneObject owner, string side, HumanBone root, HumanBone mid, HumanBone tip) =>
        owner.Add<TwoBoneIKConstraint>(chain =>
        {
            chain.Root = anim.Bone(root);
            chain.Mid = anim.Bone(mid);
            chain.Tip = anim.Bone(tip);
            chain.Target = NewObject(side + "Target", owner.Transform).Transform;
            chain.Hint = NewObject(side + "Hint", owner.Transform).Transform;
        });
}
