using Tovix.Platform;

namespace Tovix3;

/// <summary>What a pose effector of a model moves.</summary>
public enum PoseEffectorType
{
    None, Spine, Spine1, Spine2, Spine3, Neck, Neck1, Head, LeftHand, RightHand, LeftFoot, RightFoot, FullBody,
    LeftShoulder, RightShoulder, LeftArm, RightArm, LeftForeArm, RighForetArm, LeftUpLeg, RightUpLeg, LeftLeg, RightLeg,
    LeftThumbFinger, LeftIndexFinger, LeftMiddleFinger, LeftRingFinger, LeftPinkyFinger,
    RightThumbFinger, RightIndexFinger, RightMiddleFinger, RightRingFinger, RightPinkyFinger,
    LeftThumbToe, LeftIndexToe, LeftMiddleToe, LeftRingToe, LeftPinkyToe,
    RightThumbToe, RightIndexToe, RightMiddleToe, RightRingToe, RightPinkyToe,
}

/// <summary>Marks a figure that can be posed. Models of packages may carry it.</summary>
public sealed class PoseComponent : Component;

/// <summary>A handle that a model brings along; it begins on its bone.</summary>
public sealed class PoseEffector : Component
{
    [Template] public PoseEffectorType effector { get; set; }
    [Template] public Transform? bone { get; set; }

    public void Init(PoseEffectorType t, Transform bone) => (effector, this.bone) = (t, bone);

    protected override void Started() => Reset();

    public void Reset()
    {
        if (effector != PoseEffectorType.Neck && bone.Alive()) (Transform.Position, Transform.Rotation) = (bone.Position, bone.Rotation);
    }
}
