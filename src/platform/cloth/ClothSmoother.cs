using System.Numerics;
using System.Runtime.CompilerServices;

namespace Tovix.Platform;

/// <summary>
/// Removes what would not look like folds from settled cloth: ripples as fine as its triangles, shallow waves, and folds that cover
/// themselves.
/// </summary>
/// <param name="outward">The normal of the skin below each particle.</param>
sealed class ClothSmoother(Garment garment, Vector3[] positions, Vector3[] outward)
{
    /// <summary>Cloth with less slack, as on shoulders, has ripples instead of folds.</summary>
    const float FreeSlack = 0.08f;

    const int SmoothingRounds = 2;
    const int FlatteningRounds = 16;
    const int DepthBlurRounds = 4;
    const float ShallowFold = 0.0015f;   // in metres; a wave on a chest would look like a stain
    const float DeepFold = 0.004f;
    const float Exaggeration = 1.5f;     // Artists draw folds with clearer edges than cloth has.
    const int HemRounds = 24;
    const int HemSpreadRounds = 16;
    const float LowBump = 0.003f;        // A hem that waves less keeps its shape.
    const float HighBump = 0.01f;
    const int UntanglingRounds = 40;
    const float TangledCosine = 0.2f;   // A triangle that faces the body, or almost, is tangled.

    readonly Vector3[] means = new Vector3[positions.Length];

    /// <param name="skinned">Where the bones put the particles.</param>
    public void Run(Vector3[] skinned)
    {
        Smooth(SmoothingRounds, 0.5f);
        Flatten();
        RoundHems(skinned);
        for (var i = 0; i < UntanglingRounds && FindTangled() is { } tangled; i++) Smooth(tangled, 0.7f);
    }

    /// <summary>Removes shallow folds, and makes deep ones deeper.</summary>
    void Flatten()
    {
        Vector3[] folded = [.. positions];
        Smooth(FlatteningRounds, 0.7f);   // A larger share would make hems jagged.
        Vector3[] depths = [.. folded.Select((p, i) => new Vector3(garment.IsHem[i] ? 0 : Vector3.Distance(p, positions[i])))];
        garment.Blur(depths, DepthBlurRounds);
        for (var i = 0; i < positions.Length; i++)
        {
            var share = Maths.SmoothStep(ShallowFold, DeepFold, depths[i].X) * Math.Min(garment.Slack[i] / FreeSlack, 1);
            positions[i] = Vector3.Lerp(positions[i], folded[i], Exaggeration * share);
        }
    }

    /// <summary>Moves the corners of hems that stand out towards the body, together with the cloth around them.</summary>
    void RoundHems(Vector3[] skinned)
    {
        // Blurred positions would tighten the hems.
        Vector3[] even = [.. positions.Zip(skinned, static (settled, skinned) => settled - skinned)];
        Vector3[] bumps = [.. even];
        garment.Blur(even, HemRounds);
        for (var i = 0; i < bumps.Length; i++) bumps[i] -= even[i];
        Vector3[] moves = [.. bumps];
        garment.Blur(moves, HemRounds);   // Wide waves stay.
        for (var i = 0; i < moves.Length; i++)
        {
            var move = moves[i] - bumps[i];
            var share = garment.IsHem[i] && garment.Slack[i] > 0 ? Maths.SmoothStep(LowBump, HighBump, move.Length()) : 0;
            moves[i] = (move - outward[i] * Math.Max(0, Vector3.Dot(move, outward[i]))) * share;
        }
        for (var round = 0; round < HemSpreadRounds; round++)
        {
            garment.FindMeans(moves, means);
            for (var i = 0; i < moves.Length; i++)
                if (!garment.IsHem[i] && garment.Slack[i] > 0) moves[i] = means[i];
        }
        for (var i = 0; i < positions.Length; i++) positions[i] += moves[i];
    }

    void Smooth(int rounds, float share)
    {
        var all = Array.ConvertAll(positions, static _ => 1f);
        for (var i = 0; i < rounds; i++)
        {
            Smooth(all, share);
            Smooth(all, -share);   // Without it, the cloth would shrink.
        }
    }

    /// <summary>Moves particles towards the middle of their neighbours.</summary>
    /// <param name="which">The share of the move that each makes.</param>
    void Smooth(float[] which, float share)
    {
        garment.FindMeans(positions, means);
        for (var i = 0; i < positions.Length; i++)
            if (which[i] > 0 && garment.Slack[i] > 0) positions[i] += (means[i] - positions[i]) * (share * which[i]);
    }

    /// <summary>Returns null if there are none.</summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    float[]? FindTangled()
    {
        float[]? found = null;
        var triangles = garment.Triangles;
        for (var i = 0; i < triangles.Length; i += 3)
        {
            var (a, b, c) = (triangles[i], triangles[i + 1], triangles[i + 2]);
            var normal = Maths.Normal(Vector3.Cross(positions[b] - positions[a], positions[c] - positions[a]));
            var tangled = (TangledCosine - Vector3.Dot(normal, Maths.Normal(outward[a] + outward[b] + outward[c]))) / TangledCosine;
            if (tangled <= 0) continue;
            found ??= new float[positions.Length];
            foreach (var corner in (ReadOnlySpan<int>)[a, b, c]) found[corner] = Math.Clamp(tangled, found[corner], 1);
        }
        return found;
    }
}
