using System.Numerics;
using System.Runtime.CompilerServices;

namespace Tovix.Platform;

/// <summary>
/// Ray and box queries against one mesh, cached and shared by all its users. The first few test every triangle, because building a tree
/// costs more than a single click on a freshly skinned figure. Later ones use a <see cref="TriangleTree"/>.
/// </summary>
public sealed class MeshTriangles
{
    const int QueriesWithoutTree = 3;
    static readonly ConditionalWeakTable<Mesh, MeshTriangles> cache = [];
    static readonly List<int> nearby = [];

    readonly long version;
    readonly Vector3[] positions;
    readonly int[] indices;
    TriangleTree? tree;
    int queryCount;

    MeshTriangles(Mesh mesh)
    {
        version = mesh.Version;
        positions = mesh.Positions;
        indices = IndicesOf(mesh);
    }

    public static MeshTriangles Of(Mesh mesh)
    {
        if (cache.TryGetValue(mesh, out var triangles) && triangles.version == mesh.Version) return triangles;
        triangles = new(mesh);
        cache.AddOrUpdate(mesh, triangles);
        return triangles;
    }

    /// <summary>Three indices for each triangle, across all parts of the mesh. The array may be the mesh's own.</summary>
    public static int[] IndicesOf(Mesh mesh)
    {
        var lists = mesh.Parts.Where(static p => p.Topology == Topology.Triangles).Select(static p => p.Indices).ToArray();
        return lists.Length == 1 ? lists[0] : [.. lists.SelectMany(static l => l.Take(l.Length / 3 * 3))];
    }

    /// <summary>Finds the nearest triangle. The normal is that of its front face and is not normalized.</summary>
    public bool Nearest(in Ray ray, bool twoSided, float maxDistance, out float distance, out int triangle, out Vector3 normal)
    {
        distance = maxDistance;
        triangle = -1;
        normal = default;
        if (PrepareTree() is { } built) built.Nearest(ray, twoSided, ref distance, ref triangle);
        else
            for (var i = 0; i < indices.Length / 3; i++)
                if (Raycast(positions, indices, i, ray, twoSided, ref distance)) triangle = i;
        if (triangle < 0) return false;
        var a = positions[indices[triangle * 3]];
        normal = Vector3.Cross(positions[indices[triangle * 3 + 1]] - a, positions[indices[triangle * 3 + 2]] - a);
        return true;
    }

    /// <summary>
    /// Whether the surface touches a box. <paramref name="toBox"/> leads into the space in which the box is centred at the origin and
    /// aligned with the axes.
    /// </summary>
    public bool Touches(in Matrix4x4 toBox, Vector3 boxExtents)
    {
        if (PrepareTree() is not { } built)
        {
            for (var i = 0; i < indices.Length / 3; i++)
                if (Touches(i, toBox, boxExtents)) return true;
            return false;
        }
        built.ListNear(toBox, boxExtents, nearby);
        foreach (var i in nearby)
            if (Touches(i, toBox, boxExtents)) return true;
        return false;
    }

    internal static bool Raycast(Vector3[] positions, int[] indices, int triangle, in Ray ray, bool twoSided, ref float distance) =>
        Triangles.Raycast(positions[indices[triangle * 3]], positions[indices[triangle * 3 + 1]], positions[indices[triangle * 3 + 2]],
            ray, twoSided, ref distance);

    bool Touches(int triangle, in Matrix4x4 toBox, Vector3 boxExtents) =>
        Triangles.TouchesBox(Vector3.Transform(positions[indices[triangle * 3]], toBox),
            Vector3.Transform(positions[indices[triangle * 3 + 1]], toBox), Vector3.Transform(positions[indices[triangle * 3 + 2]], toBox),
            boxExtents);

    TriangleTree? PrepareTree() => tree ??= ++queryCount > QueriesWithoutTree ? new(positions, indices) : null;
}
