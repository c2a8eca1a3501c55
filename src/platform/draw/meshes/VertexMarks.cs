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
    public Bounds Take(Mesh mesh, int level)
    {
        var bounds = Bounds.Empty;
        if (isEmpty) return bounds;
        foreach (var part in mesh.Parts)
        {
            var indices = part.Level(level);
            for (var i = 0; i + 2 < indices.Length; i += 3)
            {
                var (a, b, c) = (indices[i], indices[i + 1], indices[i + 2]);
                if (marks[a] || marks[b] || marks[c])
                    bounds = bounds.With(mesh.Positions[a]).With(mesh.Positions[b]).With(mesh.Positions[c]);
            }
        }
        Array.Clear(marks);
        isEmpty = true;
        return bounds;
    }
}
