using System.Numerics;

namespace Tovix.Platform;

/// <summary>A helper bone that stands on another and turns with it, but takes only a share of its twist.</summary>
public sealed class TwistBone
{
    [Template] public Transform? Helper { get; set; }
    [Template] public Transform? Bone { get; set; }
    /// <summary>The joint at the bone's far end. The bone twists about its axis that runs there.</summary>
    [Template] public Transform? Next { get; set; }
    /// <summary>0 at the bone's root, 1 at its end.</summary>
    [Template] public float Share { get; set; } = 1;
    /// <summary>Whether that joint's own twist is spread over the bone as well, as a hand's is over the forearm.</summary>
    [Template] public bool TakesNext { get; set; }
}

/// <summary>
/// Winds the skin of arms and thighs evenly along the limb, not at one joint, after all solving.
/// Helpers stand outside the skeleton, so that nobody lists or poses them. Its bones have no rotation in the rest pose.
/// </summary>
public sealed class Twists : Component, ISettle
{
    long appliedVersion;

    [Template] public List<TwistBone> Bones { get; set; } = [];

    void ISettle.Settle(in Frame frame) => Settle();

    /// <summary>For pictures that cannot wait for the frame.</summary>
    public void Settle()
    {
        // Written again, helpers would be rounded anew: other things that move must not make the whole skin anew.
        var latestVersion = 0L;
        foreach (var twist in Bones) latestVersion = Math.Max(latestVersion, twist.Next?.Version ?? 0);
        if (latestVersion == appliedVersion) return;
        appliedVersion = latestVersion;
        foreach (var twist in Bones)
            if (twist is { Helper: { } helper, Bone: { } bone, Next: { } next }) UpdateHelper(helper, bone, next, twist);
    }

    static void UpdateHelper(Transform helper, Transform bone, Transform next, TwistBone twist)
    {
        // The main axis nearest to the limb, as for muscles.
        var extent = Vector3.Abs(next.LocalPosition);
        var axis = extent.X > extent.Y ? Vector3.UnitX : Vector3.UnitY;
        var boneTwist = TwistRadians(bone, axis);
        var helperTwist = twist.Share * (boneTwist + (twist.TakesNext ? TwistRadians(next, axis) : 0));
        helper.Position = bone.Position;
        helper.Rotation = Quaternion.Normalize(bone.Rotation * Maths.FromRotationVector(axis * (helperTwist - boneTwist)));
        helper.WorldScale = bone.WorldScale;
    }

    /// <summary>Radians, up to half a turn.</summary>
    static float TwistRadians(Transform bone, Vector3 axis)
    {
        var rotation = bone.LocalRotation;
        if (rotation.W < 0) rotation = -rotation;
        return 2 * MathF.Atan2(Vector3.Dot(new(rotation.X, rotation.Y, rotation.Z), axis), rotation.W);
    }
}
