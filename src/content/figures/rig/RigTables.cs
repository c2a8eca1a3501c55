/*
 * Derives the rig's lookup tables from fixed name lists and from the angle ranges of the humanoid
 * muscles. Make is the entry point: it expands the lists into rows for both sides of the body and
 * hands each table to the package. The joints list, filled once by Joints, drives the bone map,
 * the FK names and both limit tables, so these agree on joint names. Limit and Swing express the
 * same ranges, obtained from Range, in two different layouts.
 */
using Tovix.Platform;
using Tovix3;

namespace Tovix.Content;

/// <summary>Generates the "config/ik/…" tables that every figure's rig reads. In names, "*" stands for both Left and Right.</summary>
static class RigTables
{
    const float DefaultLimitDegrees = 10;   // The limit in degrees, in both directions, for an axis without a muscle.

    /// <summary>
    /// Sides and fingers must stay declared above joints: static fields are initialized in textual
    /// order, and the initializer of joints runs Joints(), which reads both.
    /// </summary>
    static readonly string[] sides = ["Left", "Right"];
    /// <summary>
    /// The position is the digit's number in the handle names, so "Pincky" belongs to HandFinger3
    /// and "Ring" to HandFinger4. Reordering the list would connect joints to other handles.
    /// </summary>
    static readonly string[] fingers = ["Thumb", "Index", "Middle", "Pincky", "Ring"];
    static readonly string[] toes = ["ExtraFinger", "Index", "Middle", "Pincky", "Ring"];

    /// <summary>Each joint with the IK handles that affect it.</summary>
    static readonly (string Joint, string[] Handles)[] handlesByJoint =
    [
        ("Hips", ["Body"]), ("Spine", ["spine"]), ("Spine1", ["spine"]), ("Spine2", ["spine"]), ("Neck", ["spine"]),
        ("*Shoulder", ["*Shoulder", "*Hand", "*ArmBend"]), ("*Arm", ["*Hand", "*ArmBend"]), ("*ForeArm", ["*Hand", "*ArmBend"]),
        ("*Hand", ["*Hand"]),
        ("*UpLeg", ["*Foot", "*LegBend"]), ("*Leg", ["*Foot", "*LegBend"]), ("*Foot", ["*Foot"]),
    ];

    /// <summary>
    /// Names without their side. Make puts "Left" and "Right" in front, both for the mirror rows,
    /// one in each direction, and for the list of IK names.
    /// </summary>
    static readonly string[] mirroredHandles =
        ["Foot", "Hand", "LegBend", "ArmBend", "LegThigh", "Shoulder", "Toe", "Heel", .. Digits("HandFinger"), .. Digits("FootFinger")];

    /// <summary>The blend shapes of the face panel: eight around the eyes and eight around the mouth.</summary>
    static readonly string[] shapes =
    [
        "browUpLeft", "browUpRight", "browDownLeft", "browDownRight", "eyeBlinkLeft", "eyeBlinkRight", "eyeWideLeft", "eyeWideRight",
        "jawOpen", "mouthSmileLeft", "mouthSmileRight", "mouthFrownLeft", "mouthFrownRight", "mouthFunnel", "mouthWide", "cheekPuff",
    ];

    // The left hand's sliders and their muscle indices. The right hand's indices are 20 higher.
    static readonly (string Name, int[] Muscles)[] fingerSliders =
    [
        ("open_close", [55, 57, 58, 59, 61, 62, 63, 65, 66, 67, 69, 70, 71, 73, 74]), ("in_out", [56, 60, 64, 68, 72]),
        ("thumb", [55, 57, 58]), ("index", [59, 61, 62]), ("middle", [63, 65, 66]),
        ("little", [67, 69, 70]), ("ring", [71, 73, 74]),   // The ring and little finger sliders send each other's names.
    ];

    /// <summary>The joints of the limit tables, each with its humanoid bone.</summary>
    static readonly (string Joint, HumanBone Bone)[] joints = [.. Joints()];

