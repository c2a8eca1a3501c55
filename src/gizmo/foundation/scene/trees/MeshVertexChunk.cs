/*
 * Holds a copied group of a mesh's vertices together with their box, so that a search can first
 * choose chunks by their boxes on screen and then scan the vertices of a chosen one.
 */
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
        // List and box are fixed from here on, so a changed mesh needs new chunks.
        ModelSpaceAABB = new(vertices);
    }

    public Mesh Mesh { get; }
    public AABB ModelSpaceAABB { get; }
    public int VertexCount => vertices.Count;
    public Vector3 this[int vertexIndex] => vertices[vertexIndex];

    /// <summary>Returns zero for an empty chunk.</summary>
    public Vector3 GetWorldVertClosestToScreenPt(Vector2 screenPoint, Matrix4x4 modelToWorld, Camera camera)
    {
        // Distances are compared in pixels, not in depth, so a vertex far behind another can win.
        // The view is passed as an argument because a static lambda cannot capture it.
        var index = MathEx.IndexOfLowest(vertices, (screenPoint, modelToWorld, camera), static (vertex, view) =>
            view.camera.PixelDistance(Vector3.Transform(vertex, view.modelToWorld), view.screenPoint));
        return index < 0 ? Vector3.Zero : Vector3.Transform(vertices[index], modelToWorld);
    }

    public IEnumerator<Vector3> GetEnumerator() => vertices.GetEnumerator();
    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    internal bool IsHovered(Vector2 screenPoint, Matrix4x4 modelToWorld, Camera camera) =>
        ModelSpaceAABB.Transformed(modelToWorld).GetScreenRectangle(camera).ContainsPoint(screenPoint);

    /// <summary>The distance to the nearest of the box's corners and its centre.</summary>
    internal float PixelDistance(Vector2 screenPoint, Matrix4x4 modelToWorld, Camera camera)
    {
        var box = ModelSpaceAABB.Transformed(modelToWorld);
        var distance = camera.PixelDistance(box.Center, screenPoint);
        // With the centre, nine points are measured, so a pointer inside the box's outline but
        // away from them still gets a distance above zero.
        foreach (var corner in BoxMath.CalcBoxCornerPoints(box.Center, box.Size, Quaternion.Identity, stackalloc Vector3[8]))
            distance = Math.Min(distance, camera.PixelDistance(corner, screenPoint));
        return distance;
    }
}
