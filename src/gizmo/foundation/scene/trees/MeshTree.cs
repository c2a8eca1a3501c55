using System.Diagnostics.CodeAnalysis;

namespace Zarn;

/// <summary>A sphere tree over the triangles of a mesh, built at the first query.</summary>
public sealed class MeshTree(ZarnMesh mesh)
{
    readonly List<SphereTreeNode<MeshTriangle>> nodeBuffer = [];
    readonly List<SphereTreeNodeRayHit<MeshTriangle>> nodeHitBuffer = [];
    readonly HashSet<int> testedVertices = [];
    SphereTree<MeshTriangle>? tree;

    public bool IsBuilt => tree != null;

    public void SetDirty() => tree = null;

    [MemberNotNull(nameof(tree))]
    public void Build()
    {
        if (tree != null) return;
        tree = new();
        for (var i = 0; i < mesh.NumTriangles; i++)
        {
            var triangle = mesh.GetTriangle(i);
            tree.AddNode(triangle, new(new AABB([triangle.Vertex0, triangle.Vertex1, triangle.Vertex2])));
        }
    }

    /// <summary>Finds the nearest front face along a ray in world space.</summary>
    public MeshRayHit? RaycastClosest(Ray ray, Matrix4x4 modelToWorld)
    {
        Build();
        if (!Matrix4x4.Invert(modelToWorld, out var worldToModel)) return null;
        var modelRay = ray.InverseTransform(modelToWorld);
        tree.RaycastAll(modelRay, nodeHitBuffer);
        MeshTriangle? nearest = null;
        var modelDistance = float.MaxValue;
        foreach (var hit in nodeHitBuffer)
        {
            // Not TriangleMath, whose tolerances suit handles but reject a third of a figure's triangles as degenerate.
            var triangle = hit.HitNode.Data!;
            if (Triangles.Raycast(triangle.Vertex0, triangle.Vertex1, triangle.Vertex2, modelRay, twoSided: false, ref modelDistance))
                nearest = triangle;
        }
        if (nearest == null) return null;
        var distance = modelDistance / Vector3.TransformNormal(ray.Direction, worldToModel).Length();
        return new(ray, nearest.TriangleIndex, distance, Vector3.TransformNormal(nearest.Normal, Matrix4x4.Transpose(worldToModel)));
    }

    /// <summary>Replaces the list's contents with the world positions of the vertices in a world box, each vertex once.</summary>
    public bool OverlapVerts(OBB box, MeshTransform transform, List<Vector3> verts)
    {
        // Uneven scale shears the box in model space, so the tree is searched with its bounds and the vertices are tested in world space.
        var modelBounds = new AABB(box.GetCornerPoints().ConvertAll(transform.InverseTransformPoint));
        return Overlap(new(modelBounds), box, transform, verts);
    }

    /// <summary>Like <see cref="OverlapVerts"/>, all in model space.</summary>
    public bool OverlapModelVerts(OBB modelBox, List<Vector3> verts) => Overlap(modelBox, modelBox, null, verts);

    public void DebugDraw() => tree?.DebugDraw();

    bool Overlap(OBB searchBox, OBB box, MeshTransform? transform, List<Vector3> verts)
    {
        Build();
        verts.Clear();
        testedVertices.Clear();
        tree.OverlapBox(searchBox, nodeBuffer);
        foreach (var node in nodeBuffer)
        {
            for (var corner = 0; corner < 3; corner++)
            {
                if (!testedVertices.Add(node.Data!.GetVertIndex(corner))) continue;
                var point = node.Data.GetVertex(corner);
                if (transform != null) point = transform.TransformPoint(point);
                if (BoxMath.ContainsPoint(point, box.Center, box.Size, box.Rotation)) verts.Add(point);
            }
        }
        return verts.Count > 0;
    }
}
