using System.Collections;

namespace Zarn;

/// <summary>Neighbouring vertices of a mesh, in model space.</summary>
public sealed class MeshVertexChunk : IEnumerable<Vector3>
{
    readonly List<Vector3> vertices;

    public MeshVertexChunk(IEnumerable<Vector3> modelSpaceVerts, Mesh mesh)
    {
        vertices = [.. modelSpaceVerts];
        Mesh = mesh;
        ModelSpaceAABB = new(vertices);
    }

    public Mesh Mesh { get; }
    public AABB ModelSpaceAABB { get; }
    public int VertexCount => vertices.Count;
    public Vector3 this[int vertexIndex] => vertices[vertexIndex];

    /// <summary>Returns zero for an empty chunk.</summary>
    public Vector3 GetWorldVertClosestToScreenPt(Vector2 screenPoint, Matrix4x4 modelToWorld, Camera camera) => vertices.Count == 0
        ? Vector3.Zero
        : modelToWorld.TransformPoints(vertices).MinBy(point => Vector2.DistanceSquared(camera.ToPixel(point).AsVector2(), screenPoint));

    public IEnumerator<Vector3> GetEnumerator() => vertices.GetEnumerator();
    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    internal AABB WorldAABB(Matrix4x4 modelToWorld) => new(ModelSpaceAABB.ToBounds().Transformed(modelToWorld));
}
