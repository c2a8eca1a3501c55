using System.Numerics;

namespace Tovix.Platform;

/// <summary>Marks those vertices of a mesh that look different than in the last picture.</summary>
sealed class VertexMarks(int vertices)
{
    readonly bool[] marks = new bool[vertices];
    volatile bool isEmpty = true;

    /// <summary>Several threads may do this at once.</summary>
    public void Add(int vertex)
    {
        marks[vertex] = true;
        isEmpty = false;
    }

    /// <summary>Returns the bounds of the triangles that have a marked vertex, and removes all marks.</summary>
    /// <param name="levels">The levels of detail to which the triangles belong; see <see cref="Renderer.ShownLevels"/>.</param>
    public Bounds Take(Mesh mesh, int levels)
    {
        var bounds = Bounds.Empty;
        if (isEmpty) return bounds;
        foreach (var part in mesh.Parts)
            for (var level = 0; levels >> level != 0; level++)
                if ((levels >> level & 1) != 0) bounds = bounds.With(BoundsOf(part.Level(level), mesh.Positions));
        Array.Clear(marks);
        isEmpty = true;
        return bounds;
    }

    Bounds BoundsOf(int[] indices, Vector3[] positions)
    {
        var bounds = Bounds.Empty;
        for (var i = 0; i + 2 < indices.Length; i += 3)
        {
            var (a, b, c) = (indices[i], indices[i + 1], indices[i + 2]);
            if (marks[a] || marks[b] || marks[c]) bounds = bounds.With(positions[a]).With(positions[b]).With(positions[c]);
        }
        return bounds;
    }
}