    public static void Make(PackageWriter package)
    {
        void Add(string name, object table) => package.AddData($"config/ik/{name}", table);
        Add("BoneConfig", joints.Select(j => new BoneMapper { bonePath = Enum.Parse<BonePath>(j.Joint), human = j.Bone }));
        // Both hands share the slider list; the offset moves the indices, so "l_thumb" has 55, 57,
        // 58 and "r_thumb" has 75, 77, 78.
        Add("finger_config", new[] { (Prefix: "l_", Offset: 0), (Prefix: "r_", Offset: 20) }.SelectMany(side =>
            fingerSliders.Select(s => new FingerConfig
            {
                name = side.Prefix + s.Name,
                fingers = [.. s.Muscles.Select(m => m + side.Offset)],
            })));
        Add("muscle_mirror", Muscle.All.Select((m, i) => new MuscleMirror(i, MirrorOf(m))));
        Add("ik_mirror", mirroredHandles.SelectMany(h => new IKMirror[] { new("Left" + h, "Right" + h), new("Right" + h, "Left" + h) }));
        Add("fk2ik_config", ExpandHandlesByJoint().Select(p => new FK2IKConfig { fkpath = p.Joint, iktype = p.Handles }));
        Add("limit_config", joints.Where(j => j.Bone != HumanBone.Hips).Select(j => Limit(j.Joint, j.Bone)));
        // Indices start at 1, so "browUpLeft" is 1 and "cheekPuff" is 16. The order of shapes
        // therefore determines the table's numbering.
        Add("shape_config", shapes.Select((name, i) => new ShapeConfig { index = i + 1, name = name, is_reverse = MovesDown(name) }));
        Add("config", new Dictionary<string, object>
        {
            ["fkconfig"] = joints.Select(j => new FkName(j.Joint, j.Joint)),
            ["ikconfig"] = mirroredHandles.SelectMany(h => sides.Select(s => s + h)).Concat(["Body", "spine"])
                .Select(h => new IkName(h, "", true)),
        });
        package.AddData("Configs/BoneLitmited", joints.ToDictionary(j => j.Joint, j => Swing(j.Joint, j.Bone)));
    }

    /// <summary>Shapes that pull a feature down are reversed, so that the feature follows the pointer.</summary>
    static bool MovesDown(string shape) => new[] { "browDown", "eyeBlink", "jawOpen", "mouthFrown" }.Any(shape.StartsWith);

    /// <summary>
    /// Numbers from 0 to 4, matching the digit loop in ExpandHandlesByJoint.
    /// </summary>
    static IEnumerable<string> Digits(string name) => Enumerable.Range(0, 5).Select(i => name + i);

    static IEnumerable<(string, HumanBone)> Joints()
    {
        (string, HumanBone)[] named =
        [
            ("Hips", HumanBone.Hips), ("Spine", HumanBone.Spine), ("Spine1", HumanBone.Chest), ("Spine2", HumanBone.UpperChest),
            ("Neck", HumanBone.Neck), ("Head", HumanBone.Head),
        ];
        // Eight limb joints and 15 finger joints, each for both sides, make 46 entries besides the
        // six named ones. Every name must be known to HumanBones.OfJoint, since a null result
        // would throw, and must also be a BonePath member, because the tables parse it as one.
        string[] limbs = ["UpLeg", "Leg", "Foot", "ToeBase", "Shoulder", "Arm", "ForeArm", "Hand",
            .. fingers.SelectMany(f => Enumerable.Range(1, 3).Select(i => $"Hand{f}{i}"))];
        return named.Concat(limbs.SelectMany(limb => sides.Select(side => (side + limb, HumanBones.OfJoint(side + limb)!.Value))));
    }

    /// <summary>
    /// Swaps the side at the start of the name and looks up the index of the result. A name with
    /// neither prefix is looked up unchanged.
    /// </summary>
    static int MirrorOf(Muscle muscle)
    {
        var other = muscle.Name.StartsWith("Left ") ? "Right " + muscle.Name[5..]
            : muscle.Name.StartsWith("Right ") ? "Left " + muscle.Name[6..]
            : muscle.Name;
        return Muscle.Number(other);
    }

