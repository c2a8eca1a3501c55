using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Removes what a coarse mesh cannot show from settled cloth: ripples as fine as its triangles, and folds that cover themselves.
/// </summary>
/// <param name="outward">The normal of the skin below each particle.</param>
sealed class ClothSmoother(Garment garment, Vector3[] positions, Vector3[] outward)
{
    const int SmoothingRounds = 2;
    const int UntanglingRounds = 12;
    const float TangledCosine = 0.2f;   // A triangle that faces the body, or almost, is tangled.

    readonly Vector4[] sums = new Vector4[positions.Length];   // of each particle's neighbours, with their number as W

    public void Run()
    {
        var all = Array.ConvertAll(positions, static _ => true);
        for (var i = 0; i < SmoothingRounds; i++)
        {
            Smooth(all, 0.5f);
            Smooth(all, -0.5f);   // Without it, the cloth would shrink.
        }
        for (var i = 0; i < UntanglingRounds && FindTangled() is { } tangled; i++) Smooth(tangled, 0.7f);
    }

    /// <summary>Moves particles towards the middle of their neighbours. Along a hem, only the hem counts.</summary>
    void Smooth(bool[] which, float share)
    {
        Array.Clear(sums);
        foreach (var (a, b, _) in garment.Edges)
        {
            if (!garment.IsHem[a] || garment.IsHem[b]) sums[a] += new Vector4(positions[b], 1);
            if (!garment.IsHem[b] || garment.IsHem[a]) sums[b] += new Vector4(positions[a], 1);
        }
        for (var i = 0; i < positions.Length; i++)
            if (which[i] && garment.Slack[i] > 0) positions[i] += (sums[i].AsVector3() / sums[i].W - positions[i]) * share;
    }

    /// <summary>Returns null if there are none.</summary>
    bool[]? FindTangled()
    {
        bool[]? found = null;
        var triangles = garment.Triangles;
        for (var i = 0; i < triangles.Length; i += 3)
        {
            var (a, b, c) = (triangles[i], triangles[i + 1], triangles[i + 2]);
            var normal = Maths.Normal(Vector3.Cross(positions[b] - positions[a], positions[c] - positions[a]));
            if (Vector3.Dot(normal, Maths.Normal(outward[a] + outward[b] + outward[c])) >= TangledCosine) continue;
            found ??= new bool[positions.Length];
            found[a] = found[b] = found[c] = true;
        }
        return found;
    }
}
