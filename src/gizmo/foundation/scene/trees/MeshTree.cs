namespace Zarn;

/// <summary>The <see cref="TriangleTree"/> of a mesh, built at the first query.</summary>
public sealed class MeshTree(ZarnMesh mesh)
{
    readonly List<int> nearby = [];
    readonly HashSet<int> testedVertices = [];
    TriangleTree? tree;

    public bool IsBuilt => tree != null;

    public void SetDirty() => tree = null;
    public void Build() => Prepare();

    /// <summary>Finds the nearest front face along a ray in world space.</summary>
    public MeshRayHit? RaycastClosest(Ray ray, Matrix4x4 modelToWorld)
    {
        if (!Matrix4x4.Invert(modelToWorld, out var worldToModel)) return null;
        // The direction is not normalized, so that a distance is the same in both spaces.
        var modelRay = new Ray(Vector3.Transform(ray.Origin, worldToModel), Vector3.TransformNormal(ray.Direction, worldToModel));
        var distance = float.MaxValue;
        var triangle = -1;
        Prepare().Nearest(modelRay, twoSided: false, ref distance, ref triangle);
        if (triangle < 0) return null;
        return new(ray, triangle, distance, Vector3.TransformNormal(mesh.GetTriangle(triangle).Normal, Matrix4x4.Transpose(worldToModel)));
    }

    /// <summary>Replaces the list's contents with the world positions of the vertices in a world box, each vertex once.</summary>
    public bool OverlapVerts(OBB box, MeshTransform transform, List<Vector3> verts) => Overlap(box, transform, verts);

    /// <summary>Like <see cref="OverlapVerts"/>, all in model space.</summary>
    public bool OverlapModelVerts(OBB modelBox, List<Vector3> verts) => Overlap(modelBox, null, verts);

    public void DebugDraw()
    {
        if (tree == null) return;
        TreeDrawing.Begin();
        foreach (var box in tree.NodeBounds) TreeDrawing.Draw(new(new AABB(box)));
    }

    TriangleTree Prepare() => tree ??= new(mesh.Vertices, mesh.Indices);

    bool Overlap(OBB box, MeshTransform? transform, List<Vector3> verts)
    {
        verts.Clear();
        testedVertices.Clear();
        Prepare().ListNear((transform?.LocalToWorld ?? Matrix4x4.Identity) * box.WorldToBox, box.Extents, nearby);
        foreach (var triangle in nearby)
        {
            foreach (var vertex in mesh.Indices.AsSpan(3 * triangle, 3))
            {
                if (!testedVertices.Add(vertex)) continue;
                var point = transform?.TransformPoint(mesh.Vertices[vertex]) ?? mesh.Vertices[vertex];
                if (BoxMath.ContainsPoint(point, box.Center, box.Size, box.Rotation)) verts.Add(point);
            }
        }
        return verts.Count > 0;
    }
}