    static IEnumerable<(string Joint, string[] Handles)> ExpandHandlesByJoint()
    {
        // "*Arm" yields LeftArm with LeftHand and LeftArmBend, then the same for the right. A
        // joint without a star runs once with an empty side, which leaves its names as they are.
        foreach (var (joint, handles) in handlesByJoint)
            foreach (var side in joint[0] == '*' ? sides : [""])
                yield return (joint.Replace("*", side), [.. handles.Select(h => h.Replace("*", side))]);
        foreach (var side in sides)
            for (var digit = 0; digit < 5; digit++)
                for (var joint = 1; joint <= 4; joint++)
                {
                    // Four joints per digit here, although Joints() lists only three for the
                    // fingers and none for the toes.
                    yield return ($"{side}Hand{fingers[digit]}{joint}", [$"{side}HandFinger{digit}"]);
                    yield return ($"{side}Foot{toes[digit]}{joint}", [$"{side}FootFinger{digit}"]);
                }
    }

    /// <summary>The minimum and maximum angle in degrees about an axis (0 to 2).</summary>
    static (float Min, float Max) Range(HumanBone bone, int axis) =>
        Array.Find(Muscle.All, m => m.Bone == bone && m.Axis == axis) is { Name: not null } muscle
            ? (Math.Min(muscle.AtMinus, muscle.AtPlus), Math.Max(muscle.AtMinus, muscle.AtPlus))
            : (-DefaultLimitDegrees, DefaultLimitDegrees);

    /// <summary>
    /// Range orders each pair, so the minimum is never above the maximum even if a muscle turns the
    /// negative way. An axis without a muscle gets -10 to 10.
    /// </summary>
    static BoneLimitData Limit(string joint, HumanBone bone)
    {
        var limit = new BoneLimitData { fkpath = Enum.Parse<BonePath>(joint), is_open = true, x_lock = true, y_lock = true, z_lock = true };
        (limit.x_min, limit.x_max) = Range(bone, 0);
        (limit.y_min, limit.y_max) = Range(bone, 1);
        (limit.z_min, limit.z_max) = Range(bone, 2);
        return limit;
    }

    /// <summary>A hinge has a minimum and a maximum angle. Other joints have four swing limits and a twist limit.</summary>
    static BoneLimitInfo Swing(string joint, HumanBone bone)
    {
        // Fingers and the bones from LeftShoulder to RightHand twist about axis 0, others about
        // axis 1. The comparison relies on the enum's order. The two remaining axes become the
        // swing ranges first and second.
        var twistAxis = bone.IsFinger() || bone is >= HumanBone.LeftShoulder and <= HumanBone.RightHand ? 0 : 1;
        var (first, second) = twistAxis == 0 ? (Range(bone, 1), Range(bone, 2)) : (Range(bone, 0), Range(bone, 2));
        var twist = Range(bone, twistAxis);
        // Hinges are the lower legs, the forearms and the second and third finger joints. The
        // IsFinger test keeps "Spine2" out, whose name also ends in 2.
        var isHinge = joint.EndsWith("Leg") && !joint.EndsWith("UpLeg") || joint.EndsWith("ForeArm")
            || joint[^1] is '2' or '3' && bone.IsFinger();
        if (isHinge)
        {
            // The hinge bends about the axis with the wider range: a muscle spanning 80 degrees
            // wins over the default's 20. On a tie, second is taken. The bend limits keep their
            // signs, unlike the swing limits below.
            var bend = first.Max - first.Min > second.Max - second.Min ? first : second;
            return new()
            {
                upLimit = bend.Min,
                leftLimit = bend.Max,
                downLimit = bend.Min,
                rightLimit = bend.Max,
                twistLimit = Math.Max(-twist.Min, twist.Max),
                path = Enum.Parse<BonePath>(joint),
            };
        }
        // Swing limits are magnitudes. If first is -40 to 60 and second is -30 to 20, up is 40,
        // down 60, left 20 and right 30. The twist has a single limit for both directions, so the
        // larger magnitude counts.
        return new()
        {
            upLimit = Math.Abs(first.Min),
            leftLimit = Math.Abs(second.Max),
            downLimit = Math.Abs(first.Max),
            rightLimit = Math.Abs(second.Min),
            twistLimit = Math.Max(Math.Abs(twist.Min), Math.Abs(twist.Max)),
            path = Enum.Parse<BonePath>(joint),
        };
    }
}
