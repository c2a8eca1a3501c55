using System.Numerics;
using System.Runtime.CompilerServices;

namespace Tovix.Platform;

/// <summary>
/// The triangles of one mesh, ready for rays and shared by all who show it. The first rays look at every triangle:
/// a figure baked for one click is quicker asked than sorted. From then on a tree serves.
/// </summary>
sealed class MeshRays
{
    const int RaysWithoutTree = 3;
    static readonly ConditionalWeakTable<Mesh, MeshRays> known = [];

    readonly long version;
    readonly Vector3[] positions;
    readonly int[] corners;
    TriangleTree? tree;
    int asked;

    MeshRays(Mesh mesh)
    {
        (version, positions) = (mesh.Version, mesh.Positions);
        var lists = mesh.Parts.Where(static p => p.Topology == Topology.Triangles).Select(static p => p.Indices).ToArray();
        corners = lists.Length == 1 ? lists[0] : [.. lists.SelectMany(static l => l.Take(l.Length / 3 * 3))];
    }

    public static MeshRays Of(Mesh mesh)
    {
        if (known.TryGetValue(mesh, out var rays) && rays.version == mesh.Version) return rays;
        rays = new(mesh);
        known.AddOrUpdate(mesh, rays);
        return rays;
    }

    /// <summary>The normal is the front's, of any length.</summary>
    public bool Nearest(in Ray ray, bool twoSided, float max, out float distance, out int triangle, out Vector3 normal)
    {
        (distance, triangle, normal) = (max, -1, default);
        if (tree == null && ++asked > RaysWithoutTree) tree = new(positions, corners);
        if (tree != null) tree.Nearest(ray, twoSided, ref distance, ref triangle);
        else
            for (var i = 0; i < corners.Length / 3; i++)
                if (Meets(positions, corners, i, ray, twoSided, ref distance)) triangle = i;
        if (triangle < 0) return false;
        var a = positions[corners[triangle * 3]];
        normal = Vector3.Cross(positions[corners[triangle * 3 + 1]] - a, positions[corners[triangle * 3 + 2]] - a);
        return true;
    }

    /// <summary>True, with the new distance, when the triangle is met nearer than <paramref name="distance"/>.</summary>
    internal static bool Meets(Vector3[] positions, int[] corners, int triangle, in Ray ray, bool twoSided, ref float distance)
    {
        var a = positions[corners[triangle * 3]];
        var (ab, ac) = (positions[corners[triangle * 3 + 1]] - a, positions[corners[triangle * 3 + 2]] - a);
        var across = Vector3.Cross(ray.Direction, ac);
        var facing = Vector3.Dot(ab, across);   // clockwise fronts: positive when seen from the front
        if (twoSided ? facing == 0 : facing <= 0) return false;
        var from = ray.Origin - a;
        var u = Vector3.Dot(from, across) / facing;
        if (!(u >= 0 && u <= 1)) return false;
        var over = Vector3.Cross(from, ab);
        var v = Vector3.Dot(ray.Direction, over) / facing;
        if (!(v >= 0 && u + v <= 1)) return false;
        var at = Vector3.Dot(ac, over) / facing;
        if (!(at > 0 && at < distance)) return false;
        distance = at;
        return true;
    }
}
