using System.Numerics;

namespace Tovix.Platform;

/// <summary>The largest horizontal parallelogram in a mesh that faces up.</summary>
/// <param name="Part">The index of the submesh that it belongs to; -1 if there is none.</param>
/// <param name="Corners">In order around it.</param>
sealed record Floor(int Part, Vector3[] Corners)
{
    const float MinArea = 4;         // square metres; smaller ones hide too little
    const float Tolerance = 0.001f;  // metres
    const int MaxTriangles = 100;    // the largest ones; comparing all with each other would take seconds in a model of thousands

    static readonly Floor none = new(-1, []);

    public static Floor Find(Mesh mesh)
    {
        var largest = none;
        var largestArea = 0f;
        for (var i = 0; i < mesh.Parts.Count; i++)
        {
            var triangles = FindTriangles(mesh.Parts[i], mesh.Positions);
            foreach (var first in triangles)
                foreach (var second in triangles)
                    if (Area(first) > largestArea && Join(first, second) is { } corners)
                    {
                        largest = new(i, corners);
                        largestArea = Area(first);
                    }
        }
        return largest;
    }

    // A broken mesh must not fail here: the painter reports it.
    static List<Vector3[]> FindTriangles(MeshPart part, Vector3[] positions)
    {
        var found = new List<Vector3[]>();
        if (part.Topology != Topology.Triangles || part.Indices.Any(index => index >= positions.Length)) return found;
        for (var i = 0; i + 2 < part.Indices.Length; i += 3)
        {
            var (a, b, c) = (positions[part.Indices[i]], positions[part.Indices[i + 1]], positions[part.Indices[i + 2]]);
            if (Math.Abs(a.Y - b.Y) < Tolerance && Math.Abs(a.Y - c.Y) < Tolerance && Area([a, b, c]) >= MinArea) found.Add([a, b, c]);
        }
        return found.Count <= MaxTriangles ? found : [.. found.OrderByDescending(Area).Take(MaxTriangles)];
    }

    // That of the parallelogram which the triangle is a half of; negative if it faces down.
    static float Area(Vector3[] triangle) => Vector3.Cross(triangle[1] - triangle[0], triangle[2] - triangle[0]).Y;

    // Returns the corners of the parallelogram that two triangles form, if they do.
    static Vector3[]? Join(Vector3[] first, Vector3[] second)
    {
        for (var i = 0; i < 3; i++)
        {
            var (a, b, c) = (first[i], first[(i + 1) % 3], first[(i + 2) % 3]);
            var opposite = b + c - a;
            if (Has(second, b) && Has(second, c) && Has(second, opposite)) return [a, b, opposite, c];
        }
        return null;
    }

    static bool Has(Vector3[] triangle, Vector3 corner) => triangle.Any(each => Vector3.Distance(each, corner) < Tolerance);
}
