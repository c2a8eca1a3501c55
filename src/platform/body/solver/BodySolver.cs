using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// The full-body IK solver: poses a figure from goals for its hands, feet, hips, elbows and knees. It belongs on the same object as
/// the <see cref="Platform.Humanoid"/>. While nothing is driven, a frame costs one comparison.
/// </summary>
public sealed class BodySolver : Component, ISolve
{
    // The fraction of its world rotation that an undriven arm keeps when the chest bends.
    const float FreeArmHangWeight = 0.75f;

    // In the order of End.LeftHand to End.RightFoot: left arm, right arm, left leg, right leg.
    readonly Limb[] limbs =
        [new(isLeg: false, left: true), new(isLeg: false, left: false), new(isLeg: true, left: true), new(isLeg: true, left: false)];
    readonly Effector[] effectors = new Effector[10];
    readonly List<Chain> chains = [];
    readonly LegSolver?[] legSolvers = new LegSolver?[4];

    SkeletonBinding? joints;
    Skeleton skeleton = null!;
    TrunkSolver trunk = null!;
    Chain spine = null!;
    int[] trunkBones = [];
    StoredPose trunkPose = null!;   // hips and spine
    // The hips' local position, which StoredPose does not cover.
    Vector3 storedHipsPosition;
    Vector3 solvedHipsPosition;

    float weight = 1;
    bool bodyDriven;
    bool anythingDriven;

    public BodySolver()
    {
        for (var end = End.Body; end <= End.Pelvis; end++)
            effectors[(int)end] = new(this, end, end is End.Body or End.Pelvis ? null : limbs[((int)end - 1) % 4]);
    }

    public Effector this[End end] => effectors[(int)end];

    /// <summary>Scales all effectors and the spine chain. At 0 they leave the bones alone.</summary>
    public float Weight
    {
        get => weight;
        set
        {
            weight = value > 0 ? Math.Min(value, 1) : 0;
            RefreshDrivenState();
        }
    }

    /// <summary>How many iterations the trunk gets to follow the limbs. At 0 only the limbs move.</summary>
    public int Iterations { get; set; } = 4;

    /// <summary>Whether the stored pose is restored before each solve.</summary>
    public bool RestoreFirst { get; set; }

    public Transform? Hips => EnsureBound() ? joints!.Bones[0] : null;

    /// <summary>The chain from the first spine bone to the neck.</summary>
    public Chain Spine
    {
        get
        {
            EnsureBound();
            return spine;
        }
    }

    /// <summary>Raises the heel while the toes stay on the ground. All four leg solvers are null without a toe bone.</summary>
    public LegSolver? LeftTiptoe => LegSolverAt(0);
    public LegSolver? RightTiptoe => LegSolverAt(1);
    /// <summary>Raises the heel while the foot and toes rotate as one piece.</summary>
    public LegSolver? LeftInstep => LegSolverAt(2);
    public LegSolver? RightInstep => LegSolverAt(3);

    LegSolver? LegSolverAt(int index)
    {
        EnsureBound();
        return legSolvers[index];
    }

    /// <summary>Adds a finger or toe chain that runs from the root through each bone's first child to the tip.</summary>
    public Chain AddChain(Transform root)
    {
        EnsureBound();
        var bones = new List<Transform> { root };
        while (bones[^1].Children.Count > 0) bones.Add(bones[^1].Children[0]);
        float[] boneWeights = [0.563f, 0.4096f, 0.437f];
        var chain = new Chain(this, new(Transform, [.. bones], null), [.. Enumerable.Range(0, bones.Count)],
            [.. bones.Select((_, i) => i < boneWeights.Length ? boneWeights[i] : 1)], isSpine: false);
        chains.Add(chain);
        return chain;
    }

    /// <summary>Returns where a point would be if the figure were not mirrored by a negative scale, and the other way round.</summary>
    public Vector3 Reflect(Vector3 point) => skeleton.Reflect(point);

    protected override void Created() => EnsureBound();

