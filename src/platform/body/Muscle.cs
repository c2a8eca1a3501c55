/*
 * Maps normalized pose values to bone angles in degrees and back, one entry for each bone and axis
 * that can turn. The table is built once, when the type is initialized, from entries for the
 * middle of the body and for the left side, whose right-hand twins are derived by mirroring. A
 * saved index or a looked-up name leads to an entry, which then converts values with its own two
 * end angles. Those angles have opposite signs in every entry, and the conversion back to values
 * depends on that.
 */
namespace Tovix.Platform;

/// <summary>One rotational degree of freedom of a bone. AtMinus and AtPlus are its angles in degrees at the values -1 and +1.</summary>
public readonly record struct Muscle(string Name, HumanBone Bone, int Axis, float AtMinus, float AtPlus)
{
    /// <summary>
    /// Axis numbers in X, Y, Z order. Mirroring compares against X, the one axis whose angles keep
    /// their sign on the right side.
    /// </summary>
    const int X = 0;
    const int Y = 1;
    const int Z = 2;

    /// <summary>All 95 muscles. Saved poses store indices into this table, so the order must not change.</summary>
    public static readonly Muscle[] All = BuildTable();

    // The mapping is linear on each side of rest and extrapolates beyond -1 and +1.
    internal float ToDegrees(float value) => value < 0 ? -value * AtMinus : value * AtPlus;
    /// <summary>
    /// Inverts ToDegrees. The sign of the angle picks the side: if it differs from that of AtPlus,
    /// the angle lies toward AtMinus. With 40 and -25, 20 degrees gives 20 * -25 &lt; 0, so -20 /
    /// 40 = -0.5, while -50 degrees gives -50 / -25 = 2. An end angle of zero would break the
    /// division.
    /// </summary>
    internal float FromDegrees(float degrees) => degrees * AtPlus < 0 ? -degrees / AtMinus : degrees / AtPlus;

    /// <summary>Returns the muscle's index in <see cref="All"/>, or -1 for an unknown name.</summary>
    public static int Number(string name) => Array.FindIndex(All, m => m.Name == name);

    /// <summary>
    /// Position here is the saved index. Each BothSides group lists its whole left side before its
    /// right, so the left leg takes 21 to 28 and the right leg 29 to 36. An entry added to a group
    /// therefore shifts its right side and everything after it.
    /// </summary>
    static Muscle[] BuildTable() =>
    [
        new("Spine Front-Back", HumanBone.Spine, X, 40, -25),
        new("Spine Left-Right", HumanBone.Spine, Z, 30, -30),
        new("Spine Twist Left-Right", HumanBone.Spine, Y, -30, 30),
        new("Chest Front-Back", HumanBone.Chest, X, 35, -20),
        new("Chest Left-Right", HumanBone.Chest, Z, 25, -25),
        new("Chest Twist Left-Right", HumanBone.Chest, Y, -30, 30),
        new("UpperChest Front-Back", HumanBone.UpperChest, X, 20, -15),
        new("UpperChest Left-Right", HumanBone.UpperChest, Z, 10, -10),
        new("UpperChest Twist Left-Right", HumanBone.UpperChest, Y, -15, 15),
        new("Neck Nod Down-Up", HumanBone.Neck, X, 40, -40),
        new("Neck Tilt Left-Right", HumanBone.Neck, Z, 30, -30),
        new("Neck Turn Left-Right", HumanBone.Neck, Y, -45, 45),
        new("Head Nod Down-Up", HumanBone.Head, X, 30, -30),
        new("Head Tilt Left-Right", HumanBone.Head, Z, 20, -20),
        new("Head Turn Left-Right", HumanBone.Head, Y, -45, 45),
        .. BothSides(new("Eye Down-Up", HumanBone.LeftEye, X, 25, -20), new("Eye In-Out", HumanBone.LeftEye, Y, 30, -30)),
        new("Jaw Close", HumanBone.Jaw, X, 25, -2),
        new("Jaw Left-Right", HumanBone.Jaw, Y, -8, 8),
        .. BothSides(
            new("Upper Leg Front-Back", HumanBone.LeftUpperLeg, X, -120, 30),
            new("Upper Leg In-Out", HumanBone.LeftUpperLeg, Z, 30, -70),
            new("Upper Leg Twist In-Out", HumanBone.LeftUpperLeg, Y, 45, -90),
            new("Lower Leg Stretch", HumanBone.LeftLowerLeg, X, 150, -10),
            new("Lower Leg Twist In-Out", HumanBone.LeftLowerLeg, Y, 30, -30),
            new("Foot Up-Down", HumanBone.LeftFoot, X, -30, 50),
            new("Foot Twist In-Out", HumanBone.LeftFoot, Y, 30, -30),
            new("Toes Up-Down", HumanBone.LeftToes, X, -45, 45)),
        .. BothSides(
            new("Shoulder Down-Up", HumanBone.LeftShoulder, Z, 15, -35),
            new("Shoulder Front-Back", HumanBone.LeftShoulder, Y, 25, -25),
            new("Arm Down-Up", HumanBone.LeftUpperArm, Z, 95, -95),
            new("Arm Front-Back", HumanBone.LeftUpperArm, Y, 130, -45),
            new("Arm Twist In-Out", HumanBone.LeftUpperArm, X, 80, -80),
            new("Forearm Stretch", HumanBone.LeftLowerArm, Y, 145, -10),
            new("Forearm Twist In-Out", HumanBone.LeftLowerArm, X, 90, -90),
            new("Hand Down-Up", HumanBone.LeftHand, Z, 80, -70),
            new("Hand In-Out", HumanBone.LeftHand, Y, 20, -35)),
        .. BothSides(
            [
                new("Thumb 1 Stretched", HumanBone.LeftThumbProximal, Y, 20, -50),
                new("Thumb Spread", HumanBone.LeftThumbProximal, Z, 40, -20),
                new("Thumb 2 Stretched", HumanBone.LeftThumbIntermediate, Y, 5, -55),
                new("Thumb 3 Stretched", HumanBone.LeftThumbDistal, Y, 10, -75),
                .. Finger("Index", HumanBone.LeftIndexProximal, -10, 20),
                .. Finger("Middle", HumanBone.LeftMiddleProximal, -5, 5),
                .. Finger("Ring", HumanBone.LeftRingProximal, 8, -12),
                .. Finger("Little", HumanBone.LeftLittleProximal, 15, -25),
            ]),
    ];

    /// <summary>
    /// Describes a left finger from its first joint. Adding 1 and 2 to that bone relies on
    /// HumanBone listing a finger's three joints consecutively, from the hand outward. Stretch and
    /// spread share the first joint but turn it about different axes.
    /// </summary>
    static Muscle[] Finger(string name, HumanBone first, float spreadMinus, float spreadPlus) =>
    [
        new($"{name} 1 Stretched", first, Z, -25, 90),
        new($"{name} Spread", first, Y, spreadMinus, spreadPlus),
        new($"{name} 2 Stretched", first + 1, Z, -5, 100),
        new($"{name} 3 Stretched", first + 2, Z, -5, 80),
    ];

    // The right side mirrors the left: angles about Y and Z are negated.
    static IEnumerable<Muscle> BothSides(params Muscle[] left) =>
        left.Select(m => m with { Name = "Left " + m.Name }).Concat(left.Select(m => new Muscle(
            "Right " + m.Name, m.Bone.Mirrored(), m.Axis, m.Axis == X ? m.AtMinus : -m.AtMinus, m.Axis == X ? m.AtPlus : -m.AtPlus)));
}
