/*
 * Splits the humanoid bones into numbered groups and keeps one bit per group in Settings.BoneMask.
 * GetBones lists the members of a group, and CanExternalModify joins both by looking for a
 * switched-on group that holds the bone. RigAnimator picks an arm's overrides by group, while
 * ModelControl resets groups whatever the mask says. GetDefaultRotation is the rest that
 * ModelControl writes and to which DiscreteRotStruct returns once tracking stops.
 */
using System.Numerics;
using Tovix.Platform;
using static Tovix.Platform.HumanBone;

namespace RuruzAdi;

/// <summary>Sorts the humanoid bones into groups. <see cref="Settings.BoneMask"/> says which groups tracking has taken over.</summary>
public static class BoneSettings
{
    /// <summary>
    /// The numbers are bit positions in the mask and also loop indices from 0 to Count - 1, so they
    /// must have no gaps, and a new group must raise Count.
    /// </summary>
    public const int FACE = 0;
    public const int NECK = 1;
    public const int LEFT_ARM = 2;
    public const int LEFT_WRIST = 3;
    public const int LEFT_FINGERS = 4;
    public const int RIGHT_ARM = 5;
    public const int RIGHT_WRIST = 6;
    public const int RIGHT_FINGERS = 7;
    public const int CHEST = 8;
    public const int HIPS = 9;
    public const int LEFT_LEG = 10;
    public const int LEFT_ANKLE = 11;
    public const int RIGHT_LEG = 12;
    public const int RIGHT_ANKLE = 13;
    public const int Count = 14;

    /// <summary>The mask with all groups on.</summary>
    public const int Default = 0x7FFF;

    // At rest, the arms hang down.
    public static readonly Quaternion DefaultLeftArm = Maths.FromEuler(new(0, 0, 80));
    public static readonly Quaternion DefaultRightArm = Maths.FromEuler(new(0, 0, -80));
    public static readonly Quaternion DefaultRot = Quaternion.Identity;

    /// <summary>
    /// No bone is in two groups, so a single bit decides about it. An unknown number gives an empty
    /// array, over which the callers' loops do nothing.
    /// </summary>
    public static HumanBone[] GetBones(int group) => group switch
    {
        FACE => [LeftEye, RightEye],
        NECK => [Neck, Head, Jaw],
        LEFT_ARM => [LeftShoulder, LeftUpperArm, LeftLowerArm],
        LEFT_WRIST => [LeftHand],
        LEFT_FINGERS => [.. Range(LeftIndexProximal, LeftLittleDistal), .. Range(LeftThumbProximal, LeftThumbDistal)],
        RIGHT_ARM => [RightShoulder, RightUpperArm, RightLowerArm],
        RIGHT_WRIST => [RightHand],
        RIGHT_FINGERS => [.. Range(RightIndexProximal, RightLittleDistal), .. Range(RightThumbProximal, RightThumbDistal)],
        CHEST => [Chest, UpperChest, Spine],
        HIPS => [Hips],
        LEFT_LEG => [LeftUpperLeg, LeftLowerLeg],
        LEFT_ANKLE => [LeftFoot, LeftToes],
        RIGHT_LEG => [RightUpperLeg, RightLowerLeg],
        RIGHT_ANKLE => [RightFoot, RightToes],
        _ => [],
    };

    public static bool Get(int group) => (Settings.BoneMask & 1 << group) != 0;

    /// <summary>
    /// Changes one bit and keeps the others: for CHEST, 1 &lt;&lt; 8 is 256, which is set with OR
    /// or cleared with the inverted mask.
    /// </summary>
    public static void Set(int group, bool isOn) =>
        Settings.BoneMask = isOn ? Settings.BoneMask | 1 << group : Settings.BoneMask & ~(1 << group);

    /// <summary>Whether tracking leaves the bone alone.</summary>
    public static bool CanExternalModify(HumanBone bone) =>
        !Enumerable.Range(0, Count).Any(group => Get(group) && GetBones(group).Contains(bone));

    public static Quaternion GetDefaultRotation(HumanBone bone) => bone switch
    {
        LeftUpperArm or LeftHand => DefaultLeftArm,
        RightUpperArm or RightHand => DefaultRightArm,
        _ => DefaultRot,
    };

    /// <summary>
    /// Both ends count, hence the + 1. It goes by enum value, so everything numbered between the
    /// two bones is included.
    /// </summary>
    static IEnumerable<HumanBone> Range(HumanBone first, HumanBone last) => Enumerable.Range((int)first, last - first + 1).Select(
        static bone => (HumanBone)bone);
}
