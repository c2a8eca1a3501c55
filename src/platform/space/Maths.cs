using System.Numerics;
using System.Runtime.CompilerServices;

namespace Tovix.Platform;

/// <summary>Left-handed maths on System.Numerics types: +X right, +Y up, +Z forward.</summary>
public static class Maths
{
    public const float Degrees = 180 / MathF.PI;
    public const float Radians = MathF.PI / 180;

    /// <summary>Normalizes a vector. Returns zero when its length is at most 1e-5.</summary>
    public static Vector3 Normal(Vector3 v)
    {
        var length = v.Length();
        return length > 1e-5f ? v / length : Vector3.Zero;
    }

    public static Quaternion AngleAxis(float degrees, Vector3 axis)
    {
        axis = Normal(axis);
        return axis == Vector3.Zero ? Quaternion.Identity : Quaternion.CreateFromAxisAngle(axis, degrees * Radians);
    }

    /// <summary>The angle between two rotations in degrees, from 0 to 180.</summary>
    public static float Angle(Quaternion a, Quaternion b)
    {
        var delta = Quaternion.Inverse(a) * b;
        return 2 * MathF.Atan2(new Vector3(delta.X, delta.Y, delta.Z).Length(), Math.Abs(delta.W)) * Degrees;
    }

    /// <summary>The angle between two directions in degrees, from 0 to 180.</summary>
    public static float Angle(Vector3 a, Vector3 b) =>
        MathF.Atan2(Vector3.Cross(a, b).Length(), Vector3.Dot(a, b)) * Degrees;

    /// <summary>Converts Euler angles in degrees, applied about Z, then X, then Y.</summary>
    public static Quaternion FromEuler(Vector3 degrees) =>
        Quaternion.CreateFromYawPitchRoll(degrees.Y * Radians, degrees.X * Radians, degrees.Z * Radians);

    /// <summary>Converts to Euler angles in degrees, each in [0, 360).</summary>
    public static Vector3 ToEuler(Quaternion q)
    {
        q = Quaternion.Normalize(q);
        double x = q.X;
        double y = q.Y;
        double z = q.Z;
        double w = q.W;
        var sin = 2 * (w * x - y * z);
        var yawSin = 2 * (w * y + x * z);
        var yawCos = 1 - 2 * (x * x + y * y);
        var cos = Math.Sqrt(yawSin * yawSin + yawCos * yawCos);
        // Gimbal lock: Y and Z rotate about the same axis. Detected by the cosine, because in single precision the sine is already 1 at
        // 0.02 degrees from the pole.
        if (cos < 3e-4) return new(sin > 0 ? 90 : 270, ToDegrees(2 * Math.Atan2(y, w)), 0);
        return new(ToDegrees(Math.Atan2(sin, cos)), ToDegrees(Math.Atan2(yawSin, yawCos)),
            ToDegrees(Math.Atan2(2 * (w * z + x * y), 1 - 2 * (x * x + z * z))));

        static float ToDegrees(double radians) => Repeat((float)(radians * (180 / Math.PI)), 360);
    }

    /// <summary>Eases from 0 at <paramref name="from"/> to 1 at <paramref name="to"/>, which may be the lower of the two.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static float SmoothStep(float from, float to, float value)
    {
        var t = Math.Clamp((value - from) / (to - from), 0, 1);
        return t * t * (3 - 2 * t);
    }

    /// <summary>Wraps a value into [0, length).</summary>
    public static float Repeat(float value, float length)
    {
        var remainder = value - MathF.Floor(value / length) * length;
        return remainder < length ? remainder : 0;
    }

    /// <summary>Wraps an angle into (-180, 180].</summary>
    public static float SignedDegrees(float degrees)
    {
        var wrapped = Repeat(degrees, 360);
        return wrapped > 180 ? wrapped - 360 : wrapped;
    }

