using System.Numerics;

namespace Tovix.Platform;

/// <summary>Directions and turns, as the body solver needs them. Directions have length 1.</summary>
static class Turns
{
    /// <summary>The part of a vector at right angles to a direction.</summary>
    public static Vector3 Across(this Vector3 v, Vector3 direction) => v - direction * Vector3.Dot(v, direction);

    /// <summary>Any fixed direction across the given one.</summary>
    public static Vector3 Side(Vector3 direction) =>
        Vector3.Normalize(Vector3.Cross(direction, Math.Abs(direction.Y) < 0.9f ? Vector3.UnitY : Vector3.UnitX));

    public static Vector3 By(this Vector3 v, Quaternion turn) => Vector3.Transform(v, turn);
    public static Quaternion Back(this Quaternion turn) => Quaternion.Conjugate(turn);
    public static Quaternion About(Vector3 axis, float radians) => Quaternion.CreateFromAxisAngle(axis, radians);

    /// <summary>Radians from one vector to another as seen along an axis.</summary>
    public static float AngleAbout(Vector3 axis, Vector3 from, Vector3 to) =>
        MathF.Atan2(Vector3.Dot(Vector3.Cross(from, to), axis), Vector3.Dot(from, to));

    public static Quaternion Mix(Quaternion a, Quaternion b, float share) =>
        share <= 0 ? a : share >= 1 ? b : Quaternion.Slerp(a, b, share);

    /// <summary>From one direction to another by way of a fixed middle, so that the result depends on where they are and not on the way there.</summary>
    public static Quaternion Through(Vector3 middle, Vector3 from, Vector3 to) =>
        Quaternion.Normalize(Maths.FromTo(middle, to) * Maths.FromTo(middle, from).Back());

    /// <summary>A turn as a swing after a twist about the axis.</summary>
    public static (Quaternion Swing, Quaternion Twist) Split(Quaternion turn, Vector3 axis)
    {
        if (turn.W < 0) turn = -turn;
        var along = Vector3.Dot(new(turn.X, turn.Y, turn.Z), axis);
        var twist = along * along + turn.W * turn.W < 1e-12f ? Quaternion.Identity : Quaternion.Normalize(new(axis * along, turn.W));
        return (turn * twist.Back(), twist);
    }
}
