using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Rotation helpers of the retargeting.</summary>
public static class PoseViewHelper
{
    /// <summary>Turns fromA onto toA, then twists about it until the fromB side faces the toB side.</summary>
    public static Quaternion RotateVectors(Vector3 fromA, Vector3 fromB, Vector3 toA, Vector3 toB)
    {
        if (fromA.LengthSquared() < float.Epsilon) return Maths.FromTo(fromB, toB);   // there is no axis to twist about
        var swing = Maths.FromTo(fromA, toA);
        var twist = TwistDegrees(fromA, fromB, Vector3.Transform(toB, Quaternion.Conjugate(swing)));
        return Quaternion.Normalize(swing * Maths.AngleAxis(twist, fromA));
    }

    /// <summary>
    /// The signed angle from one vector to another about an axis. Not <see cref="Maths.FromTo"/> of their projections, which picks an
    /// arbitrary axis for opposite vectors and would turn a head that faces the camera upside down.
    /// </summary>
    public static float TwistDegrees(Vector3 axis, Vector3 from, Vector3 to)
    {
        axis = Maths.Normal(axis);
        var cosine = Vector3.Dot(from, to) - Vector3.Dot(from, axis) * Vector3.Dot(to, axis);
        return MathF.Atan2(Vector3.Dot(Vector3.Cross(from, to), axis), cosine) * Maths.Degrees;
    }

    /// <summary>Takes the part that turns about <paramref name="v"/> out of a rotation. The result is not normalized.</summary>
    public static Quaternion RemoveTwist(Quaternion q, Vector3 v)
    {
        var along = Vector3.Dot(new(q.X, q.Y, q.Z), v);
        return q - new Quaternion(v, v.Length()) * along;
    }

    /// <summary>True for the all-zero quaternion, which stands for "not set", and for one with a NaN component.</summary>
    public static bool IsQuaternionInvalid(Quaternion q) => q == default || float.IsNaN(q.LengthSquared());
}
