/*
 * Turns the six corner points from PrismMath into a filled or a wire prism. Both methods take them
 * from Corners, which raises each size to MinSize, so they return a mesh even for zero sizes.
 */
using static Zarn.MeshFactory;

namespace Zarn;

/// <summary>Upright prisms whose base and top are triangles that point along +Z.</summary>
public static class PrismMesh
{
    public static Mesh CreateTriangularPrism(Vector3 baseCenter, float baseWidth, float baseDepth, float topWidth, float topDepth,
        float height, Vector4 color)
    {
        var c = Corners(baseCenter, baseWidth, baseDepth, topWidth, topDepth, height);
        // The top runs the other way round from the base: c[3], c[4] and c[5] stand above c[0],
        // c[2] and c[1]. Corners are repeated for each face, 3 + 3 + 3 * 4 = 18 vertices, because
        // a shared vertex could hold only one normal.
        Vector3[] positions = [c[3], c[4], c[5], c[0], c[1], c[2], c[0], c[3], c[5], c[1], c[0], c[2], c[4], c[3], c[1], c[5], c[4], c[2]];
        Vector3[] normals =
        [
            .. Enumerable.Repeat(Vector3.UnitY, 3),
            .. Enumerable.Repeat(-Vector3.UnitY, 3),
            .. Enumerable.Repeat(-Vector3.UnitZ, 4),
            .. Enumerable.Repeat(FaceNormal(c[0], c[2], c[3]), 4),
            .. Enumerable.Repeat(FaceNormal(c[1], c[5], c[2]), 4),
        ];
        int[] indices = [0, 1, 2, 3, 4, 5, 6, 7, 8, 8, 9, 6, 10, 11, 12, 12, 13, 10, 14, 15, 16, 16, 17, 14];
        return Create(positions, normals, indices, Topology.Triangles, color);
    }

    public static Mesh CreateWireTriangularPrism(Vector3 baseCenter, float baseWidth, float baseDepth, float topWidth, float topDepth,
        float height, Vector4 color)
    {
        var c = Corners(baseCenter, baseWidth, baseDepth, topWidth, topDepth, height);
        // Swaps c[1] and c[2] so that base vertex i lies below top vertex i + 3, which the last
        // three index pairs rely on.
        return Lines([c[0], c[2], c[1], c[3], c[4], c[5]], [0, 1, 1, 2, 2, 0, 3, 4, 4, 5, 5, 3, 0, 3, 1, 4, 2, 5], color);
    }

    /// <summary>
    /// Signs are dropped, so a height of -2 still builds upwards as 2.
    /// </summary>
    static List<Vector3> Corners(Vector3 baseCenter, float baseWidth, float baseDepth, float topWidth, float topDepth, float height) =>
        PrismMath.CalcTriangPrismCornerPoints(baseCenter, AtLeastMinSize(baseWidth), AtLeastMinSize(baseDepth), AtLeastMinSize(topWidth),
            AtLeastMinSize(topDepth), AtLeastMinSize(height), Quaternion.Identity);
}
