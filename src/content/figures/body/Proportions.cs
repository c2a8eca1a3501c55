using System.Numerics;

namespace Tovix.Content;

/// <summary>Other proportions from the finished figure: every bone gets a size of its own, joined smoothly by the skin's weights.</summary>
sealed class Proportions
{
    readonly float[] sizes;
    readonly Vector3[] before, after;
    float lift, toMetres = 1;

    public Proportions(Entry stretch, Rig rig)
    {
        before = [.. rig.Bones.Select(b => b.At)];
        (sizes, after) = (new float[before.Length], new Vector3[before.Length]);
        for (var i = 0; i < before.Length; i++)
        {
            var bone = rig.Bones[i];
            if (bone.Parent < 0)
            {
                (sizes[i], after[i]) = (stretch.Number(bone.Joint, 1), before[i]);
                continue;
            }
            var helper = i >= rig.SkeletonSize;   // stands where its bone does
            sizes[i] = helper ? sizes[bone.Parent] : stretch.Number(bone.Joint, sizes[bone.Parent]);
            after[i] = helper ? after[bone.Parent] : after[bone.Parent] + (before[i] - before[bone.Parent]) * sizes[bone.Parent];
        }
    }

    /// <summary>Puts the soles on the ground and makes the figure that tall, in metres.</summary>
    public void Fit(IEnumerable<Vector3> soles, float height)
    {
        var heights = soles.Select(p => p.Y).ToArray();
        lift = -heights.Min();
        toMetres = height / (heights.Max() + lift);
    }

    public float SizeOf(int bone) => sizes[bone] * toMetres;

    public Vector3 Joint(int bone) => Stand(after[bone]);
    public Vector3 Rigid(Vector3 p, int bone) => Stand(after[bone] + (p - before[bone]) * sizes[bone]);

    public Vector3 Skin(Vector3 p, (int Bone, float Share)[] weights)
    {
        var sum = Vector3.Zero;
        foreach (var (bone, share) in weights) sum += (after[bone] + (p - before[bone]) * sizes[bone]) * share;
        return Stand(sum);
    }

    Vector3 Stand(Vector3 p) => (p + new Vector3(0, lift, 0)) * toMetres;
}
