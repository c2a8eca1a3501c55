using System.Numerics;

namespace Tovix.Content;

/// <summary>A smooth deformation of space that moves given points close to others: a thin-plate spline.</summary>
sealed class SpaceWarp
{
    const double Softness = 0.05;   // 0 would hit all points exactly, but with dents between them.

    readonly Vector3[] points;
    readonly Vector3[] pulls;   // Of each point, then the affine part: an offset and the three columns of a matrix.

    public SpaceWarp(Vector3[] from, Vector3[] to)
    {
        points = from;
        var count = from.Length;
        var equations = new double[count + 4, count + 7];
        for (var row = 0; row < count; row++)
        {
            for (var i = 0; i < count; i++) equations[row, i] = row == i ? -Softness : Vector3.Distance(from[row], from[i]);
            double[] affine = [1, from[row].X, from[row].Y, from[row].Z];
            for (var i = 0; i < 4; i++) equations[row, count + i] = equations[count + i, row] = affine[i];
            for (var axis = 0; axis < 3; axis++) equations[row, count + 4 + axis] = (to[row] - from[row])[axis];
        }
        Solve(equations);
        float Solution(int row, int axis) => (float)equations[row, count + 4 + axis];
        pulls = [.. Enumerable.Range(0, count + 4).Select(row => new Vector3(Solution(row, 0), Solution(row, 1), Solution(row, 2)))];
    }

    public Vector3 Apply(Vector3 p)
    {
        var count = points.Length;
        var result = p + pulls[count] + pulls[count + 1] * p.X + pulls[count + 2] * p.Y + pulls[count + 3] * p.Z;
        for (var i = 0; i < count; i++) result += pulls[i] * Vector3.Distance(p, points[i]);
        return result;
    }

    /// <summary>Gauss-Jordan elimination. The columns beyond the square matrix become the solutions.</summary>
    static void Solve(double[,] m)
    {
        var size = m.GetLength(0);
        var width = m.GetLength(1);
        for (var column = 0; column < size; column++)
        {
            var pivot = column;
            for (var row = column + 1; row < size; row++)
                if (Math.Abs(m[row, column]) > Math.Abs(m[pivot, column])) pivot = row;
            for (var i = 0; i < width; i++) (m[column, i], m[pivot, i]) = (m[pivot, i], m[column, i]);
            var scale = m[column, column];
            for (var i = column; i < width; i++) m[column, i] /= scale;
            for (var row = 0; row < size; row++)
            {
                var factor = m[row, column];
                if (row == column || factor == 0) continue;
                for (var i = column; i < width; i++) m[row, i] -= factor * m[column, i];
            }
        }
    }
}
