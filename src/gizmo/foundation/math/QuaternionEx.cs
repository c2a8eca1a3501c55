namespace Zarn;

public static class QuaternionEx
{
    public static Quaternion GetRelativeRotation(Quaternion from, Quaternion to) => Quaternion.Inverse(from) * to;
    public static float Length(Quaternion quat) => quat.Length();

    /// <summary>Leaves a quaternion of length zero unchanged.</summary>
    public static Quaternion Normalize(Quaternion quat) => quat.Length() < MathEx.Tolerance ? quat : Quaternion.Normalize(quat);

    /// <summary>Within about 0.16 degrees, whatever the signs: q and -q are the same rotation.</summary>
    internal static bool IsNear(this Quaternion a, Quaternion b) => Math.Abs(Quaternion.Dot(a, b)) > 0.999999f;

    public static void RotatePoints(this Quaternion quat, IList<Vector3> points, Vector3 pivot)
    {
        for (var i = 0; i < points.Count; i++) points[i] = pivot + (points[i] - pivot).Rotated(quat);
    }

    /// <summary>The shortest rotation between two directions. Opposite directions turn about <paramref name="perp180"/>.</summary>
    public static Quaternion FromToRotation3D(Vector3 from, Vector3 to, Vector3 perp180)
    {
        var cosine = from.Normalized().Dot(to.Normalized());
        if (1 - cosine < MathEx.Tolerance) return Quaternion.Identity;
        return cosine + 1 < MathEx.Tolerance ? Maths.AngleAxis(180, perp180) : Maths.FromTo(from, to);
    }

    public static Quaternion FromToRotation2D(Vector2 from, Vector2 to) =>
        FromToRotation3D(from.ToVector3(), to.ToVector3(), Vector3.UnitZ);

    /// <summary>The rotation's angle in degrees, negative when its axis points along -Z.</summary>
    public static float ConvertTo2DRotation(this Quaternion quat)
    {
        var degrees = 2 * MathF.Atan2(new Vector3(quat.X, quat.Y, quat.Z).Length(), quat.W) * Maths.Degrees;
        return quat.Z < 0 ? -degrees : degrees;
    }
}
