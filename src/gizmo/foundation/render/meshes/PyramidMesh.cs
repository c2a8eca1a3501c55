/*
 * Scales a unit pyramid to the requested size and builds it filled or as eight edges. Both methods
 * rely on the order of Corners: 0 to 3 go round the base and 4 is the apex.
 */
using static Zarn.MeshFactory;

namespace Zarn;

/// <summary>Upright pyramids on a rectangular base.</summary>
public static class PyramidMesh
{
    public static Mesh CreatePyramid(Vector3 baseCenter, float baseWidth, float baseDepth, float height, Vector4 color)
    {
        var c = Corners(baseCenter, baseWidth, baseDepth, height);
        var apex = c[4];
        // Each side has its own three vertices, apex first, so that it can have a flat normal. The
        // order of the corners also decides which way FaceNormal points.
        Vector3[] sides = [apex, c[1], c[0], apex, c[2], c[1], apex, c[3], c[2], apex, c[0], c[3]];
        var sideNormals = sides.Chunk(3).SelectMany(side => Enumerable.Repeat(FaceNormal(side[0], side[1], side[2]), 3));
        // The sides take vertices 0 to 11 and the base 12 to 15. The range ends at 14, so its last
        // triple, 12, 13, 14, is already half of the base; 12, 14, 15 is the other half.
        return Create([.. sides, .. c[..4]], [.. sideNormals, .. Enumerable.Repeat(-Vector3.UnitY, 4)],
            [.. Enumerable.Range(0, 15), 12, 14, 15], Topology.Triangles, color);
    }

    public static Mesh CreateWirePyramid(Vector3 baseCenter, float baseWidth, float baseDepth, float height, Vector4 color) =>
        Lines(Corners(baseCenter, baseWidth, baseDepth, height), [0, 1, 1, 2, 2, 3, 3, 0, 0, 4, 1, 4, 2, 4, 3, 4], color);

    /// <summary>The four corners of the base, then the apex.</summary>
    static Vector3[] Corners(Vector3 baseCenter, float baseWidth, float baseDepth, float height)
    {
        // The unit base runs from -1 to 1, so width and depth are halved, but the apex is at 1, so
        // the height is not.
        var scale = new Vector3(AtLeastMinSize(baseWidth) / 2, AtLeastMinSize(height), AtLeastMinSize(baseDepth) / 2);
        Vector3[] corners = [new(-1, 0, -1), new(1, 0, -1), new(1, 0, 1), new(-1, 0, 1), Vector3.UnitY];
        return Array.ConvertAll(corners, corner => baseCenter + corner * scale);
    }
}
