using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A bone of the capture skeleton, with its rest pose in model space.</summary>
sealed class BoneValue(Transform bone)
{
    public Vector3 DefaultPosition { get; } = bone.Position;
    public Quaternion DefaultRotation { get; } = bone.Rotation;
    public Vector3 Position => bone.Position;

    /// <summary>The rotation from the rest pose in model space to the current pose in landmark space.</summary>
    public Quaternion FromRest
    {
        get => bone.Rotation * Quaternion.Conjugate(DefaultRotation);
        set => bone.Rotation = Quaternion.Normalize(value * DefaultRotation);
    }
}
