using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Finds the triangles that make up nearly all of a mesh's surface. In a room that is one in ten: the walls, the tops of the floor boards
/// and the fronts of the furniture.
/// </summary>
static class LargeTriangles
{
    const float Share = 0.98f;   // of the surface

    public static int[] Select(int[] indices, Mesh mesh)
    {
        var minArea = mesh.LargeTriangleArea ??= FindMinArea(mesh);
        return [.. indices.Chunk(3).Where(triangle => Area(triangle, mesh.Positions) >= minArea).SelectMany(static triangle => triangle)];
    }

    static float FindMinArea(Mesh mesh)
    {
        var parts = mesh.Parts.Where(static part => part.Topology == Topology.Triangles);
        var triangles = parts.SelectMany(static part => part.Indices.Chunk(3));
        var areas = triangles.Select(triangle => Area(triangle, mesh.Positions)).Order().ToArray();
        var rest = areas.Sum() * (1 - Share);
        return areas.FirstOrDefault(area => (rest -= area) < 0);
    }

    // A broken mesh must not fail here: the painter reports it.
    static float Area(int[] triangle, Vector3[] positions)
    {
        if (triangle.Length < 3 || triangle.Max() >= positions.Length) return 0;
        var a = positions[triangle[0]];
        return Vector3.Cross(positions[triangle[1]] - a, positions[triangle[2]] - a).Length();
    }
}
