using System.Numerics;

namespace Tovix.Platform;

/// <summary>How far the cloth around each particle is stretched, in all directions.</summary>
sealed class Strain
{
    const int BlurRounds = 12;
    const float LargestLog = 1;   // more is an error of the triangles

    // The upper half of a symmetric matrix.
    readonly Vector3[] straight;
    readonly Vector3[] mixed;

    /// <param name="positions">Those of the garment's particles.</param>
    /// <param name="factor">By how much all stretches are exaggerated.</param>
    public Strain(Garment garment, Vector3[] positions, float factor = 1)
    {
        straight = new Vector3[positions.Length];
        mixed = new Vector3[positions.Length];
        for (var i = 0; i < garment.Coarse.Count; i++)
        {
            var neighbours = garment.Coarse.NeighboursOf(i);
            foreach (var neighbour in neighbours)
            {
                var edge = positions[neighbour] - positions[i];
                var stretch = edge.Length() / Vector3.Distance(garment.Pattern[neighbour], garment.Pattern[i]);
                var logarithm = 2 * (stretch - 1) / (stretch + 1);   // almost; the last digits of the exact one differ between computers
                // The mean of this over all directions is a quarter of the strain, plus a part that is the same in all directions.
                var share = 4 * factor * Math.Clamp(logarithm, -LargestLog, LargestLog) / neighbours.Length;
                var direction = Maths.Normal(edge);
                straight[i] += share * direction * direction;
                mixed[i] += share * Mix(direction);
            }
        }
        garment.BlurWidely(straight, BlurRounds);
        garment.BlurWidely(mixed, BlurRounds);
    }

    /// <summary>Returns how strongly the cloth is stretched or squeezed around half of the first particles.</summary>
    public float Median(int count)
    {
        float[] squares = [.. Enumerable.Range(0, count).Select(i => straight[i].LengthSquared() + 2 * mixed[i].LengthSquared()).Order()];
        return MathF.Sqrt(squares[count / 2]);
    }

    /// <summary>Returns the logarithm of the stretch in a direction, up to a number that all directions share.</summary>
    public float Along(int particle, Vector3 direction) =>
        Vector3.Dot(straight[particle], direction * direction) + 2 * Vector3.Dot(mixed[particle], Mix(direction));

    static Vector3 Mix(Vector3 v) => new(v.Y * v.Z, v.Z * v.X, v.X * v.Y);
}
