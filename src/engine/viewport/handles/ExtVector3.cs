using System.Numerics;
using Tovix.Platform;

/// <summary>Vector helpers for building and picking gizmo geometry.</summary>
public static class ExtVector3
{
    // The two end caps, then the four sides, wound clockwise as seen from outside.
    static readonly int[] CubeIndices =
    [
        0, 2, 1, 0, 3, 2, 4, 5, 6, 4, 6, 7,
        0, 1, 5, 0, 5, 4, 1, 2, 6, 1, 6, 5, 2, 3, 7, 2, 7, 6, 3, 0, 4, 3, 4, 7,
    ];

    public static float MagnitudeInDirection(Vector3 vector, Vector3 direction, bool normalize) =>
        Vector3.Dot(vector, normalize ? Maths.Normal(direction) : direction);

    public static bool IsParallel(Vector3 direction, Vector3 other, float precision) =>
        Vector3.Cross(direction, other).LengthSquared() < precision;

    public static bool IsInDirection(Vector3 direction, Vector3 other) => Vector3.Dot(direction, other) > 0;

    /// <summary>Despite the name, true when the directions are nearly parallel or antiparallel, as for an axis seen end-on.</summary>
    public static bool IsVertical(Vector3 direction1, Vector3 direction2, float offset) =>
        Math.Abs(Vector3.Dot(Maths.Normal(direction1), Maths.Normal(direction2))) > offset;

    /// <summary>Returns the first vector with one coordinate taken from the second.</summary>
    public static Vector3 SetAxisValue(Axis axis, Vector3 vector1, Vector3 vector2) => axis switch
    {
        Axis.X => vector1 with { X = vector2.X },
        Axis.Y => vector1 with { Y = vector2.Y },
        Axis.Z => vector1 with { Z = vector2.Z },
        _ => vector1,
    };

    public static Square GetBaseSquare(Vector3 center, Vector3 direction1, Vector3 direction2, float halfSize)
    {
        var a = direction1 * halfSize;
        var b = direction2 * halfSize;
        return new() { bottomLeft = center + a - b, bottomRight = center - a - b, topLeft = center + a + b, topRight = center - a + b };
    }

    /// <summary>A deterministic unit vector perpendicular to the direction, or zero for a zero direction.</summary>
    public static Vector3 Across(Vector3 direction) =>
        Maths.Normal(Vector3.Cross(direction, Math.Abs(Maths.Normal(direction).Y) < 0.9f ? Vector3.UnitY : Vector3.UnitX));

    /// <summary>Two unit vectors perpendicular to each other and to the line from start to end.</summary>
    public static (Vector3, Vector3) GetAsixDir(Vector3 start, Vector3 end)
    {
        var along = Maths.Normal(end - start);
        var across = Across(along);
        return (across, Maths.Normal(Vector3.Cross(along, across)));
    }

    public static Vector3 GetPlaneNormal(Vector3 point1, Vector3 point2, Vector3 point3) =>
        Maths.Normal(Vector3.Cross(point2 - point1, point3 - point1));

    /// <summary>A horizontal unit vector perpendicular to the direction.</summary>
    public static Vector3 GetVerticalDir(Vector3 direction) =>
        direction.Z == 0 ? -Vector3.UnitZ : direction.X == 0 ? Vector3.UnitX : Maths.Normal(new(-direction.Z / direction.X, 0, 1));

    public static Vector3 Abs(Vector3 vector) => Vector3.Abs(vector);

    /// <summary>Appends a box from start to end. <paramref name="width"/> is half its thickness.</summary>
    public static void AddCubeVertices(Vector3 start, Vector3 end, float width, List<Vector3> vertices, List<int> indices)
    {
        var first = vertices.Count;
        var (across, up) = GetAsixDir(start, end);
        foreach (var center in (ReadOnlySpan<Vector3>)[start, end])
        {
            var corners = GetBaseSquare(center, across, up, width);
            for (var i = 0; i < 4; i++) vertices.Add(corners[i]);
        }
        foreach (var index in CubeIndices) indices.Add(first + index);
    }

    /// <summary>Appends a cube around the transform, aligned with its X axis.</summary>
    public static void AddCubeVertices(Transform transform, float width, List<Vector3> vertices, List<int> indices)
    {
        var halfLength = transform.Right * width;
        AddCubeVertices(transform.Position - halfLength, transform.Position + halfLength, width, vertices, indices);
    }
}
