using System.Numerics;
using System.Runtime.CompilerServices;

namespace Tovix.Platform;

/// <summary>
/// Raycasts against one mesh, cached and shared by all its colliders. The first few rays test every triangle, because building a tree costs
/// more than a single click on a freshly skinned figure. Later rays use a <see cref="TriangleTree"/>.
/// </summary>
sealed class MeshRays
{
    const int RaysWithoutTree = 3;
    static readonly ConditionalWeakTable<Mesh, MeshRays> cache = [];

    readonly long version;
    readonly Vector3[] positions;
    readonly int[] indices;
    TriangleTree? tree;
    int rayCount;

    MeshRays(Mesh mesh)
    {
        version = mesh.Version;
        positions = mesh.Positions;
        var lists = mesh.Parts.Where(static p => p.Topology == Topology.Triangles).Select(static p => p.Indices).ToArray();
        indices = lists.Length == 1 ? lists[0] : [.. lists.SelectMany(static l => l.Take(l.Length / 3 * 3))];
    }

    public static MeshRays Of(Mesh mesh)
    {
        if (cache.TryGetValue(mesh, out var rays) && rays.version == mesh.Version) return rays;
        rays = new(mesh);
        cache.AddOrUpdate(mesh, rays);
        return rays;
    }

    /// <summary>Finds the nearest triangle. The normal is that of its front face and is not normalized.</summary>
    public bool Nearest(in Ray ray, bool twoSided, float maxDistance, out float distance, out int triangle, out Vector3 normal)
    {
        distance = maxDistance;
        triangle = -1;
        normal = default;
        if (tree == null && ++rayCount > RaysWithoutTree) tree = new(positions, indices);
        if (tree != null) tree.Nearest(ray, twoSided, ref distance, ref triangle);
        else
            for (var i = 0; i < indices.Length / 3; i++)
                if (Raycast(positions, indices, i, ray, twoSided, ref distance)) triangle = i;
        if (triangle < 0) return false;
        var a = positions[indices[triangle * 3]];
        normal = Vector3.Cross(positions[indices[triangle * 3 + 1]] - a, positions[indices[triangle * 3 + 2]] - a);
        return true;
    }

    internal static bool Raycast(Vector3[] positions, int[] indices, int triangle, in Ray ray, bool twoSided, ref float distance) =>
        Triangles.Raycast(positions[indices[triangle * 3]], positions[indices[triangle * 3 + 1]], positions[indices[triangle * 3 + 2]],
            ray, twoSided, ref distance);
}
