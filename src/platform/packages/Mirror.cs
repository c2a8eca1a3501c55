using System.Numerics;

namespace Tovix.Platform;

/// <summary>Between our left-handed space and the right-handed one of model files: x changes its sign. Twice is nothing.</summary>
static class Mirror
{
    public static Vector3 Point(Vector3 p) => p with { X = -p.X };
    public static Quaternion Turn(Quaternion q) => new(q.X, -q.Y, -q.Z, q.W);

    public static Matrix4x4 Matrix(Matrix4x4 m)
    {
        (m.M12, m.M13, m.M14) = (-m.M12, -m.M13, -m.M14);
        (m.M21, m.M31, m.M41) = (-m.M21, -m.M31, -m.M41);
        return m;
    }

    /// <summary>Model files count v from the top of a picture.</summary>
    public static Vector2 Uv(Vector2 uv) => uv with { Y = 1 - uv.Y };

    /// <summary>A mirrored triangle shows its other side, until its corners are turned round.</summary>
    public static int[] Corners(int[] indices)
    {
        var turned = new int[indices.Length / 3 * 3];
        for (var i = 0; i < turned.Length; i += 3) (turned[i], turned[i + 1], turned[i + 2]) = (indices[i], indices[i + 2], indices[i + 1]);
        return turned;
    }
}
