namespace Zarn;

/// <summary>One triangle of a mesh, in model space.</summary>
public sealed class MeshTriangle(ReadOnlySpan<Vector3> vertices, int triangleIndex, int vertIndex0, int vertIndex1, int vertIndex2)
{
    public int TriangleIndex => triangleIndex;

    public Vector3 Vertex0 { get; } = vertices[0];
    public Vector3 Vertex1 { get; } = vertices[1];
    public Vector3 Vertex2 { get; } = vertices[2];
    public Vector3[] Vertices => [Vertex0, Vertex1, Vertex2];

    public int VertIndex0 => vertIndex0;
    public int VertIndex1 => vertIndex1;
    public int VertIndex2 => vertIndex2;
    public int[] VertIndices => [vertIndex0, vertIndex1, vertIndex2];

    /// <summary>Zero only for a triangle without area. Any tolerance would take the triangles of a finger for degenerate.</summary>
    public Vector3 Normal =>
        Vector3.Cross(Vertex1 - Vertex0, Vertex2 - Vertex0) is var cross && cross.Length() > 0 ? Vector3.Normalize(cross) : Vector3.Zero;

    public int GetVertIndex(int corner) => corner switch { 0 => vertIndex0, 1 => vertIndex1, _ => vertIndex2 };
}
