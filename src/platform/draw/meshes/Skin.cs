using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Skinning data: four bone indices and four weights (summing to 1) per vertex, and the inverse bind matrix of each bone.
/// </summary>
public sealed record Skin(ushort[] Bones, float[] Weights, Matrix4x4[] BindPoses)
{
    /// <summary>The bones that move a vertex.</summary>
    internal HashSet<int> UsedBones => field ??= [.. Bones.Where((_, i) => Weights[i] > 0).Select(static bone => (int)bone)];

    /// <summary>The mean of some values of the bones that move a vertex.</summary>
    internal float Blend(int vertex, float[] ofBones)
    {
        var sum = 0f;
        for (var k = vertex * 4; k < vertex * 4 + 4; k++) sum += ofBones[Bones[k]] * Weights[k];
        return sum;
    }
}
