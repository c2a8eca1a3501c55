using System.Numerics;
using Tovix.Platform;

/// <summary>Directions and squares, for handles and their picking.</summary>
public static class ExtVector3
{
    // Both ends, then the four sides; clockwise from outside.
    static readonly int[] cubeIndices =
    [
        0, 2, 1, 0, 3, 2, 4, 5, 6, 4, 6, 7,
        0, 1, 5, 0, 5, 4, 1, 2, 6, 1, 6, 5, 2, 3, 7, 2, 7, 6, 3, 0, 4, 3, 4, 7,
    ];

    public static float MagnitudeInDirection(Vector3 vector, Vector3 direction, bool normalize) =>
        Vector3.Dot(vector, normalize ? Maths.Normal(direction) : direction);

    public static bool IsParallel(Vector3 direction, Vector3 other, float precision) => Vector3.Cross(direction, other).LengthSquared() < precision;

    public static bool IsInDirection(Vector3 direction, Vector3 other) => Vector3.Dot(direction, other) > 0;

    /// <summary>True when they are nearly parallel, whichever way they point: an axis seen from its end.</summary>
    public static bool IsVertical(Vector3 direction1, Vector3 direction2, float offset) =>
        Math.Abs(Vector3.Dot(Maths.Normal(direction1), Maths.Normal(direction2))) > offset;

    /// <summary>The first vector with one coordinate of the second.</summary>
    public static Vector3 SetAxisValue(Axis axis, Vector3 vector1, Vector3 vector2) => axis switch
    {
        Axis.X => vector1 with { X = vector2.X },
        Axis.Y => vector1 with { Y = vector2.Y },
        Axis.Z => vector1 with { Z = vector2.Z },
        _ => vector1,
    };

    public static Square GetBaseSquare(Vector3 center, Vector3 direction1, Vector3 direction2, float halfSize)
    {
        var (a, b) = (direction1 * halfSize, direction2 * halfSize);
        return new() { bottomLeft = center + a - b, bottomRight = center - a - b, topLeft = center + a + b, topRight = center - a + b };
    }

    /// <summary>Some unit vector across the direction, always the same one; zero for a zero direction.</summary>
    public static Vector3 Across(Vector3 direction) =>
        Maths.Normal(Vector3.Cross(direction, Math.Abs(Maths.Normal(direction).Y) < 0.9f ? Vector3.UnitY : Vector3.UnitX));

    /// <summary>Two directions across the way from start to end, and across each other.</summary>
    public static (Vector3, Vector3) GetAsixDir(Vector3 start, Vector3 end)
    {
        var along = Maths.Normal(end - start);
        var across = Across(along);
        return (across, Maths.Normal(Vector3.Cross(along, across)));
    }

    public static Vector3 GetPlaneNormal(Vector3 point1, Vector3 point2, Vector3 point3) =>
        Maths.Normal(Vector3.Cross(point2 - point1, point3 - point1));

    /// <summary>Level, and across the direction.</summary>
    public static Vector3 GetVerticalDir(Vector3 direction) =>
        direction.Z == 0 ? -Vector3.UnitZ : direction.X == 0 ? Vector3.UnitX : Maths.Normal(new(-direction.Z / direction.X, 0, 1));

    public static Vector3 Abs(Vector3 vector) => Vector3.Abs(vector);

    /// <summary>A box from start to end, as thick as twice the width.</summary>
    public static void AddCubeVertices(Vector3 start, Vector3 end, float width, List<Vector3> vertices, List<int> indices)
    {
        var first = vertices.Count;
        var (across, up) = GetAsixDir(start, end);
        foreach (var place in (ReadOnlySpan<Vector3>)[start, end])
        {
            var corners = GetBaseSquare(place, across, up, width);
            for (var i = 0; i < 4; i++) vertices.Add(corners[i]);
        }
        foreach (var index in cubeIndices) indices.Add(first + index);
    }

    /// <summary>The same round an object, along its x axis.</summary>
    public static void AddCubeVertices(Transform transform, float width, List<Vector3> vertices, List<int> indices)
    {
        var reach = transform.Right * width;
        AddCubeVertices(transform.Position - reach, transform.Position + reach, width, vertices, indices);
    }
}
