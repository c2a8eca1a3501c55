using System.Numerics;

namespace Tovix.Platform;

/// <summary>Facts shared by all humanoid skeletons: joint names, left/right pairs and twist axes.</summary>
public static class HumanBones
{
    public const int Count = (int)HumanBone.UpperChest + 1;

    // "*" stands for Left and Right.
    static readonly (string Bone, string Joint)[] jointNames =
    [
        ("Hips", "Hips"), ("Spine", "Spine"), ("Chest", "Spine1"), ("UpperChest", "Spine2"),
        ("Neck", "Neck"), ("Head", "Head"), ("Jaw", "Jaw"),
        ("*Eye", "*Eye"), ("*Shoulder", "*Shoulder"), ("*UpperArm", "*Arm"), ("*LowerArm", "*ForeArm"), ("*Hand", "*Hand"),
        ("*UpperLeg", "*UpLeg"), ("*LowerLeg", "*Leg"), ("*Foot", "*Foot"), ("*Toes", "*ToeBase"),
        ("*ThumbProximal", "*HandThumb1"), ("*ThumbIntermediate", "*HandThumb2"), ("*ThumbDistal", "*HandThumb3"),
        ("*IndexProximal", "*HandIndex1"), ("*IndexIntermediate", "*HandIndex2"), ("*IndexDistal", "*HandIndex3"),
        ("*MiddleProximal", "*HandMiddle1"), ("*MiddleIntermediate", "*HandMiddle2"), ("*MiddleDistal", "*HandMiddle3"),
        ("*RingProximal", "*HandRing1"), ("*RingIntermediate", "*HandRing2"), ("*RingDistal", "*HandRing3"),
        ("*LittleProximal", "*HandPincky1"), ("*LittleIntermediate", "*HandPincky2"), ("*LittleDistal", "*HandPincky3"),
    ];

    static readonly Dictionary<string, HumanBone> bonesByJointName = BuildLookup();

    static Dictionary<string, HumanBone> BuildLookup()
    {
        var lookup = new Dictionary<string, HumanBone>();
        foreach (var (bone, joint) in jointNames)
            foreach (var side in bone.Contains('*') ? new[] { "Left", "Right" } : [""])
                lookup[joint.Replace("*", side)] = Enum.Parse<HumanBone>(bone.Replace("*", side));
        return lookup;
    }

    /// <summary>Returns the humanoid bone for a joint name, or null for helper bones, fingertips and individual toes.</summary>
    public static HumanBone? OfJoint(string name) => bonesByJointName.TryGetValue(name, out var bone) ? bone : null;

    public static bool IsFinger(this HumanBone bone) => bone is >= HumanBone.LeftThumbProximal and <= HumanBone.RightLittleDistal;

    /// <summary>Returns the matching bone on the other side. Bones on the centre line map to themselves.</summary>
    public static HumanBone Mirrored(this HumanBone bone) => bone switch
    {
        >= HumanBone.LeftThumbProximal and <= HumanBone.LeftLittleDistal => bone + 15,
        >= HumanBone.RightThumbProximal and <= HumanBone.RightLittleDistal => bone - 15,
        // The remaining pairs are adjacent in the enum, with the left bone at the odd value.
        >= HumanBone.LeftUpperLeg and <= HumanBone.RightFoot or >= HumanBone.LeftShoulder and <= HumanBone.RightEye =>
            ((int)bone & 1) == 1 ? bone + 1 : bone - 1,
        _ => bone,
    };

    /// <summary>The axis that runs along the bone in the rest pose.</summary>
    internal static Vector3 TwistAxis(HumanBone bone) => bone switch
    {
        HumanBone.LeftEye or HumanBone.RightEye or HumanBone.Jaw => Vector3.UnitZ,
        >= HumanBone.LeftShoulder and <= HumanBone.RightHand => Vector3.UnitX,
        _ => bone.IsFinger() ? Vector3.UnitX : Vector3.UnitY,
    };
}
