using Tovix.Platform;

namespace Tovix3;

/// <summary>The body part that a <see cref="PoseEffector"/> moves.</summary>
public enum PoseEffectorType
{
    None, Spine, Spine1, Spine2, Spine3, Neck, Neck1, Head, LeftHand, RightHand, LeftFoot, RightFoot, FullBody,
    LeftShoulder, RightShoulder, LeftArm, RightArm, LeftForeArm, RighForetArm, LeftUpLeg, RightUpLeg, LeftLeg, RightLeg,
    LeftThumbFinger, LeftIndexFinger, LeftMiddleFinger, LeftRingFinger, LeftPinkyFinger,
    RightThumbFinger, RightIndexFinger, RightMiddleFinger, RightRingFinger, RightPinkyFinger,
    LeftThumbToe, LeftIndexToe, LeftMiddleToe, LeftRingToe, LeftPinkyToe,
    RightThumbToe, RightIndexToe, RightMiddleToe, RightRingToe, RightPinkyToe,
}

/// <summary>Marks a figure as posable. Package models can include it.</summary>
public sealed class PoseComponent : Component;

/// <summary>A handle that is part of a package's model. It starts at its bone.</summary>
public sealed class PoseEffector : Component
{
    [Template] public PoseEffectorType effector { get; set; }
    [Template] public Transform? bone { get; set; }

    public void Init(PoseEffectorType t, Transform bone)
    {
        effector = t;
        this.bone = bone;
    }

    protected override void Started() => Reset();

    public void Reset()
    {
        if (effector != PoseEffectorType.Neck && bone.Alive())
        {
            Transform.Position = bone.Position;
            Transform.Rotation = bone.Rotation;
        }
    }
}
