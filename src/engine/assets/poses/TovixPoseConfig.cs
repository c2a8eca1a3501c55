using Tovix.Platform;

namespace Tovix3;

/// <summary>Defines which bones each partial pose affects, and which muscles move each bone.</summary>
public static class TovixPoseConfig
{
    public static bool IsLeftPalm(HumanBone bone) => bone is >= HumanBone.LeftThumbProximal and <= HumanBone.LeftLittleDistal;
    public static bool IsRightPalm(HumanBone bone) => bone is >= HumanBone.RightThumbProximal and <= HumanBone.RightLittleDistal;

    /// <summary>The whole arm, including the shoulder and fingers.</summary>
    public static bool IsLeftHand(HumanBone bone) =>
        IsLeftPalm(bone) || bone is HumanBone.LeftShoulder or HumanBone.LeftUpperArm or HumanBone.LeftLowerArm or HumanBone.LeftHand;
    public static bool IsRightHand(HumanBone bone) =>
        IsRightPalm(bone) || bone is HumanBone.RightShoulder or HumanBone.RightUpperArm or HumanBone.RightLowerArm or HumanBone.RightHand;

    /// <summary>Every bone except the hips, legs and feet.</summary>
    public static bool IsBothHands(HumanBone bone) => bone > HumanBone.RightFoot;

    /// <summary>
    /// Returns the names of a bone's muscles. A finger's muscles are listed under its last joint, and the eyes' under the head.
    /// </summary>
    public static List<string> GetRouList(HumanBone bone) =>
        [.. Muscle.All.Where(m => ListedUnder(m.Bone) == bone).Select(static m => m.Name)];

    static HumanBone ListedUnder(HumanBone bone) => bone switch
    {
        HumanBone.LeftEye or HumanBone.RightEye => HumanBone.Head,
        _ when bone.IsFinger() => bone + 2 - (bone - HumanBone.LeftThumbProximal) % 3,
        _ => bone,
    };
}
