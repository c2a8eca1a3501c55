using System.Numerics;

namespace Tovix.Platform;

/// <summary>A row of bones whose tip follows a goal: the spine, a finger, a toe.</summary>
public sealed class Chain
{
    readonly SkeletonBinding joints;
    readonly int[] bones;
    readonly Quaternion[] stored;
    readonly BodySolver solver;
    readonly bool isSpine;
    float weight;
    bool enabled = true;
    Vector3? goal;

    /// <param name="isSpine">The spine: each share counts against those nearer to the root, which gives an even curve.</param>
    internal Chain(BodySolver solver, SkeletonBinding joints, int[] bones, float[] boneWeights, bool isSpine)
    {
        (this.solver, this.joints, this.bones, this.isSpine, BoneWeights) = (solver, joints, bones, isSpine, boneWeights);
        stored = new Quaternion[bones.Length];
        Bones = [.. bones.Select(b => joints.Bones[b])];
        Store();
    }

    /// <summary>Root first; the last is the tip.</summary>
    public IReadOnlyList<Transform> Bones { get; }
    /// <summary>How much of the way to the goal each bone takes at a time.</summary>
    public float[] BoneWeights { get; }

    /// <summary>A place in the world. One that is not finite leaves the last.</summary>
    public Vector3? Goal
    {
        get => goal;
        set { if (value is not { } position || Maths.IsFinite(position)) goal = value; }
    }

    public float Weight
    {
        get => weight;
        set
        {
            if (isSpine && weight == 0 && value > 0) solver.Store();
            weight = value > 0 ? Math.Min(value, 1) : 0;
            solver.RefreshDrivenState();
        }
    }

    public bool Enabled
    {
        get => enabled;
        set { enabled = value; solver.RefreshDrivenState(); }
    }

    /// <summary>Metres that the tip must still move in a pass for another one to follow.</summary>
    public float Tolerance { get; set; } = 0.2f;
    public int Passes { get; set; } = 4;
    public bool RestoreFirst { get; set; }

    internal bool Driven => enabled && weight > 0;

    public void Store()
    {
        for (var i = 0; i < bones.Length; i++) stored[i] = Bones[i].LocalRotation;
    }

    public void Restore()
    {
        for (var i = 0; i < bones.Length; i++) Bones[i].LocalRotation = stored[i];
    }

    /// <summary>For chains that solve on their own; the spine takes part in the solve of the body.</summary>
    internal void SolveStandalone()
    {
        if (RestoreFirst) Restore();
        joints.Read();
        Solve(1);
        for (var i = 0; i < bones.Length; i++) Bones[i].LocalRotation = joints.Skeleton.LocalRotation[bones[i]];
    }

    internal void Solve(float weightScale)
    {
        if (goal is not { } target || bones.Length < 2) return;
        var skeleton = joints.Skeleton;
        var tip = bones[^1];
        for (var pass = 0; pass < Passes; pass++)
        {
            var before = skeleton.Position[tip];
            for (var i = bones.Length - 2; i >= 0; i--)
            {
                var (bone, boneWeight) = (bones[i], EffectiveWeight(i) * weight * weightScale);
                if (boneWeight <= 0) continue;
                var rotation = Maths.FromTo(skeleton.Position[tip] - skeleton.Position[bone], target - skeleton.Position[bone]);
                skeleton.SetWorldRotation(bone, RotationMaths.Blend(Quaternion.Identity, rotation, boneWeight) * skeleton.Rotation[bone]);
                skeleton.Update(bones.AsSpan(i));
            }
            if ((skeleton.Position[tip] - before).Length() < Math.Max(Tolerance, 1e-6f)) return;
        }
    }

    float EffectiveWeight(int index)
    {
        if (!isSpine) return BoneWeights[index];
        var sum = 0f;
        for (var i = 0; i <= index; i++) sum += BoneWeights[i];
        return sum > 0 ? BoneWeights[index] / sum : 0;
    }
}