    bool EnsureBound()
    {
        if (joints == null) BindSkeleton();
        return joints!.Bones.Count > 0;
    }

    void BindSkeleton()
    {
        var humanoid = Get<Humanoid>();
        if (humanoid?.Bone(HumanBone.Hips) == null) Log.Error($"{this}: no Humanoid with hips on the model object, so it stays idle");
        joints = new(Transform, humanoid == null ? [] : CollectBones(humanoid), humanoid);
        skeleton = joints.Skeleton;
        int IndexOf(HumanBone bone) => joints.IndexOf(humanoid?.Bone(bone));

        limbs[0].Bind(skeleton, IndexOf(HumanBone.LeftUpperArm), IndexOf(HumanBone.LeftLowerArm), IndexOf(HumanBone.LeftHand),
            IndexOf(HumanBone.LeftShoulder));
        limbs[1].Bind(skeleton, IndexOf(HumanBone.RightUpperArm), IndexOf(HumanBone.RightLowerArm), IndexOf(HumanBone.RightHand),
            IndexOf(HumanBone.RightShoulder));
        limbs[2].Bind(skeleton, IndexOf(HumanBone.LeftUpperLeg), IndexOf(HumanBone.LeftLowerLeg), IndexOf(HumanBone.LeftFoot));
        limbs[3].Bind(skeleton, IndexOf(HumanBone.RightUpperLeg), IndexOf(HumanBone.RightLowerLeg), IndexOf(HumanBone.RightFoot));

        var neck = IndexOf(HumanBone.Neck);
        var firstSpineBone = IndexOf(HumanBone.Spine);
        var bones = new List<int>();
        if (firstSpineBone > 0)
            for (var bone = neck < 0 ? firstSpineBone : skeleton.Parent[neck]; bone > 0; bone = skeleton.Parent[bone])
                bones.Insert(0, bone);
        trunkBones = [.. bones];
        trunk = new(skeleton, 0, trunkBones, limbs, effectors);
        trunkPose = new(skeleton, joints.Bones.Count == 0 ? [] : [0, .. trunkBones]);
        if (neck >= 0) bones.Add(neck);
        float[] spineWeights = [.. bones.Select((_, i) => i == bones.Count - 1 ? 0 : i == bones.Count - 2 ? 0.139f : 1)];
        spine = new(this, joints, [.. bones], spineWeights, isSpine: true) { Tolerance = 0 };

        for (var i = 0; i < 4; i++)
        {
            var toe = IndexOf(i % 2 == 0 ? HumanBone.LeftToes : HumanBone.RightToes);
            if (toe >= 0 && limbs[2 + i % 2].Exists) legSolvers[i] = new(this, skeleton, limbs[2 + i % 2], toe, pinsToes: i < 2);
        }
        Store();
    }

    /// <summary>Returns the hips and every bone between them and the neck, hands and toes, parents first.</summary>
    static Transform[] CollectBones(Humanoid humanoid)
    {
        if (humanoid.Bone(HumanBone.Hips) is not { } hips) return [];
        var found = new List<Transform> { hips };
        HumanBone[] ends = [HumanBone.Neck, HumanBone.LeftHand, HumanBone.RightHand, HumanBone.LeftFoot,
            HumanBone.RightFoot, HumanBone.LeftToes, HumanBone.RightToes];
        foreach (var end in ends)
        {
            if (humanoid.Bone(end) is not { } bone || !bone.IsWithin(hips)) continue;
            var insertAt = found.Count;
            for (; !found.Contains(bone); bone = bone.Parent!) found.Insert(insertAt, bone);
        }
        return [.. found];
    }

    /// <summary>
    /// Caches whether anything drives the figure, so that idle frames need not check. Call it after a weight or goal changes.
    /// </summary>
    internal void RefreshDrivenState()
    {
        bodyDriven = anythingDriven = false;
        if (!EnsureBound()) return;
        foreach (var effector in effectors) bodyDriven |= effector.Driven;
        bodyDriven = (bodyDriven || spine is { Driven: true }) && weight > 0;
        anythingDriven = bodyDriven;
        foreach (var leg in legSolvers) anythingDriven |= leg is { Enabled: true };
        foreach (var chain in chains) anythingDriven |= chain.Driven;
    }

