using System.Numerics;
using System.Runtime.CompilerServices;

namespace Tovix.Platform;

/// <summary>Smooths settled cloth where it covers itself.</summary>
/// <param name="outward">The normal of the skin below each particle.</param>
sealed class Untangler(Garment garment, Vector3[] positions, Vector3[] outward)
{
    const int Rounds = 40;
    const float Smoothing = 0.7f;
    const float TangledCosine = 0.2f;   // A triangle that faces the body, or almost, is tangled.

    public void Run()
    {
        for (var round = 0; round < Rounds && FindTangled() is { } tangled; round++)
        {
            foreach (var (particle, share) in tangled)
            {
                if (garment.Slack[particle] == 0) continue;
                var sum = Vector3.Zero;
                var neighbours = garment.Fine.NeighboursOf(particle);
                foreach (var neighbour in neighbours) sum += positions[neighbour];
                positions[particle] = Vector3.Lerp(positions[particle], sum / neighbours.Length, Smoothing * share);
            }
        }
    }

    /// <summary>Returns null if there are none.</summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    Dictionary<int, float>? FindTangled()
    {
        Dictionary<int, float>? found = null;
        var triangles = garment.Triangles;
        for (var i = 0; i < triangles.Length; i += 3)
        {
            var (a, b, c) = (triangles[i], triangles[i + 1], triangles[i + 2]);
            var normal = Maths.Normal(Garment.AreaNormal(positions[a], positions[b], positions[c]));
            var tangled = (TangledCosine - Vector3.Dot(normal, Maths.Normal(outward[a] + outward[b] + outward[c]))) / TangledCosine;
            if (tangled <= 0) continue;
            found ??= [];
            foreach (var corner in (ReadOnlySpan<int>)[a, b, c]) found[corner] = Math.Clamp(tangled, found.GetValueOrDefault(corner), 1);
        }
        return found;
    }
}
