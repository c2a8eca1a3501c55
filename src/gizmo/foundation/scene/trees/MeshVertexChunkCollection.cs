using System.Collections;

namespace Zarn;

/// <summary>The vertices of a mesh in at most 27 chunks, so that vertex snapping only has to scan those near the pointer.</summary>
public sealed class MeshVertexChunkCollection : IReadOnlyList<MeshVertexChunk>
{
    readonly record struct VertexChunkIndices(int XIndex, int YIndex, int ZIndex);

    List<MeshVertexChunk> chunks = [];

    public int Count => chunks.Count;
    public MeshVertexChunk this[int chunkIndex] => chunks[chunkIndex];

    /// <summary>Returns false, and keeps the present chunks, if there are no vertices.</summary>
    public bool FromMesh(Mesh? mesh)
    {
        if (mesh is not { Positions.Length: > 0 }) return false;
        mesh.Bounds = Bounds.Of(mesh.Positions);
        var cellSize = mesh.Bounds.Extents;
        chunks = [.. mesh.Positions
            .GroupBy(vertex => new VertexChunkIndices(Cell(vertex.X, cellSize.X), Cell(vertex.Y, cellSize.Y), Cell(vertex.Z, cellSize.Z)))
            .Select(cell => new MeshVertexChunk(cell, mesh))];
        return true;

        static int Cell(float coordinate, float size) => size > 0 ? (int)MathF.Floor(coordinate / size) : 0;
    }

    /// <summary>The chunks whose screen rectangle contains the point.</summary>
    public List<MeshVertexChunk> GetWorldChunksHoveredByPoint(Vector3 hoverPoint, Matrix4x4 modelToWorld, Camera camera) =>
        chunks.FindAll(chunk => chunk.IsHovered(hoverPoint.AsVector2(), modelToWorld, camera));

    /// <summary>The chunk whose box has its centre or a corner nearest to the point.</summary>
    public MeshVertexChunk? GetWorldVertChunkClosestToScreenPt(Vector2 screenPoint, Matrix4x4 modelToWorld, Camera camera)
    {
        var index = MathEx.IndexOfLowest(chunks, (screenPoint, modelToWorld, camera), static (chunk, view) =>
            chunk.PixelDistance(view.screenPoint, view.modelToWorld, view.camera));
        return index < 0 ? null : chunks[index];
    }

    public IEnumerator<MeshVertexChunk> GetEnumerator() => chunks.GetEnumerator();
    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