    /// <summary>
    /// Stores the current pose of the hips, trunk and limbs. Pinned hands and feet stay where they are now, and
    /// <see cref="Restore"/> returns to this pose.
    /// </summary>
    public void Store()
    {
        if (!EnsureBound()) return;
        joints!.Read();
        trunkPose.Store();
        storedHipsPosition = solvedHipsPosition = skeleton.LocalPosition[0];
        for (var i = 0; i < 4; i++)
        {
            if (!limbs[i].Exists) continue;
            TwoBoneSolver.Store(skeleton, limbs[i]);
            limbs[i].Shrug = null;
            var end = effectors[(int)End.LeftHand + i];
            end.StoredPosition = Vector3.Transform(skeleton.Position[limbs[i].End], skeleton.WorldToModel);
            end.StoredRotation = skeleton.ModelRotation.Inverse() * skeleton.Rotation[limbs[i].End];
        }
    }

    internal void StoreLimb(Limb limb)
    {
        joints!.Read();
        TwoBoneSolver.Store(skeleton, limb);
    }

    /// <summary>
    /// Restores the stored pose. A bone that other code has changed since the last solve keeps its new pose, which is stored too.
    /// </summary>
    public void Restore()
    {
        if (!EnsureBound()) return;
        joints!.Read();
        foreach (var limb in limbs)
        {
            if (!limb.Exists) continue;
            CollarBones.Restore(skeleton, limb);
            limb.Edited |= limb.Stored.Restore();
        }
        if (skeleton.LocalPosition[0] != solvedHipsPosition) storedHipsPosition = skeleton.LocalPosition[0];
        skeleton.LocalPosition[0] = solvedHipsPosition = storedHipsPosition;
        trunkPose.Restore();
        joints.Write();
    }

    /// <summary>False while the spine is detached so that the pelvis can rotate alone. The trunk must not be solved then.</summary>
    bool TrunkAttached => trunkBones.Length == 0 || skeleton.Parent[trunkBones[0]] == 0;

    void ISolve.Solve(in Frame frame)
    {
        if (anythingDriven) Solve();
    }

    void Solve()
    {
        if (bodyDriven && RestoreFirst) Restore();
        joints!.Read();
        if (bodyDriven)
        {
            SolveBody();
            RecordSolvedPose();
        }
        var changed = bodyDriven;
        foreach (var leg in legSolvers)
        {
            if (leg is not { Enabled: true }) continue;
            leg.Solve();
            changed = true;
        }
        if (changed) joints.Write();
        foreach (var chain in chains)
            if (chain.Driven) chain.SolveStandalone();
    }

    void RecordSolvedPose()
    {
        solvedHipsPosition = skeleton.LocalPosition[0];
        trunkPose.RecordSolved();
        foreach (var limb in limbs)
            if (limb.Exists) limb.Stored.RecordSolved();
    }

    void SolveBody()
    {
        var bodyMoved = PlaceHips();
        if (spine.Driven)
        {
            spine.Solve(weight);
            skeleton.UpdateAll();
            bodyMoved = true;
        }
        for (var i = 0; i < 4; i++)
            if (limbs[i].Exists) PrepareLimbGoal(limbs[i], effectors[(int)End.LeftHand + i], bodyMoved);
        if (Iterations > 0 && TrunkAttached) SolveTrunk();
        foreach (var limb in limbs)
        {
            if (!limb.HasTarget) continue;
            if (!limb.IsPinned) CollarBones.Follow(skeleton, limb, limb.BlendWeight * weight);
            TwoBoneSolver.Solve(skeleton, limb, limb.BlendWeight * weight);
        }
    }

