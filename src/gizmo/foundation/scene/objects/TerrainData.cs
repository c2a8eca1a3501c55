using static Zarn.Lattice.Corner;

namespace Zarn;

/// <summary>A grid of heights that reaches from the origin to <see cref="Size"/>.</summary>
public sealed class TerrainData
{
    readonly int rows;
    readonly int columns;

    /// <param name="heights">Fractions of the size's Y, indexed [z, x]; at least two by two.</param>
    public TerrainData(float[,] heights, Vector3 size)
    {
        rows = heights.GetLength(0) - 1;
        columns = heights.GetLength(1) - 1;
        if (rows < 1 || columns < 1) throw new ArgumentException("A terrain needs at least 2 x 2 heights", nameof(heights));
        Size = size;
        Mesh = new Lattice().Add(rows, columns, [First, NextRow, NextColumn, NextRow, Opposite, NextColumn],
            (z, x) => (new Vector3((float)x / columns, heights[z, x], (float)z / rows) * size, Vector3.UnitY)).ToMesh(Vector4.One);
        Mesh.MakeNormals();
    }

    public Vector3 Size { get; }
    public Mesh Mesh { get; }
    public Bounds Bounds => Mesh.Bounds;

    /// <summary>The smooth normal at coordinates from 0 to 1 along X and Z.</summary>
    public Vector3 GetInterpolatedNormal(Vector2 coordinates)
    {
        var cell = Vector2.Clamp(coordinates, Vector2.Zero, Vector2.One) * new Vector2(columns, rows);
        var x = Math.Min((int)cell.X, columns - 1);
        var z = Math.Min((int)cell.Y, rows - 1);
        return Maths.Normal(Vector3.Lerp(AlongRow(z), AlongRow(z + 1), cell.Y - z));

        Vector3 AlongRow(int row) =>
            Vector3.Lerp(Mesh.Normals[row * (columns + 1) + x], Mesh.Normals[row * (columns + 1) + x + 1], cell.X - x);
    }
}
