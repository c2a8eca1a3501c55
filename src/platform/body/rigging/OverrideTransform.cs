using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Sets the rotation of a humanoid bone. The rotation is measured from the T-pose along the model's axes, so the same values pose any
/// skeleton, whatever the orientation of its joints.
/// </summary>
public sealed class OverrideTransform : RigConstraint
{
    Quaternion rest;
    Quaternion parentRest;

    /// <summary>Null if the model lacks the bone; the constraint then has no effect.</summary>
    public Transform? Bone { get; private set; }

    /// <summary>Euler angles in degrees.</summary>
    public Vector3 Rotation { get; set; }

    /// <summary>Whether the rotation is relative to the parent bone and not to the world.</summary>
    public bool IsLocal { get; set; } = true;

    public void Bind(Humanoid humanoid, HumanBone bone)
    {
        Bone = humanoid.Bone(bone);
        if (Bone == null) return;
        rest = humanoid.Rest(Bone);
        parentRest = humanoid.Rest(Bone.Parent!);
    }

    internal override void Apply()
    {
        if (!Bone.Alive()) return;
        var toParent = Quaternion.Inverse(IsLocal ? parentRest : Bone.Parent!.Rotation);
        Bone.LocalRotation = Quaternion.Slerp(Bone.LocalRotation, toParent * Maths.FromEuler(Rotation) * rest, Weight);
    }
}
