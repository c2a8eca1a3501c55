using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// Generates shapes as lists of world positions, and draws them between <see cref="Immediate.Begin"/> and <see cref="Immediate.End"/>.
/// The generators append to the caller's list and never clear it.
/// </summary>
public static class GLUtils
{
    const int steps = 36;

    // The unit circle. The last point repeats the first one exactly.
    static readonly Vector2[] circle = [.. Enumerable.Range(0, steps + 1).Select(static k => CosSin(k % steps * 360f / steps))];

    public static void DrawLine(Vector3 begin, Vector3 end, Vector4 color)
    {
        Immediate.Color(color);
        Immediate.Vertex(begin);
        Immediate.Vertex(end);
    }

    /// <summary>Draws a polyline.</summary>
    public static void DrawLines(List<Vector3> points, Vector4 color)
    {
        Immediate.Color(color);
        for (var i = 1; i < points.Count; i++)
        {
            Immediate.Vertex(points[i - 1]);
            Immediate.Vertex(points[i]);
        }
    }

    public static void DrawTriangles(List<Vector3> vertices, Vector4 color) => Draw(vertices, color);
    public static void DrawQuads(List<Vector3> vertices, Vector4 color) => Draw(vertices, color);

    static void Draw(List<Vector3> vertices, Vector4 color)
    {
        Immediate.Color(color);
        foreach (var vertex in vertices) Immediate.Vertex(vertex);
    }

    /// <summary>Draws the twelve edges of a frustum given as two quads. Draws nothing unless there are eight corners.</summary>
    public static void DrawTrapezoid(List<Vector3> corners, Vector4 color)
    {
        if (corners.Count != 8) return;
        for (var i = 0; i < 4; i++)
        {
            var next = (i + 1) % 4;
            DrawLine(corners[i], corners[next], color);
            DrawLine(corners[i + 4], corners[next + 4], color);
            DrawLine(corners[i], corners[i + 4], color);
        }
    }

    /// <summary>Appends a disc as triangles.</summary>
    public static void GenerateCircle(Vector3 center, Vector3 normal, float radius, List<Vector3> triangles)
    {
        var (a, b) = Axes(normal, radius);
        for (var k = 1; k <= steps; k++)
        {
            triangles.Add(center);
            triangles.Add(Point(center, a, b, k));
            triangles.Add(Point(center, a, b, k - 1));
        }
    }

    /// <summary>Returns a circle as a closed polyline of 37 points.</summary>
    public static List<Vector3> GenerateCircle(Vector3 center, Vector3 normal, float radius)
    {
        var points = new List<Vector3>(steps + 1);
        GenerateCircleOutline(center, normal, radius, points);
        return points;
    }

    /// <summary>Appends the same polyline to a list that the caller reuses between frames.</summary>
    public static void GenerateCircleOutline(Vector3 center, Vector3 normal, float radius, List<Vector3> points)
    {
        var (a, b) = Axes(normal, radius);
        for (var k = 0; k <= steps; k++) points.Add(Point(center, a, b, k));
    }

    /// <summary>
    /// Appends a flat ring as triangles. The second vertex lies on the outer edge, so picking can read the radius from it.
    /// </summary>
    public static void GenerateCircleRing(Vector3 center, Vector3 normal, float outerRadius, float innerRadius, List<Vector3> triangles)
    {
        var (a, b) = Axes(normal, outerRadius);
        var (innerA, innerB) = Axes(normal, innerRadius);
        for (var k = 1; k <= steps; k++)
        {
            var last = Point(center, a, b, k - 1);
            var next = Point(center, a, b, k);
            var innerLast = Point(center, innerA, innerB, k - 1);
            var innerNext = Point(center, innerA, innerB, k);
            triangles.AddRange(innerLast, next, last, innerLast, innerNext, next);
        }
    }

    public static void GeneratePlan(Vector3 center, Vector3 normal, float radius, List<Vector3> triangles) =>
        GenerateCircle(center, normal, radius, triangles);

    /// <summary>Appends a sphere as triangles, with the latitudes running from top to bottom.</summary>
    public static void GenerateShpere(Vector3 center, float radius, int longitudes, int latitudes, List<Vector3> triangles)
    {
        for (var i = 0; i < latitudes; i++)
            for (var j = 0; j < longitudes; j++)
            {
                var here = At(i, j);
                var next = At(i, j + 1);
                var below = At(i + 1, j);
                var belowNext = At(i + 1, j + 1);
                triangles.AddRange(here, next, below, below, next, belowNext);
            }

        Vector3 At(int latitude, int longitude)
        {
            var polar = CosSin(180f * latitude / latitudes);
            var azimuth = CosSin(360f * longitude / longitudes);
            return center + radius * new Vector3(polar.Y * azimuth.X, polar.X, polar.Y * azimuth.Y);
        }
    }

    /// <summary>Appends a box as quads: the two end caps, then the sides.</summary>
    public static void AddQuads(List<Vector3> quads, Vector3 start, Vector3 end, Vector3 direction1, Vector3 direction2, float halfWidth)
    {
        var near = ExtVector3.GetBaseSquare(start, direction1, direction2, halfWidth);
        var far = ExtVector3.GetBaseSquare(end, direction1, direction2, halfWidth);
        quads.AddRange(near[0], near[1], near[2], near[3], far[0], far[1], far[2], far[3]);
        for (var i = 0; i < 4; i++) quads.AddRange(near[i], far[i], far[i + 1], near[i + 1]);
    }

    /// <summary>Appends a pyramid that is twice as high as its base is wide.</summary>
    public static void AddTriangles(
        List<Vector3> triangles, Vector3 center, Vector3 axis, Vector3 direction1, Vector3 direction2, float size)
    {
        var bottom = ExtVector3.GetBaseSquare(center, direction1, direction2, size / 2);
        var tip = center + axis * (2 * size);
        triangles.AddRange(bottom[0], bottom[1], bottom[2], bottom[2], bottom[3], bottom[0]);
        for (var i = 0; i < 4; i++) triangles.AddRange(bottom[i], bottom[i + 1], tip);
    }

    /// <summary>The mean of the points. The list must not be empty.</summary>
    public static Vector3 GetCenter(List<Vector3> points) => points.Aggregate(Vector3.Zero, static (sum, p) => sum + p) / points.Count;

    /// <summary>The vectors from a circle's centre to its points at 0 and 90 degrees.</summary>
    static (Vector3, Vector3) Axes(Vector3 normal, float radius)
    {
        normal = Maths.Normal(normal);
        var across = ExtVector3.Across(normal);
        return (Maths.Normal(Vector3.Cross(normal, across)) * radius, across * radius);
    }

    static Vector3 Point(Vector3 center, Vector3 a, Vector3 b, int step) => center + a * circle[step].X + b * circle[step].Y;

    static Vector2 CosSin(float degrees)
    {
        var (sin, cos) = MathF.SinCos(degrees * Maths.Radians);
        return new(cos, sin);
    }
}
