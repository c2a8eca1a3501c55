/*
 * Builds a humanoid skeleton from tables of joint offsets, with adjustable proportions, for tests
 * that need a body without a model file. The constructor walks the joints and then the digits, and
 * Add creates each bone under its parent, once or mirrored for both sides, and enters it in Bones.
 * Parents must therefore come before their children in the tables. Random axes are applied when
 * all bones exist, and the Humanoid component is added last.
 */
using System.Numerics;

namespace Tovix.Platform.Tests;

/// <summary>A bare skeleton with the proportions of a 1.80 m adult, in the T-pose.</summary>
sealed class Person
{
    // Offsets from the parent in metres. "*" stands for both sides; the values are for the right side.
    static readonly (string Name, string Parent, Vector3 At)[] Joints =
    [
        ("Hips", "", new(0, 0.97f, -0.005f)), ("Spine", "Hips", new(0, 0.09f, -0.015f)), ("Spine1", "Spine", new(0, 0.12f, -0.008f)),
        ("Spine2", "Spine1", new(0, 0.13f, -0.012f)), ("Neck", "Spine2", new(0, 0.18f, 0.004f)), ("Neck1", "Neck", new(0, 0.062f, 0.014f)),
        ("Head", "Neck1", new(0, 0.066f, 0.014f)), ("Jaw", "Head", new(0, 0.042f, 0.024f)),
        ("HeadTop", "Head", new(0, 0.18f, 0)), ("*Eye", "Head", new(0.031f, 0.066f, 0.083f)),
        ("*Shoulder", "Spine2", new(0.024f, 0.156f, 0.05f)), ("*Arm", "*Shoulder", new(0.168f, -0.02f, -0.034f)),
        ("*ForeArm", "*Arm", new(0.288f, 0, 0)), ("*Hand", "*ForeArm", new(0.254f, 0, 0.002f)),
        ("*UpLeg", "Hips", new(0.09f, -0.045f, 0.005f)), ("*Leg", "*UpLeg", new(0.007f, -0.425f, 0.003f)),
        ("*Foot", "*Leg", new(0.005f, -0.418f, -0.035f)), ("*ToeBase", "*Foot", new(0.01f, -0.06f, 0.116f)),
    ];

    // The four joints of each finger and toe, relative to the hand or toe base.
    static readonly (string Name, string Parent, Vector3[] At)[] Digits =
    [
        ("*HandThumb", "*Hand",
            [new(0.022f, -0.009f, 0.023f), new(0.056f, -0.015f, 0.049f), new(0.083f, -0.018f, 0.067f), new(0.107f, -0.02f, 0.08f)]),
        ("*HandIndex", "*Hand",
            [new(0.092f, 0.001f, 0.03f), new(0.133f, 0, 0.033f), new(0.157f, -0.002f, 0.035f), new(0.176f, -0.003f, 0.035f)]),
        ("*HandMiddle", "*Hand",
            [new(0.095f, 0.003f, 0.009f), new(0.14f, 0.002f, 0.009f), new(0.167f, 0, 0.009f), new(0.187f, -0.001f, 0.009f)]),
        ("*HandRing", "*Hand",
            [new(0.09f, 0.002f, -0.012f), new(0.131f, 0, -0.016f), new(0.157f, -0.001f, -0.018f), new(0.177f, -0.003f, -0.019f)]),
        ("*HandPincky", "*Hand",
            [new(0.082f, -0.002f, -0.031f), new(0.115f, -0.003f, -0.039f), new(0.134f, -0.004f, -0.043f), new(0.15f, -0.005f, -0.046f)]),
        ("*FootExtraFinger", "*ToeBase",
            [new(-0.035f, -0.002f, 0.006f), new(-0.038f, -0.006f, 0.038f), new(-0.039f, -0.01f, 0.06f), new(-0.038f, -0.012f, 0.071f)]),
        ("*FootIndex", "*ToeBase",
            [new(-0.014f, 0.001f, 0.01f), new(-0.017f, -0.003f, 0.043f), new(-0.018f, -0.01f, 0.061f), new(-0.018f, -0.014f, 0.069f)]),
        ("*FootMiddle", "*ToeBase",
            [new(0.003f, 0, 0.004f), new(0, -0.004f, 0.036f), new(0, -0.01f, 0.052f), new(0, -0.014f, 0.059f)]),
        ("*FootRing", "*ToeBase",
            [new(0.019f, -0.002f, -0.004f), new(0.017f, -0.006f, 0.026f), new(0.017f, -0.011f, 0.04f), new(0.017f, -0.015f, 0.047f)]),
        ("*FootPincky", "*ToeBase",
            [new(0.035f, -0.005f, -0.014f), new(0.034f, -0.009f, 0.013f), new(0.034f, -0.012f, 0.025f), new(0.033f, -0.015f, 0.031f)]),
    ];

