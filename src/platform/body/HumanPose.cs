using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// A pose that is independent of a figure's proportions. Muscles are normalized views of the bone angles. Angles that no muscle
/// covers ("hidden" angles) are stored too, so reading a pose and writing it back is lossless.
/// </summary>
public sealed class HumanPose
{
    /// <summary>Each bone's rotation from rest as twist and swing in degrees, indexed by <see cref="HumanBone"/>.</summary>
    public readonly Vector3[] Angles = new Vector3[HumanBones.Count];

    /// <summary>The hips' position relative to the root, normalized so that Y is 1 for a standing figure of any size.</summary>
    public Vector3 Position;

    /// <summary>The hips' rotation from rest, relative to the root.</summary>
    public Quaternion Rotation = Quaternion.Identity;

    /// <summary>A muscle's value: 0 at rest, -1 and +1 at the ends of its usual range. It is not clamped.</summary>
    public float this[int muscle]
    {
        get => Muscle.All[muscle].FromDegrees(Angles[(int)Muscle.All[muscle].Bone][Muscle.All[muscle].Axis]);
        set => Angles[(int)Muscle.All[muscle].Bone][Muscle.All[muscle].Axis] = Muscle.All[muscle].ToDegrees(value);
    }

    public ref Vector3 this[HumanBone bone] => ref Angles[(int)bone];

    /// <summary>Copies one muscle from another pose, along with the hidden angles of its bone.</summary>
    public void Take(int muscle, HumanPose other)
    {
        var bone = (int)Muscle.All[muscle].Bone;
        var axis = Muscle.All[muscle].Axis;
        for (var i = 0; i < 3; i++)
            if (i == axis || !hasMuscle[bone * 3 + i]) Angles[bone][i] = other.Angles[bone][i];
    }

    /// <summary>Zeroes the angles that no muscle covers. In motion capture data they are only noise.</summary>
    public void DropHidden()
    {
        for (var i = 0; i < hasMuscle.Length; i++)
            if (!hasMuscle[i]) Angles[i / 3][i % 3] = 0;
    }

    public void CopyFrom(HumanPose other)
    {
        Position = other.Position;
        Rotation = other.Rotation;
        other.Angles.CopyTo(Angles, 0);
    }

    /// <summary>Returns the pose with left and right swapped.</summary>
    public HumanPose Mirrored()
    {
        var mirror = new HumanPose
        {
            Position = Position with { X = -Position.X },
            Rotation = new(Rotation.X, -Rotation.Y, -Rotation.Z, Rotation.W),
        };
        for (var i = 0; i < Angles.Length; i++)
            mirror[((HumanBone)i).Mirrored()] = Angles[i] * new Vector3(1, -1, -1);
        return mirror;
    }

    static readonly bool[] hasMuscle = FindMuscleAxes();

    static bool[] FindMuscleAxes()
    {
        var hasMuscle = new bool[HumanBones.Count * 3];
        foreach (var muscle in Muscle.All) hasMuscle[(int)muscle.Bone * 3 + muscle.Axis] = true;
        return hasMuscle;
    }
}
