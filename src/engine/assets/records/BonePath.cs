namespace Tovix3;

/// <summary>
/// A figure's joints, as named by the rig, panels and files. Each finger and toe has four joints, the last being its tip. The big
/// toe is called ExtraFinger.
/// </summary>
public enum BonePath
{
    None, Hips, Spine, Spine1, Spine2, Neck, Neck1, Head,
    LeftHand, RightHand, LeftFoot, RightFoot, LeftShoulder, RightShoulder, LeftArm, RightArm, LeftForeArm, RightForeArm,
    LeftUpLeg, RightUpLeg, LeftLeg, RightLeg, LeftToeBase, RightToeBase,
    LeftHandIndex1, LeftHandIndex2, LeftHandIndex3, LeftHandIndex4,
    LeftHandMiddle1, LeftHandMiddle2, LeftHandMiddle3, LeftHandMiddle4,
    LeftHandPincky1, LeftHandPincky2, LeftHandPincky3, LeftHandPincky4,
    LeftHandRing1, LeftHandRing2, LeftHandRing3, LeftHandRing4,
    LeftHandThumb1, LeftHandThumb2, LeftHandThumb3, LeftHandThumb4,
    RightHandIndex1, RightHandIndex2, RightHandIndex3, RightHandIndex4,
    RightHandMiddle1, RightHandMiddle2, RightHandMiddle3, RightHandMiddle4,
    RightHandPincky1, RightHandPincky2, RightHandPincky3, RightHandPincky4,
    RightHandRing1, RightHandRing2, RightHandRing3, RightHandRing4,
    RightHandThumb1, RightHandThumb2, RightHandThumb3, RightHandThumb4,
    LeftFootIndex1, LeftFootIndex2, LeftFootIndex3, LeftFootIndex4,
    LeftFootMiddle1, LeftFootMiddle2, LeftFootMiddle3, LeftFootMiddle4,
    LeftFootPincky1, LeftFootPincky2, LeftFootPincky3, LeftFootPincky4,
    LeftFootRing1, LeftFootRing2, LeftFootRing3, LeftFootRing4,
    LeftFootExtraFinger1, LeftFootExtraFinger2, LeftFootExtraFinger3, LeftFootExtraFinger4,
    RightFootIndex1, RightFootIndex2, RightFootIndex3, RightFootIndex4,
    RightFootMiddle1, RightFootMiddle2, RightFootMiddle3, RightFootMiddle4,
    RightFootPincky1, RightFootPincky2, RightFootPincky3, RightFootPincky4,
    RightFootRing1, RightFootRing2, RightFootRing3, RightFootRing4,
    RightFootExtraFinger1, RightFootExtraFinger2, RightFootExtraFinger3, RightFootExtraFinger4,
}

public static class BonePaths
{
    /// <summary>Whether the joint belongs to a finger or toe.</summary>
    public static bool IsDigit(this BonePath path) => path >= BonePath.LeftHandIndex1;

    /// <summary>Whether the joint is the tip of a finger or toe, which does not bend.</summary>
    public static bool IsTip(this BonePath path) => path.IsDigit() && (path - BonePath.LeftHandIndex1) % 4 == 3;

    public static bool IsLeft(this BonePath path) => path < path.Mirrored();

    /// <summary>Returns the matching joint on the other side. Joints on the centre line map to themselves.</summary>
    public static BonePath Mirrored(this BonePath path) => path switch
    {
        >= BonePath.LeftHandIndex1 and < BonePath.RightHandIndex1 or >= BonePath.LeftFootIndex1 and < BonePath.RightFootIndex1 => path + 20,
        >= BonePath.RightHandIndex1 => path - 20,
        >= BonePath.LeftHand => ((int)path & 1) == 0 ? path + 1 : path - 1,
        _ => path,
    };
}
