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

    /// <summary>Moves particles towards the middle of their neighbours.</summary>
    void Smooth(bool[] which, float share)
    {
        var means = garment.Means(positions);
        for (var i = 0; i < positions.Length; i++)
            if (which[i] && garment.Slack[i] > 0) positions[i] += (means[i] - positions[i]) * share;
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
