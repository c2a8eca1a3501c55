namespace Zarn;

/// <summary>Builds curved surfaces from grids of vertices, row by row.</summary>
sealed class Lattice
{
    /// <summary>A corner of a grid cell, relative to its first vertex.</summary>
    public enum Corner { First, NextColumn, NextRow, Opposite }

    readonly List<Vector3> positions = [];
    readonly List<Vector3> normals = [];
    readonly List<int> indices = [];

    /// <summary>
    /// Adds a grid of <paramref name="rows"/> by <paramref name="columns"/> cells. <paramref name="triangles"/> lists the corners of a
    /// cell's two triangles, and <paramref name="isFilled"/> can leave cells open.
    /// </summary>
    public Lattice Add(int rows, int columns, ReadOnlySpan<Corner> triangles, Func<int, int, (Vector3 Position, Vector3 Normal)> vertex,
        Func<int, int, bool>? isFilled = null)
    {
        for (var row = 0; row <= rows; row++)
        {
            for (var column = 0; column <= columns; column++)
            {
                if (row < rows && column < columns && isFilled?.Invoke(row, column) != false)
                    foreach (var corner in triangles) indices.Add(positions.Count + Offset(corner, columns + 1));
                var (position, normal) = vertex(row, column);
                positions.Add(position);
                normals.Add(normal);
            }
        }
        return this;
    }

    public Mesh ToMesh(Vector4 color) => MeshFactory.Create([.. positions], [.. normals], [.. indices], Topology.Triangles, color);

    static int Offset(Corner corner, int rowLength) => corner switch
    {
        Corner.First => 0,
        Corner.NextColumn => 1,
        Corner.NextRow => rowLength,
        _ => rowLength + 1,
    };
}
