using System.Numerics;
using System.Runtime.CompilerServices;

namespace Tovix.Platform;

/// <summary>Smooths settled cloth where it covers itself.</summary>
/// <param name="outward">The normal of the skin below each particle.</param>
sealed class Untangler(Garment garment, Vector3[] positions, Vector3[] outward)
{
    const int Rounds = 40;
    const float Smoothing = 0.7f;
    const float TangledCosine = 0.75f;  // A triangle that faces the body, or almost, is tangled.
    const float Doubt = 0.2f;           // how far from that a triangle is that smoothing its neighbours can tangle

    readonly List<(int A, int B, int C, Vector3 Outward)> doubtful = [];   // triangles

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    public void Run()
    {
        var triangles = garment.Triangles;
        for (var i = 0; i < triangles.Length; i += 3)
        {
            var (a, b, c) = (triangles[i], triangles[i + 1], triangles[i + 2]);
            var away = outward[a] + outward[b] + outward[c];
            if (TangleOf(a, b, c, away) > -Doubt) doubtful.Add((a, b, c, away));
        }
        var shares = new float[positions.Length];   // how tangled the cloth is around each particle
        var found = new List<int>();
        for (var round = 0; round < Rounds && FindTangled(shares, found); round++)
        {
            foreach (var particle in found)
            {
                if (garment.Slack[particle] > 0)
                {
                    var sum = Vector3.Zero;
                    var neighbours = garment.Fine.NeighboursOf(particle);
                    foreach (var neighbour in neighbours) sum += positions[neighbour];
                    positions[particle] = Vector3.Lerp(positions[particle], sum / neighbours.Length, Smoothing * shares[particle]);
                }
                shares[particle] = 0;
            }
            found.Clear();
        }
    }

    /// <summary>Returns whether there are any.</summary>
    bool FindTangled(float[] shares, List<int> found)
    {
        foreach (var (a, b, c, away) in doubtful)
        {
            var tangle = MathF.Min(TangleOf(a, b, c, away), 1);
            if (tangle <= 0) continue;
            foreach (var corner in (ReadOnlySpan<int>)[a, b, c])
            {
                if (shares[corner] == 0) found.Add(corner);
                shares[corner] = MathF.Max(shares[corner], tangle);
            }
        }
        return found.Count > 0;
    }

    /// <summary>Returns more than 0 for a triangle that faces the body, or almost.</summary>
    float TangleOf(int a, int b, int c, Vector3 away)
    {
        var normal = Garment.AreaNormal(positions[a], positions[b], positions[c]);
        var cosine = Vector3.Dot(normal, away) / MathF.Sqrt(normal.LengthSquared() * away.LengthSquared() + 1e-12f);
        return 1 - cosine / TangledCosine;
    }
}
