using System.Numerics;

namespace Tovix.Platform;

/// <summary>A helper that carries a part of a twist, so that the skin winds along the limb and not at one joint.</summary>
public sealed class TwistBone
{
    /// <summary>A child of the bone whose skin it carries, at the same place.</summary>
    [Template] public Transform? Helper { get; set; }
    /// <summary>Along the bone, in its own space.</summary>
    [Template] public Vector3 Axis { get; set; } = Vector3.UnitX;
    /// <summary>How much of the bone's own twist the skin here takes: 0 at its root, 1 at its end.</summary>
    [Template] public float Own { get; set; } = 1;
    /// <summary>The joint at the end, as the hand of a forearm, and how much of its twist is taken here.</summary>
    [Template] public Transform? Next { get; set; }
    [Template] public float OfNext { get; set; }
}

/// <summary>Turns the twist helpers of a figure after all solving. Its bones have no rotation in the rest pose.</summary>
public sealed class TwistBones : Component, ISettle
{
    long seen;

    [Template] public List<TwistBone> Bones { get; set; } = [];

    void ISettle.Settle(in Frame frame)
    {
        if (seen == Changes.Latest) return;
        foreach (var bone in Bones)
            if (bone.Helper is { Parent: { } parent } helper)
                helper.LocalRotation = Maths.FromRotationVector(bone.Axis *
                    ((bone.Own - 1) * Twist(parent, bone.Axis) + (bone.OfNext == 0 || bone.Next == null ? 0 : bone.OfNext * Twist(bone.Next, bone.Axis))));
        seen = Changes.Latest;
    }

    /// <summary>Radians, up to half a turn.</summary>
    static float Twist(Transform bone, Vector3 axis)
    {
        var turn = bone.LocalRotation;
        var angle = 2 * MathF.Atan2(Vector3.Dot(new(turn.X, turn.Y, turn.Z), axis), turn.W);
        return angle > MathF.PI ? angle - MathF.Tau : angle < -MathF.PI ? angle + MathF.Tau : angle;
    }
}
