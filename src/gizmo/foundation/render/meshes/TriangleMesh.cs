/*
 * Builds equilateral triangles around a centroid and right-angled ones from their corner, filled
 * or as outlines. Each pair of methods shares one point routine, so fill and outline coincide.
 * Only the right-angled ones check their size and can be null; only the filled equilateral one
 * carries normals.
 */
namespace Zarn;

/// <summary>Triangles in the XY plane that face -Z.</summary>
public static class TriangleMesh
{
    public static Mesh CreateEqXY(Vector3 centroid, float sideLength, Vector4 color) =>
        MeshFactory.Flat(Equilateral(centroid, sideLength), -Vector3.UnitZ, [0, 1, 2], color);

    public static Mesh CreateWireEqXY(Vector3 centroid, float sideLength, Vector4 color) =>
        Outline(Equilateral(centroid, sideLength), color);

    /// <summary>Despite their names, <paramref name="xLength"/> runs along +Y and <paramref name="yLength"/> along +X.</summary>
    public static Mesh? CreateRightAngledTriangleXY(Vector3 cornerPosition, float xLength, float yLength, Vector4 color) =>
        RightAngled(cornerPosition, xLength, yLength) is { } points
            ? MeshFactory.Create(points, [], [0, 1, 2], Topology.Triangles, color)
            : null;

    /// <inheritdoc cref="CreateRightAngledTriangleXY"/>
    public static Mesh? CreateWireRightAngledTriangleXY(Vector3 cornerPosition, float xLength, float yLength, Vector4 color) =>
        RightAngled(cornerPosition, xLength, yLength) is { } points ? Outline(points, color) : null;

    static Vector3[] Equilateral(Vector3 centroid, float sideLength) =>
        [.. TriangleMath.CalcEqTriangle3DPoints(centroid, sideLength, Quaternion.Identity)];

    /// <summary>
    /// The points go corner, up, right, which is clockwise seen from -Z. With lengths 2 and 3 at
    /// the origin they are (0, 0, 0), (0, 2, 0) and (3, 0, 0). A negative length gives null as
    /// well.
    /// </summary>
    static Vector3[]? RightAngled(Vector3 corner, float up, float right) =>
        Math.Min(up, right) < MeshFactory.MinSize ? null : [corner, corner + Vector3.UnitY * up, corner + Vector3.UnitX * right];

    /// <summary>
    /// A line strip does not close itself, so index 0 is repeated at the end to draw the third
    /// side.
    /// </summary>
    static Mesh Outline(Vector3[] points, Vector4 color) => MeshFactory.Create(points, [], [0, 1, 2, 0], Topology.LineStrip, color);
}
