using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Distributes twist along limbs and swing around their joints after all solving, so that the skin does not collapse there. The helper
/// bones are outside the skeleton hierarchy, so they are never listed or posed. The driving bones must have identity rotations in the
/// rest pose.
/// </summary>
public sealed class Twists : Component, ISettle
{
    long appliedVersion;

    [Template] public List<TwistBone> Bones { get; set; } = [];

    // A figure that was posed while hidden is drawn before its next settle step.
    protected override void TurnedOn() => Settle();

    void ISettle.Settle(in Frame frame) => Settle();

    /// <summary>Updates the helper bones at once, for captures that cannot wait for the next frame.</summary>
    public void Settle()
    {
        // Rewriting unchanged helpers would change their rounding and force the whole mesh to be skinned again.
        if (LatestVersion() == appliedVersion) return;
        foreach (var twist in Bones)
            if (twist is { Helper: { } helper, Bone: { } bone, Next: { } next }) UpdateHelper(helper, bone, next, twist);
        appliedVersion = LatestVersion();
    }

    /// <summary>Returns the bone that a helper belongs to, and other bones themselves.</summary>
    public Transform JointOf(Transform bone) => Bones.Find(twist => twist.Helper == bone)?.Bone ?? bone;

    /// <summary>The helpers count, too, because a clip that was recorded from all parts of a figure moves them.</summary>
    long LatestVersion()
    {
        var latest = 0L;
        foreach (var twist in Bones) latest = Math.Max(latest, Math.Max(twist.Next?.Version ?? 0, twist.Helper?.Version ?? 0));
        return latest;
    }

    static void UpdateHelper(Transform helper, Transform bone, Transform next, TwistBone twist)
    {
        // The twist axis is the local axis closest to the limb's direction, as it is for muscles.
        var extent = Vector3.Abs(next.LocalPosition);
        var axis = extent.X > extent.Y ? Vector3.UnitX : Vector3.UnitY;
        var boneTwist = TwistRadians(bone, axis);
        var helperTwist = twist.Share * (boneTwist + (twist.TakesNext ? TwistRadians(next, axis) : 0));
        var swing = bone.LocalRotation * Maths.FromRotationVector(axis * -boneTwist);
        var helperSwing = Quaternion.Slerp(Quaternion.Identity, swing, twist.SwingShare);
        var rotation = helperSwing * Maths.FromRotationVector(axis * helperTwist);
        // Not through Rotation and WorldScale, which do not describe the bones of a stretched or mirrored figure.
        var matrix = Maths.Compose(bone.LocalPosition, rotation, bone.LocalScale) * bone.Parent!.LocalTo(helper.Parent!);
        SetLocalMatrix(helper, matrix, axis);
    }

    // Stretched ancestors shear the matrix. That is dropped, but the limb's own axis stays exact.
    static void SetLocalMatrix(Transform helper, in Matrix4x4 matrix, Vector3 axis)
    {
        var x = matrix.X.AsVector3();
        var y = matrix.Y.AsVector3();
        var z = matrix.Z.AsVector3();
        var limb = Maths.Normal(Vector3.TransformNormal(axis, matrix));
        var rotation = Maths.Look(z.ProjectOnPlane(limb), axis == Vector3.UnitY ? y : y.ProjectOnPlane(limb));
        var inverse = rotation.Inverse();
        helper.LocalPosition = matrix.Translation;
        helper.LocalRotation = rotation;
        helper.LocalScale = new(x.Rotated(inverse).X, y.Rotated(inverse).Y, z.Rotated(inverse).Z);
    }

    /// <summary>Returns the bone's twist about the axis, from -π to π.</summary>
    static float TwistRadians(Transform bone, Vector3 axis)
    {
        var rotation = bone.LocalRotation;
        if (rotation.W < 0) rotation = -rotation;
        return 2 * MathF.Atan2(Vector3.Dot(new(rotation.X, rotation.Y, rotation.Z), axis), rotation.W);
    }
}
