/*
 * Builds filled and outlined circles from the same border points, and returns null if Border
 * rejects the radius or the count.
 */
namespace Zarn;

/// <summary>Circles around the origin. The last border point repeats the first.</summary>
public static class CircleMesh
{
    public static Mesh? CreateCircleXY(float circleRadius, int numBorderPoints, Vector4 color)
    {
        if (Border(circleRadius, numBorderPoints) is not { } border) return null;
        // Vertex 0 is the centre and the border starts at 1. Four border points give the triangles
        // 0 1 2, 0 2 3 and 0 3 4.
        var indices = Enumerable.Range(1, numBorderPoints - 1).SelectMany(i => new[] { 0, i, i + 1 });
        return MeshFactory.Flat([Vector3.Zero, .. border], Vector3.UnitZ, [.. indices], color);
    }

    public static Mesh? CreateWireCircleXY(float circleRadius, int numBorderPoints, Vector4 color) =>
        Border(circleRadius, numBorderPoints) is { } border
            ? MeshFactory.Create([.. border], [], [.. Enumerable.Range(0, numBorderPoints)], Topology.LineStrip, color)
            : null;

    /// <summary>
    /// The generator would raise a count below 4, and the callers' indices, built from their own
    /// count, would no longer match the points.
    /// </summary>
    static List<Vector3>? Border(float radius, int count) => radius < MeshFactory.MinSize || count < 4
        ? null
        : PrimitiveFactory.Generate3DCircleBorderPoints(Vector3.Zero, radius, Vector3.UnitX, Vector3.UnitY, count);
}