    /// <summary>
    /// The Euler angles of a rotation that are nearest to the given ones, in signed degrees. Every rotation has two sets of angles, and any
    /// number of them while X is upright.
    /// </summary>
    public static Vector3 ToEulerNear(Quaternion rotation, Vector3 degrees)
    {
        var angles = ToEuler(rotation);
        if (angles.X is 90 or 270)
        {
            angles.Y += angles.X == 90 ? degrees.Z : -degrees.Z;
            angles.Z = degrees.Z;
        }
        var others = Signed(new(180 - angles.X, angles.Y + 180, angles.Z + 180));
        angles = Signed(angles);
        return Difference(others) < Difference(angles) ? others : angles;

        static Vector3 Signed(Vector3 v) => new(SignedDegrees(v.X), SignedDegrees(v.Y), SignedDegrees(v.Z));
        float Difference(Vector3 v) => Vector3.Dot(Vector3.Abs(Signed(v - degrees)), Vector3.One);
    }

    /// <summary>The shortest rotation from one direction to another. Opposite directions rotate about a fixed perpendicular axis.</summary>
    public static Quaternion FromTo(Vector3 a, Vector3 b)
    {
        a = Normal(a);
        b = Normal(b);
        if (a == Vector3.Zero || b == Vector3.Zero) return Quaternion.Identity;
        var dot = Vector3.Dot(a, b);
        if (dot < -0.999999f)
        {
            var side = Vector3.Cross(a, Math.Abs(a.X) < 0.9f ? Vector3.UnitX : Vector3.UnitY);
            return Quaternion.CreateFromAxisAngle(Vector3.Normalize(side), MathF.PI);
        }
        return Quaternion.Normalize(new(Vector3.Cross(a, b), 1 + dot));
    }

    /// <summary>The rotation's axis scaled by its angle in radians, which is at most π.</summary>
    public static Vector3 RotationVector(Quaternion q)
    {
        if (q.W < 0) q = -q;
        var imaginary = new Vector3(q.X, q.Y, q.Z);
        var sine = imaginary.Length();
        return sine < 1e-9f ? imaginary * 2 : imaginary * (2 * MathF.Atan2(sine, q.W) / sine);
    }

    /// <summary>The inverse of <see cref="RotationVector"/>.</summary>
    public static Quaternion FromRotationVector(Vector3 vector)
    {
        var angle = vector.Length();
        return angle < 1e-9f ? Quaternion.Identity : Quaternion.CreateFromAxisAngle(vector / angle, angle);
    }

    /// <summary>Points +Z along the direction and +Y as close to <paramref name="up"/> as possible. Identity for a zero vector.</summary>
    public static Quaternion Look(Vector3 forward, Vector3 up)
    {
        var z = Normal(forward);
        if (z == Vector3.Zero) return Quaternion.Identity;
        var x = Normal(Vector3.Cross(up, z));
        if (x == Vector3.Zero) x = Normal(Vector3.Cross(Vector3.UnitZ, z));
        if (x == Vector3.Zero) x = Normal(Vector3.Cross(Vector3.UnitX, z));
        var y = Vector3.Cross(z, x);
        return Quaternion.Normalize(Quaternion.CreateFromRotationMatrix(new(
            x.X, x.Y, x.Z, 0, y.X, y.Y, y.Z, 0, z.X, z.Y, z.Z, 0, 0, 0, 0, 1)));
    }

    /// <summary>
    /// The matrix that scales, then rotates, then translates. Vectors are rows, so multiply it to the left of the parent's matrix.
    /// </summary>
    public static Matrix4x4 Compose(Vector3 position, Quaternion rotation, Vector3 scale)
    {
        var m = Matrix4x4.CreateFromQuaternion(rotation);
        m.M11 = m.M11 * scale.X;
        m.M12 = m.M12 * scale.X;
        m.M13 = m.M13 * scale.X;
        m.M21 = m.M21 * scale.Y;
        m.M22 = m.M22 * scale.Y;
        m.M23 = m.M23 * scale.Y;
        m.M31 = m.M31 * scale.Z;
        m.M32 = m.M32 * scale.Z;
        m.M33 = m.M33 * scale.Z;
        m.Translation = position;
        return m;
    }

    public static bool IsFinite(Vector3 v) => float.IsFinite(v.X + v.Y + v.Z);
    public static bool IsFinite(Quaternion q) => float.IsFinite(q.X + q.Y + q.Z + q.W);
}
