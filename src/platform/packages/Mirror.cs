using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Converts between our left-handed space and glTF's right-handed space by negating x. Each conversion is its own inverse.
/// </summary>
static class Mirror
{
    public static Vector3 Point(Vector3 p) => p with { X = -p.X };
    public static Quaternion Rotation(Quaternion q) => new(q.X, -q.Y, -q.Z, q.W);

    public static Matrix4x4 Matrix(Matrix4x4 m)
    {
        m.M12 = -m.M12;
        m.M13 = -m.M13;
        m.M14 = -m.M14;
        m.M21 = -m.M21;
        m.M31 = -m.M31;
        m.M41 = -m.M41;
        return m;
    }

    /// <summary>glTF measures v from the top of the image.</summary>
    public static Vector2 Uv(Vector2 uv) => uv with { Y = 1 - uv.Y };

    /// <summary>Reverses the winding order of triangles, which mirroring would otherwise turn inside out.</summary>
    public static int[] Triangles(int[] indices)
    {
        var reversed = new int[indices.Length / 3 * 3];
        for (var i = 0; i < reversed.Length; i += 3)
        {
            reversed[i] = indices[i];
            reversed[i + 1] = indices[i + 2];
            reversed[i + 2] = indices[i + 1];
        }
        return reversed;
    }
}