    bool PlaceHips()
    {
        var pelvis = this[End.Pelvis];
        var body = this[End.Body];
        if (pelvis.GoalRotationWeight + pelvis.GoalPositionWeight + body.GoalPositionWeight == 0) return false;
        if (pelvis.GoalRotationWeight > 0)
            skeleton.SetWorldRotation(0, RotationMaths.Blend(skeleton.Rotation[0], pelvis.Rotation, pelvis.GoalRotationWeight * weight));
        if (pelvis.GoalPositionWeight + body.GoalPositionWeight > 0)
        {
            var position = Vector3.Lerp(skeleton.Position[0], pelvis.Goal, pelvis.GoalPositionWeight * weight);
            skeleton.SetWorldPosition(0, Vector3.Lerp(position, body.Goal, body.GoalPositionWeight * weight));
        }
        skeleton.UpdateAll();
        return true;
    }

    /// <summary>Decides whether the limb moves to its goal, stays pinned at its stored position, or is left alone.</summary>
    void PrepareLimbGoal(Limb limb, Effector end, bool bodyMoved)
    {
        limb.HasTarget = limb.IsPinned = false;
        if (limb.BlendWeight <= 0) return;
        limb.Goal = Vector3.Transform(end.StoredPosition, skeleton.ModelToWorld);
        limb.StoredRotation = limb.GoalRotation = skeleton.ModelRotation * end.StoredRotation;
        limb.RotationWeight = end.GoalRotationWeight;
        limb.IsPlanted = limb.IsLeg && !end.HasGoal;
        if (end.HasWeight)
        {
            limb.HasTarget = true;
            limb.IsPinned = !end.HasGoal;
            if (end.HasGoal)
            {
                limb.Goal = Vector3.Lerp(limb.Goal, end.Goal, end.PositionWeight);
                limb.GoalRotation = end.Rotation;
                limb.Rest?.Guide(skeleton, limb);
            }
        }
        else limb.HasTarget = limb.IsPinned = (bodyMoved || Iterations > 0) && !limb.Edited;
    }

    void SolveTrunk()
    {
        var left = UpperArmRotation(0);
        var right = UpperArmRotation(1);
        if (!trunk.Solve(Iterations, weight)) return;
        skeleton.UpdateAll();
        KeepArmHanging(limbs[0], left);
        KeepArmHanging(limbs[1], right);
    }

    Quaternion UpperArmRotation(int arm) => limbs[arm].Exists ? skeleton.Rotation[limbs[arm].Upper] : Quaternion.Identity;

    /// <summary>Keeps an undriven arm hanging down instead of swinging out with the bending chest.</summary>
    void KeepArmHanging(Limb arm, Quaternion before)
    {
        if (!arm.Exists || arm.HasTarget || arm.Edited) return;
        skeleton.SetWorldRotation(arm.Upper, RotationMaths.Blend(skeleton.Rotation[arm.Upper], before, FreeArmHangWeight));
        skeleton.Update(arm.Path);
    }

    /// <summary>Moves a hand or foot at once, and leaves the rest of the body alone.</summary>
    public void MoveEnd(End end, Vector3 position)
    {
        var limb = this[end].Limb;
        if (!EnsureBound() || !limb.Exists) return;
        joints!.Read();
        limb.BendGoal = null;
        limb.IsPinned = false;
        limb.IsPlanted = false;
        limb.Goal = Reflect(position);
        limb.StoredRotation = skeleton.Rotation[limb.End];
        limb.GoalRotation = limb.StoredRotation;
        limb.RotationWeight = limb.IsLeg ? 1 : 0;
        TwoBoneSolver.Solve(skeleton, limb, 1);
        joints.Write();
    }

    /// <summary>Moves a foot to a world pose for the leg solvers, ignoring the limb's weights and bend goal.</summary>
    internal void PlaceFoot(Limb leg, Vector3 position, Quaternion rotation)
    {
        var bendGoal = leg.BendGoal;
        leg.BendGoal = null;
        leg.IsPlanted = true;
        leg.Goal = position;
        leg.GoalRotation = rotation;
        leg.RotationWeight = 1;
        TwoBoneSolver.Solve(skeleton, leg, 1);
        leg.BendGoal = bendGoal;
    }
}
