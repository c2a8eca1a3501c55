using System.Numerics;

namespace Tovix.Content;

/// <summary>Changes the proportions of a finished figure. Each bone has its own scale, and the skin weights blend between them.</summary>
sealed class Proportions
{
    readonly float[] scales;
    readonly Vector3[] before;
    readonly Vector3[] after;
    float lift;
    float toMetres = 1;

    public Proportions(RecipeNode stretch, Rig rig)
    {
        before = [.. rig.Bones.Select(b => b.At)];
        scales = new float[before.Length];
        after = new Vector3[before.Length];
        for (var i = 0; i < before.Length; i++)
        {
            var bone = rig.Bones[i];
            if (bone.Parent < 0)
            {
                scales[i] = stretch.Number(bone.Joint, 1);
                after[i] = before[i];
                continue;
            }
            var helper = i >= rig.SkeletonSize;   // A helper has the position of its parent bone.
            scales[i] = helper ? scales[bone.Parent] : stretch.Number(bone.Joint, scales[bone.Parent]);
            after[i] = helper ? after[bone.Parent] : after[bone.Parent] + (before[i] - before[bone.Parent]) * scales[bone.Parent];
        }
    }

    /// <summary>Puts the soles on the ground and scales the figure to the given height in metres.</summary>
    public void Fit(IEnumerable<Vector3> vertices, float height)
    {
        var heights = vertices.Select(p => p.Y).ToArray();
        lift = -heights.Min();
        toMetres = height / (heights.Max() + lift);
    }

    public float SizeOf(int bone) => scales[bone] * toMetres;

    public Vector3 Joint(int bone) => ToFinalSpace(after[bone]);
    public Vector3 Rigid(Vector3 p, int bone) => ToFinalSpace(after[bone] + (p - before[bone]) * scales[bone]);

    public Vector3 Skin(Vector3 p, (int Bone, float Share)[] weights)
    {
        var sum = Vector3.Zero;
        foreach (var (bone, share) in weights) sum += (after[bone] + (p - before[bone]) * scales[bone]) * share;
        return ToFinalSpace(sum);
    }

    Vector3 ToFinalSpace(Vector3 p) => (p + new Vector3(0, lift, 0)) * toMetres;
}
