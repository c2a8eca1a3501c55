using System.Numerics;

namespace Tovix.Platform;

/// <summary>Directions and turns, as the body solver needs them. Directions have length 1.</summary>
static class RotationMaths
{
    /// <summary>The part of a vector at right angles to a direction.</summary>
    public static Vector3 ProjectOnPlane(this Vector3 v, Vector3 direction) => v - direction * Vector3.Dot(v, direction);

    /// <summary>Any fixed direction across the given one.</summary>
    public static Vector3 AnyPerpendicular(Vector3 direction) =>
        Vector3.Normalize(Vector3.Cross(direction, Math.Abs(direction.Y) < 0.9f ? Vector3.UnitY : Vector3.UnitX));

    public static Vector3 Rotated(this Vector3 v, Quaternion rotation) => Vector3.Transform(v, rotation);
    public static Quaternion Inverse(this Quaternion rotation) => Quaternion.Conjugate(rotation);
    public static Quaternion AxisAngle(Vector3 axis, float radians) => Quaternion.CreateFromAxisAngle(axis, radians);

    /// <summary>Radians from one vector to another as seen along an axis.</summary>
    public static float SignedAngle(Vector3 axis, Vector3 from, Vector3 to) =>
        MathF.Atan2(Vector3.Dot(Vector3.Cross(from, to), axis), Vector3.Dot(from, to));

    public static Quaternion Blend(Quaternion a, Quaternion b, float weight) =>
        weight <= 0 ? a : weight >= 1 ? b : Quaternion.Slerp(a, b, weight);

    /// <summary>From one direction to another by way of a fixed middle, so that the result depends on where they are and not on the way there.</summary>
    public static Quaternion FromToVia(Vector3 via, Vector3 from, Vector3 to) =>
        Quaternion.Normalize(Maths.FromTo(via, to) * Maths.FromTo(via, from).Inverse());

    /// <summary>A turn as a swing after a twist about the axis.</summary>
    public static (Quaternion Swing, Quaternion Twist) SwingTwist(Quaternion rotation, Vector3 axis)
    {
        if (rotation.W < 0) rotation = -rotation;
        var along = Vector3.Dot(new(rotation.X, rotation.Y, rotation.Z), axis);
        var twist = along * along + rotation.W * rotation.W < 1e-12f ? Quaternion.Identity : Quaternion.Normalize(new(axis * along, rotation.W));
        return (rotation * twist.Inverse(), twist);
    }
}
