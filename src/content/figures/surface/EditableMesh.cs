using System.Numerics;

namespace Tovix.Content;

/// <summary>
/// A triangle mesh with adjacency, for remeshing. Removed triangles have indices of -1 until <see cref="Compact"/> is called.
/// A mirrored body is stored as one half, whose seam vertices stay in the mirror plane.
/// </summary>
sealed class EditableMesh
{
    public List<Vector3> Vertices { get; private set; } = [];
    public List<bool> OnSeam { get; private set; } = [];
    /// <summary>Three per triangle. The cross product of a triangle's first two edges points outward.</summary>
    public List<int> Indices { get; private set; } = [];
    /// <summary>The triangles that use each vertex.</summary>
    public List<List<int>> TrianglesOf { get; private set; } = [];

    public int Count => Indices.Count / 3;

    public int Add(Vector3 point, bool onSeam)
    {
        Vertices.Add(point);
        OnSeam.Add(onSeam);
        TrianglesOf.Add(new(8));
        return Vertices.Count - 1;
    }

    public bool IsRemoved(int triangle) => Indices[triangle * 3] < 0;

    public bool Has(int triangle, int point) =>
        Indices[triangle * 3] == point || Indices[triangle * 3 + 1] == point || Indices[triangle * 3 + 2] == point;

    /// <summary>The triangle's vertex opposite the edge from a to b.</summary>
    public int OppositeVertex(int triangle, int a, int b)
    {
        for (var i = triangle * 3; i < triangle * 3 + 3; i++)
            if (Indices[i] != a && Indices[i] != b) return Indices[i];
        return -1;
    }

    public void Replace(int triangle, int from, int to)
    {
        for (var i = triangle * 3; i < triangle * 3 + 3; i++)
            if (Indices[i] == from)
            {
                Indices[i] = to;
                return;
            }
    }

    /// <summary>The outward normal, with a length of twice the triangle's area.</summary>
    public Vector3 Normal(int triangle)
    {
        var first = Vertices[Indices[triangle * 3]];
        return Vector3.Cross(Vertices[Indices[triangle * 3 + 1]] - first, Vertices[Indices[triangle * 3 + 2]] - first);
    }

    /// <summary>Counts the triangles that share an edge, and returns the first two.</summary>
    public int EdgeTriangles(int a, int b, out int first, out int second)
    {
        first = -1;
        second = -1;
        var count = 0;
        foreach (var triangle in TrianglesOf[a])
        {
            if (!Has(triangle, b)) continue;
            if (count == 0) first = triangle;
            else second = triangle;
            count++;
        }
        return count;
    }

    /// <summary>Inserts a vertex on an edge, splitting its one or two triangles.</summary>
    public int Split(int a, int b, Vector3 at)
    {
        var sides = EdgeTriangles(a, b, out var first, out var second);
        var middle = Add(sides == 1 ? at with { X = 0 } : at, onSeam: sides == 1);
        for (var i = 0; i < sides; i++)
        {
            var near = i == 0 ? first : second;
            var far = Count;
            var third = OppositeVertex(near, a, b);
            Indices.AddRange([Indices[near * 3], Indices[near * 3 + 1], Indices[near * 3 + 2]]);
            Replace(near, b, middle);
            Replace(far, a, middle);
            TrianglesOf[b].Remove(near);
            TrianglesOf[b].Add(far);
            TrianglesOf[third].Add(far);
            TrianglesOf[middle].AddRange([near, far]);
        }
        return middle;
    }

    public void Remove(int triangle)
    {
        for (var i = triangle * 3; i < triangle * 3 + 3; i++)
        {
            TrianglesOf[Indices[i]].Remove(triangle);
            Indices[i] = -1;
        }
    }

    /// <summary>Drops removed triangles and unused vertices.</summary>
    public void Compact()
    {
        var newIndices = new int[Vertices.Count];
        Array.Fill(newIndices, -1);
        var points = new List<Vector3>(Vertices.Count);
        var onSeam = new List<bool>(Vertices.Count);
        var indices = new List<int>(Indices.Count);
        for (var t = 0; t < Indices.Count; t += 3)
        {
            if (Indices[t] < 0) continue;
            // A triangle in the mirror plane would coincide with its own mirror image.
            if (OnSeam[Indices[t]] && OnSeam[Indices[t + 1]] && OnSeam[Indices[t + 2]]) continue;
            for (var i = t; i < t + 3; i++)
            {
                var point = Indices[i];
                if (newIndices[point] < 0)
                {
                    newIndices[point] = points.Count;
                    points.Add(Vertices[point]);
                    onSeam.Add(OnSeam[point]);
                }
                indices.Add(newIndices[point]);
            }
        }
        Vertices = points;
        OnSeam = onSeam;
        Indices = indices;
        BuildAdjacency();
    }

    public void BuildAdjacency()
    {
        TrianglesOf = new(Vertices.Count);
        for (var i = 0; i < Vertices.Count; i++) TrianglesOf.Add(new(8));
        for (var i = 0; i < Indices.Count; i++) TrianglesOf[Indices[i]].Add(i / 3);
    }
}
