/*
 * Scales one table of face corners to the wanted size and joins them by an index pattern, repeated
 * for each face, into either triangles or lines.
 */
namespace Zarn;

/// <summary>Boxes centred on the origin, with four vertices for each face.</summary>
public static class BoxMesh
{
    /// <summary>
    /// Corners go around the face, so that neighbours share an edge. Their order also sets the
    /// winding: the cross product of the first triangle's edges points along the normal, and
    /// reversing a row would turn its face inward.
    /// </summary>
    static readonly (Vector3 Normal, Vector3[] Corners)[] Faces =
    [
        (new(0, 0, -1), [new(-1, -1, -1), new(-1, 1, -1), new(1, 1, -1), new(1, -1, -1)]),
        (new(0, 0, 1), [new(1, -1, 1), new(1, 1, 1), new(-1, 1, 1), new(-1, -1, 1)]),
        (new(0, 1, 0), [new(-1, 1, -1), new(-1, 1, 1), new(1, 1, 1), new(1, 1, -1)]),
        (new(0, -1, 0), [new(1, -1, -1), new(1, -1, 1), new(-1, -1, 1), new(-1, -1, -1)]),
        (new(-1, 0, 0), [new(-1, -1, 1), new(-1, 1, 1), new(-1, 1, -1), new(-1, -1, -1)]),
        (new(1, 0, 0), [new(1, -1, -1), new(1, 1, -1), new(1, 1, 1), new(1, -1, 1)]),
    ];

    public static Mesh? CreateBox(float width, float height, float depth, Vector4 color) =>
        Create(new(width, height, depth), [0, 1, 2, 2, 3, 0], Topology.Triangles, color);

    /// <summary>
    /// Two faces meet at each box edge, so every edge is drawn twice.
    /// </summary>
    public static Mesh? CreateWireBox(float width, float height, float depth, Vector4 color) =>
        Create(new(width, height, depth), [0, 1, 1, 2, 2, 3, 3, 0], Topology.Lines, color);

    static Mesh? Create(Vector3 size, int[] faceIndices, Topology topology, Vector4 color)
    {
        // One side below the minimum is enough to get null instead of a mesh.
        if (Vector3.LessThanAny(size, new(MeshFactory.MinSize))) return null;
        var positions = Faces.SelectMany(face => face.Corners).Select(corner => corner * size / 2);
        var normals = Faces.SelectMany(face => Enumerable.Repeat(face.Normal, 4));
        // Each face owns four consecutive vertices: corner 3 of face 2 is vertex 11.
        var indices = Faces.SelectMany((_, face) => faceIndices.Select(index => face * 4 + index));
        return MeshFactory.Create([.. positions], [.. normals], [.. indices], topology, color);
    }
}
