using System.Numerics;

namespace Tovix.Platform;

/// <summary>Finds the nine numbers, three vectors, that leave the smallest sum of weighted squared errors.</summary>
sealed class LeastSquares
{
    const int Size = 9;
    readonly double[] matrix = new double[Size * Size], rightHandSide = new double[Size], solution = new double[Size];   // the matrix is symmetric: lower half only

    public void Clear()
    {
        Array.Clear(matrix);
        Array.Clear(rightHandSide);
    }

    /// <summary>One equation: the three vectors times the unknown ones should make up for the error.</summary>
    public void AddEquation(Vector3 a, Vector3 b, Vector3 c, double error, double weight)
    {
        Span<double> row = [a.X, a.Y, a.Z, b.X, b.Y, b.Z, c.X, c.Y, c.Z];
        for (var i = 0; i < Size; i++)
        {
            var weighted = weight * row[i];
            if (weighted == 0) continue;
            rightHandSide[i] -= weighted * error;
            for (var k = 0; k <= i; k++) matrix[i * Size + k] += weighted * row[k];
        }
    }

    /// <summary>A spring on one unknown.</summary>
    public void AddSpring(int unknown, double stiffness, double force)
    {
        matrix[unknown * (Size + 1)] += stiffness;
        rightHandSide[unknown] += force;
    }

    /// <summary>By Cholesky's method; false when the equations do not settle all unknowns.</summary>
    public bool Solve(out Vector3 a, out Vector3 b, out Vector3 c)
    {
        a = b = c = default;
        for (var i = 0; i < Size; i++)
            for (var k = 0; k <= i; k++)
            {
                var value = matrix[i * Size + k];
                for (var m = 0; m < k; m++) value -= matrix[i * Size + m] * matrix[k * Size + m];
                if (i == k && !(value > 1e-12)) return false;
                matrix[i * Size + k] = i == k ? Math.Sqrt(value) : value / matrix[k * Size + k];
            }
        for (var i = 0; i < Size; i++)
        {
            var value = rightHandSide[i];
            for (var k = 0; k < i; k++) value -= matrix[i * Size + k] * solution[k];
            solution[i] = value / matrix[i * Size + i];
        }
        for (var i = Size - 1; i >= 0; i--)
        {
            var value = solution[i];
            for (var k = i + 1; k < Size; k++) value -= matrix[k * Size + i] * solution[k];
            solution[i] = value / matrix[i * Size + i];
        }
        a = new((float)solution[0], (float)solution[1], (float)solution[2]);
        b = new((float)solution[3], (float)solution[4], (float)solution[5]);
        c = new((float)solution[6], (float)solution[7], (float)solution[8]);
        return true;
    }
}
