using System.Numerics;

namespace Tovix.Platform;

/// <summary>A chain of bones whose tip follows a goal by cyclic coordinate descent (CCD): the spine, a finger or a toe.</summary>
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

    /// <param name="isSpine">Normalizes each bone's weight against those nearer the root, which gives an even curve.</param>
    internal Chain(BodySolver solver, SkeletonBinding joints, int[] bones, float[] boneWeights, bool isSpine)
    {
        this.solver = solver;
        this.joints = joints;
        this.bones = bones;
        this.isSpine = isSpine;
        BoneWeights = boneWeights;
        stored = new Quaternion[bones.Length];
        Bones = [.. bones.Select(b => joints.Bones[b])];
        Store();
    }

    /// <summary>The bones from the root to the tip.</summary>
    public IReadOnlyList<Transform> Bones { get; }
    /// <summary>The fraction of the rotation toward the goal that each bone takes per pass.</summary>
    public float[] BoneWeights { get; }

    /// <summary>The goal in world space. Non-finite values are ignored.</summary>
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
        set
        {
            enabled = value;
            solver.RefreshDrivenState();
        }
    }

    /// <summary>Solving stops when a pass moves the tip by less than this many metres.</summary>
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

    /// <summary>Solves a finger or toe, including reading and writing its transforms. The spine is solved with the body instead.</summary>
    internal void SolveStandalone()
    {
        if (RestoreFirst) Restore();
        joints.Read();
        Solve(1);
        for (var i = 0; i < bones.Length; i++) Bones[i].LocalRotation = joints.Skeleton.LocalRotation[bones[i]];
    }

    internal void Solve(float weightScale)
    {
        if (goal == null || bones.Length < 2) return;
        var skeleton = joints.Skeleton;
        var target = skeleton.Reflect(goal.Value);
        var tip = bones[^1];
        for (var pass = 0; pass < Passes; pass++)
        {
            var before = skeleton.Position[tip];
            for (var i = bones.Length - 2; i >= 0; i--)
            {
                var bone = bones[i];
                var boneWeight = EffectiveWeight(i) * weight * weightScale;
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
