using System.Numerics;

namespace Tovix.Platform;

/// <summary>A weighted linear least-squares solver for nine unknowns, grouped as three vectors.</summary>
sealed class LeastSquares
{
    const int Size = 9;
    readonly double[] matrix = new double[Size * Size];   // symmetric, so only the lower triangle is filled
    readonly double[] rightHandSide = new double[Size];
    readonly double[] solution = new double[Size];

    public void Clear()
    {
        Array.Clear(matrix);
        Array.Clear(rightHandSide);
    }

    /// <summary>Adds the equation a·x + b·y + c·z = -error, where x, y and z are the unknown vectors.</summary>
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

    /// <summary>Adds a regularization term that acts on one unknown like a spring.</summary>
    public void AddSpring(int unknown, double stiffness, double force)
    {
        matrix[unknown * (Size + 1)] += stiffness;
        rightHandSide[unknown] += force;
    }

    /// <summary>Solves the normal equations by Cholesky decomposition. Returns false if they are singular.</summary>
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