    static readonly string[] Sides = ["Left", "Right"];
    /// <summary>
    /// A single empty string, so that the loop in Add runs once for a bone in the middle of the
    /// body.
    /// </summary>
    static readonly string[] NoSide = [""];

    public readonly SceneObject Model = new("model");
    /// <summary>
    /// Keyed by the final name, such as "LeftForeArm" or "RightHandIndex1"; the "*" is already
    /// replaced.
    /// </summary>
    public readonly Dictionary<string, Transform> Bones = [];
    public readonly Humanoid Humanoid;

    public Transform this[string bone] => Bones[bone];

    /// <param name="legs">Scales the leg length. Arms and trunk work the same way, and size scales everything.</param>
    /// <param name="axes">If set, the seed for giving each bone random local axes, as imported models have.</param>
    public Person(float legs = 1, float arms = 1, float trunk = 1, float size = 1, int? axes = null)
    {
        foreach (var (name, parent, at) in Joints)
        {
            // An offset is the length of the piece that ends at the joint, so "*Hand" scales the
            // forearm. The hips scale with the legs to keep the feet near the ground: the ankles
            // are at 0.97 - 0.045 - 0.425 - 0.418 = 0.082 m, times the leg factor. Shoulders,
            // neck, head and toe bases keep their offsets.
            var factor = name.Contains("Leg") || name.Contains("Foot") || name == "Hips" ? legs
                : name.Contains("Arm") || name == "*Hand" ? arms
                : name.StartsWith("Spine") ? trunk
                : 1;
            Add(name, parent, at * factor * size);
        }
        // The table measures every joint of a digit from the hand or toe base, but a bone needs
        // the offset from the joint before it. The second index joint gets 0.133 - 0.092 = 0.041 m
        // in X and hangs on "*HandIndex1". Digits follow the overall size but not the arm or leg
        // factor.
        foreach (var (name, parent, at) in Digits)
            for (var i = 0; i < at.Length; i++)
                Add(name + (i + 1), i == 0 ? parent : name + i, (i == 0 ? at[0] : at[i] - at[i - 1]) * size);
        if (axes is { } seed) RandomizeAxes(new Random(seed));
        Humanoid = Model.Add<Humanoid>();
    }

    /// <summary>
    /// Creates one bone, or a left and a right one if the name has a "*". The parent must have been
    /// added already, or the lookup throws; an empty parent means the model itself.
    /// </summary>
    void Add(string name, string parent, Vector3 at)
    {
        foreach (var side in name.Contains('*') ? Sides : NoSide)
        {
            var parentBone = parent == "" ? Model.Transform : Bones[parent.Replace("*", side)];
            var bone = new SceneObject(name.Replace("*", side), parentBone).Transform;
            // The tables describe the right side, at positive X. An eye at 0.031 is mirrored to
            // -0.031 on the left.
            bone.LocalPosition = side == "Left" ? at with { X = -at.X } : at;
            Bones[bone.Object.Name] = bone;
        }
    }

    /// <summary>
    /// Turns the local axes of the bones while each joint stays where it was in the world, so the
    /// pose looks the same but local rotations and offsets differ.
    /// </summary>
    void RandomizeAxes(Random random)
    {
        // World positions are recorded before anything turns, because turning a bone swings
        // everything below it.
        var positions = Bones.ToDictionary(b => b.Key, b => b.Value.Position);
        foreach (var (name, bone) in Bones)   // parents come before their children
        {
            // The parent has already turned and carried this bone away, so it is put back first.
            // Its own turn then displaces only its descendants, which are put back in their turn.
            bone.Position = positions[name];
            bone.Rotation = random.Rotation(3);
        }
    }

    /// <summary>
    /// Places the whole model and returns the same person, so that it can follow the constructor in
    /// one expression. The scale multiplies the constructor's size: size 1.1 and scale 2 put the
    /// hips 0.97 * 1.1 * 2 = 2.134 m above the model's origin.
    /// </summary>
    public Person At(Vector3 position, Quaternion rotation, float scale = 1)
    {
        Model.Transform.Position = position;
        Model.Transform.Rotation = rotation;
        Model.Transform.LocalScale = new(scale);
        return this;
    }
}
