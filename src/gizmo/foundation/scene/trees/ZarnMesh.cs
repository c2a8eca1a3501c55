/*
 * Keeps its own copy of a mesh's vertices, indices and bounds, and hands ray and overlap queries
 * to a MeshTree that is given this object. Construction copies the geometry but does not call
 * BuildTree; call that to build ahead of a query. After the stage mesh changes, SetDirty refreshes
 * the copy and then the tree.
 */
namespace Zarn;

/// <summary>A searchable copy of a mesh. It does not follow changes to the original until <see cref="SetDirty"/> is called.</summary>
public sealed class ZarnMesh
{
    readonly MeshTree tree;

    public ZarnMesh(Mesh stageMesh)
    {
        StageMesh = stageMesh;
        tree = new(this);
        CopyGeometry();
    }

    public Mesh StageMesh { get; }
    internal Vector3[] Vertices { get; private set; } = [];
    internal int[] Indices { get; private set; } = [];
    public AABB AABB { get; private set; }
    public int NumTriangles => Indices.Length / 3;
    public bool IsTreeBuilt => tree.IsBuilt;

    public static ZarnMesh? Create(Mesh? stageMesh) => stageMesh == null ? null : new(stageMesh);

    public MeshTriangle GetTriangle(int triangleIndex)
    {
        // Triangle 2 reads indices 6, 7 and 8; an index below 0 or at least NumTriangles throws.
        var corners = Indices.AsSpan(3 * triangleIndex, 3);
        return new([Vertices[corners[0]], Vertices[corners[1]], Vertices[corners[2]]], triangleIndex, corners[0], corners[1], corners[2]);
    }

    public void BuildTree() => tree.Build();

    public void SetDirty()
    {
        // Bounds come first, since CopyGeometry takes AABB from them; the tree is marked last,
        // once the new arrays are in place.
        StageMesh.Bounds = Bounds.Of(StageMesh.Positions);
        CopyGeometry();
        tree.SetDirty();
    }

    public MeshRayHit? Raycast(Ray ray, Matrix4x4 modelToWorld) => tree.RaycastClosest(ray, modelToWorld);
    public bool OverlapVerts(OBB box, Transform transform, List<Vector3> verts) => tree.OverlapVerts(box, new(transform), verts);
    public bool OverlapModelVerts(OBB modelBox, List<Vector3> verts) => tree.OverlapModelVerts(modelBox, verts);
    public bool OverlapModelVerts(AABB modelBox, List<Vector3> verts) => tree.OverlapModelVerts(new(modelBox), verts);
    public void DebugDrawTree() => tree.DebugDraw();

    void CopyGeometry()
    {
        Vertices = [.. StageMesh.Positions];
        Indices = [.. MeshTriangles.IndicesOf(StageMesh)];
        AABB = new(StageMesh.Bounds);
    }
}
