using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// A pose that fits every human figure. Muscles are views of the bones' angles; angles without a muscle
/// stay as a hidden remainder, so that reading and writing a pose moves nothing.
/// </summary>
public sealed class HumanPose
{
    /// <summary>Each bone's turn from rest in degrees, by <see cref="HumanBone"/>; X, Y, Z are twist and swing.</summary>
    public readonly Vector3[] Angles = new Vector3[HumanBones.Count];

    /// <summary>The hips' place under the root; a standing figure of any size has height 1.</summary>
    public Vector3 Position;

    /// <summary>The hips' turn from rest under the root.</summary>
    public Quaternion Rotation = Quaternion.Identity;

    /// <summary>A muscle: 0 at rest, -1 and +1 at the ends of its usual range. Nothing clamps it.</summary>
    public float this[int muscle]
    {
        get => Muscle.All[muscle].FromDegrees(Angles[(int)Muscle.All[muscle].Bone][Muscle.All[muscle].Axis]);
        set => Angles[(int)Muscle.All[muscle].Bone][Muscle.All[muscle].Axis] = Muscle.All[muscle].ToDegrees(value);
    }

    public ref Vector3 this[HumanBone bone] => ref Angles[(int)bone];

    /// <summary>A muscle of another pose, with the hidden remainder of its bone.</summary>
    public void Take(int muscle, HumanPose other)
    {
        var (bone, axis) = ((int)Muscle.All[muscle].Bone, Muscle.All[muscle].Axis);
        for (var i = 0; i < 3; i++)
            if (i == axis || !HasMuscle[bone * 3 + i]) Angles[bone][i] = other.Angles[bone][i];
    }

    /// <summary>For poses from motion capture, whose remainders are noise.</summary>
    public void DropHidden()
    {
        for (var i = 0; i < HasMuscle.Length; i++)
            if (!HasMuscle[i]) Angles[i / 3][i % 3] = 0;
    }

    public void CopyFrom(HumanPose other)
    {
        (Position, Rotation) = (other.Position, other.Rotation);
        other.Angles.CopyTo(Angles, 0);
    }

    /// <summary>Left and right exchanged: angles go over as (x, -y, -z).</summary>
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

    static readonly bool[] HasMuscle = FindMuscleAxes();

    static bool[] FindMuscleAxes()
    {
        var hasMuscle = new bool[HumanBones.Count * 3];
        foreach (var muscle in Muscle.All) hasMuscle[(int)muscle.Bone * 3 + muscle.Axis] = true;
        return hasMuscle;
    }
}
