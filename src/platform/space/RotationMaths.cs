using System.Numerics;

namespace Tovix.Platform;

/// <summary>Vector and quaternion helpers for posing. Directions are unit vectors.</summary>
public static class RotationMaths
{
    /// <summary>Removes the component of a vector along a plane's normal.</summary>
    public static Vector3 ProjectOnPlane(this Vector3 v, Vector3 direction) => v - direction * Vector3.Dot(v, direction);

    /// <summary>Returns an arbitrary but deterministic direction perpendicular to the given one.</summary>
    public static Vector3 AnyPerpendicular(Vector3 direction) =>
        Vector3.Normalize(Vector3.Cross(direction, Math.Abs(direction.Y) < 0.9f ? Vector3.UnitY : Vector3.UnitX));

    public static Vector3 Rotated(this Vector3 v, Quaternion rotation) => Vector3.Transform(v, rotation);
    public static Quaternion Inverse(this Quaternion rotation) => Quaternion.Conjugate(rotation);
    public static Quaternion AxisAngle(Vector3 axis, float radians) => Quaternion.CreateFromAxisAngle(axis, radians);

    /// <summary>Returns the angle in radians from one vector to another, about an axis.</summary>
    public static float SignedAngle(Vector3 axis, Vector3 from, Vector3 to) =>
        MathF.Atan2(Vector3.Dot(Vector3.Cross(from, to), axis), Vector3.Dot(from, to));

    public static Quaternion Blend(Quaternion a, Quaternion b, float weight) =>
        weight <= 0 ? a : weight >= 1 ? b : Quaternion.Slerp(a, b, weight);

    /// <summary>Rotates one direction onto another through a fixed third one, so that successive rotations accumulate no twist.</summary>
    public static Quaternion FromToVia(Vector3 via, Vector3 from, Vector3 to) =>
        Quaternion.Normalize(Maths.FromTo(via, to) * Maths.FromTo(via, from).Inverse());

    /// <summary>Decomposes a rotation into a twist about the axis followed by a swing.</summary>
    public static (Quaternion Swing, Quaternion Twist) SwingTwist(Quaternion rotation, Vector3 axis)
    {
        if (rotation.W < 0) rotation = -rotation;
        var along = Vector3.Dot(new(rotation.X, rotation.Y, rotation.Z), axis);
        var twist = along * along + rotation.W * rotation.W < 1e-12f
            ? Quaternion.Identity
            : Quaternion.Normalize(new(axis * along, rotation.W));
        return (rotation * twist.Inverse(), twist);
    }
}
