using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Poses a figure from a few goals for hands, feet, hips, elbows and knees. Sits on the model object beside its
/// <see cref="Platform.Humanoid"/>. While nothing is driven, a frame costs one comparison.
/// </summary>
public sealed class BodySolver : Component, ISolve
{
    const float HangingArm = 0.75f;   // the part of its turn in the world that a free arm keeps when the chest bends

    // As Effector numbers from LeftHand on: left arm, right arm, left leg, right leg.
    readonly Limb[] limbs = [new(isLeg: false, left: true), new(isLeg: false, left: false), new(isLeg: true, left: true), new(isLeg: true, left: false)];
    readonly Effector[] effectors = new Effector[10];
    readonly List<Chain> chains = [];
    readonly LegSolver?[] legSolvers = new LegSolver?[4];

    Joints? joints;
    Skeleton skeleton = null!;
    Trunk trunk = null!;
    Chain spine = null!;
    int[] trunkBones = [];
    KeptPose core = null!;            // hips and trunk
    Vector3 storedHips, leftHips;     // local places, as KeptPose has rotations

    float weight = 1;
    bool bodyDriven, anythingDriven;

    public BodySolver()
    {
        for (var end = End.Body; end <= End.Pelvis; end++)
            effectors[(int)end] = new(this, end, end is End.Body or End.Pelvis ? null : limbs[((int)end - 1) % 4]);
    }

    public Effector this[End end] => effectors[(int)end];

    /// <summary>Scales all effectors and the spine chain. At 0 the bones are free for others.</summary>
    public float Weight
    {
        get => weight;
        set
        {
            weight = value > 0 ? Math.Min(value, 1) : 0;
            Count();
        }
    }

    /// <summary>0: limbs alone. More let the trunk follow.</summary>
    public int Iterations { get; set; } = 4;

    /// <summary>Goes back to the stored pose before each solve.</summary>
    public bool RestoreFirst { get; set; }

    public Transform? Hips { get { Ready(); return joints!.Bones.Count > 0 ? joints.Bones[0] : null; } }

    /// <summary>The trunk and the neck.</summary>
    public Chain Spine { get { Ready(); return spine; } }

    /// <summary>Null without a toe bone, as all four. The toes stay on the ground while the heel rises.</summary>
    public LegSolver? LeftTiptoe => LegSolverAt(0);
    public LegSolver? RightTiptoe => LegSolverAt(1);
    /// <summary>The foot turns as one piece.</summary>
    public LegSolver? LeftInstep => LegSolverAt(2);
    public LegSolver? RightInstep => LegSolverAt(3);

    LegSolver? LegSolverAt(int index) { Ready(); return legSolvers[index]; }

    /// <summary>A finger or toe: from the root down the first children to the tip.</summary>
    public Chain AddChain(Transform root)
    {
        Ready();
        var bones = new List<Transform> { root };
        while (bones[^1].Children.Count > 0) bones.Add(bones[^1].Children[0]);
        float[] shares = [0.563f, 0.4096f, 0.437f];
        var chain = new Chain(this, new(Transform, [.. bones], null), [.. Enumerable.Range(0, bones.Count)],
            [.. bones.Select((_, i) => i < shares.Length ? shares[i] : 1)], even: false);
        chains.Add(chain);
        return chain;
    }

    protected override void Created() => Ready();

    bool Ready()
    {
        if (joints == null) Learn();
        return joints!.Bones.Count > 0;
    }

    void Learn()
    {
        var humanoid = Get<Humanoid>();
        if (humanoid?.Bone(HumanBone.Hips) == null) Log.Error($"{this}: no Humanoid with hips on the model object, so it stays idle");
        joints = new(Transform, humanoid == null ? [] : Collect(humanoid), humanoid);
        skeleton = joints.Skeleton;
        int At(HumanBone bone) => joints.IndexOf(humanoid?.Bone(bone));

        limbs[0].Find(skeleton, At(HumanBone.LeftUpperArm), At(HumanBone.LeftLowerArm), At(HumanBone.LeftHand));
        limbs[1].Find(skeleton, At(HumanBone.RightUpperArm), At(HumanBone.RightLowerArm), At(HumanBone.RightHand));
        limbs[2].Find(skeleton, At(HumanBone.LeftUpperLeg), At(HumanBone.LeftLowerLeg), At(HumanBone.LeftFoot));
        limbs[3].Find(skeleton, At(HumanBone.RightUpperLeg), At(HumanBone.RightLowerLeg), At(HumanBone.RightFoot));

        var (neck, first) = (At(HumanBone.Neck), At(HumanBone.Spine));
        var bones = new List<int>();
        if (first > 0)
            for (var bone = neck < 0 ? first : skeleton.Parent[neck]; bone > 0; bone = skeleton.Parent[bone]) bones.Insert(0, bone);
        trunkBones = [.. bones];
        trunk = new(skeleton, 0, trunkBones, limbs, effectors);
        core = new(skeleton, joints.Bones.Count == 0 ? [] : [0, .. trunkBones]);
        if (neck >= 0) bones.Add(neck);
        spine = new(this, joints, [.. bones], [.. bones.Select((_, i) => i == bones.Count - 1 ? 0 : i == bones.Count - 2 ? 0.139f : 1)], even: true) { Tolerance = 0 };

        for (var i = 0; i < 4; i++)
        {
            var toe = At(i % 2 == 0 ? HumanBone.LeftToes : HumanBone.RightToes);
            if (toe >= 0 && limbs[2 + i % 2].Exists) legSolvers[i] = new(this, skeleton, limbs[2 + i % 2], toe, toeStays: i < 2);
        }
        Store();
    }

    /// <summary>The hips and all bones on the ways from there to neck, hands and toes; parents first.</summary>
    static Transform[] Collect(Humanoid humanoid)
    {
        if (humanoid.Bone(HumanBone.Hips) is not { } hips) return [];
        var found = new List<Transform> { hips };
        HumanBone[] ends = [HumanBone.Neck, HumanBone.LeftHand, HumanBone.RightHand, HumanBone.LeftFoot, HumanBone.RightFoot, HumanBone.LeftToes, HumanBone.RightToes];
        foreach (var end in ends)
        {
            if (humanoid.Bone(end) is not { } bone || !bone.IsWithin(hips)) continue;
            var at = found.Count;
            for (; !found.Contains(bone); bone = bone.Parent!) found.Insert(at, bone);
        }
        return [.. found];
    }

    /// <summary>Everything that drives the figure calls this on a change, so that an idle frame need not ask.</summary>
    internal void Count()
    {
        bodyDriven = anythingDriven = false;
        if (!Ready()) return;
        foreach (var effector in effectors) bodyDriven |= effector.Driven;
        bodyDriven &= weight > 0;
        anythingDriven = bodyDriven || SpineDriven;
        foreach (var leg in legSolvers) anythingDriven |= leg is { Enabled: true };
        foreach (var chain in chains) anythingDriven |= chain.Driven;
    }

    bool SpineDriven => spine is { Driven: true } && weight > 0;

    /// <summary>Keeps the present pose of hips, trunk and limbs: what is held stays there, and <see cref="Restore"/> comes back to it.</summary>
    public void Store()
    {
        if (!Ready()) return;
        joints!.Read();
        core.Store();
        storedHips = leftHips = skeleton.LocalPosition[0];
        for (var i = 0; i < 4; i++)
        {
            if (!limbs[i].Exists) continue;
            LimbBend.Store(skeleton, limbs[i]);
            var end = effectors[(int)End.LeftHand + i];
            end.HeldPosition = Vector3.Transform(skeleton.Position[limbs[i].End], skeleton.WorldToModel);
            end.HeldRotation = skeleton.ModelRotation.Back() * skeleton.Rotation[limbs[i].End];
        }
    }

    internal void StoreLimb(Limb limb)
    {
        joints!.Read();
        LimbBend.Store(skeleton, limb);
    }

    /// <summary>Back to the stored pose. A bone that somebody else has written since the last solve keeps its new pose, in the store too.</summary>
    public void Restore()
    {
        if (!Ready()) return;
        joints!.Read();
        foreach (var limb in limbs)
            if (limb.Exists) limb.Edited |= limb.Kept.Restore();
        if (skeleton.LocalPosition[0] != leftHips) storedHips = skeleton.LocalPosition[0];
        skeleton.LocalPosition[0] = leftHips = storedHips;
        core.Restore();
        joints.Write();
    }

    /// <summary>False while the pelvis is turned alone: then the trunk is not ours.</summary>
    bool TrunkAttached => trunkBones.Length == 0 || skeleton.Parent[trunkBones[0]] == 0;

    void ISolve.Solve(in Frame frame)
    {
        if (anythingDriven) Solve();
    }

    void Solve()
    {
        var body = bodyDriven || SpineDriven;
        if (body && RestoreFirst) Restore();
        joints!.Read();
        if (body)
        {
            if (bodyDriven) SolveBody();
            else spine.Solve(weight);
            Leave();
        }
        var changed = body;
        foreach (var leg in legSolvers)
        {
            if (leg is not { Enabled: true }) continue;
            leg.Solve();
            changed = true;
        }
        if (changed) joints.Write();
        foreach (var chain in chains)
            if (chain.Driven) chain.Run();
    }

    void Leave()
    {
        leftHips = skeleton.LocalPosition[0];
        core.Leave();
        foreach (var limb in limbs)
            if (limb.Exists) limb.Kept.Leave();
    }

    void SolveBody()
    {
        var moved = PlaceHips();
        if (SpineDriven)
        {
            spine.Solve(weight);
            skeleton.UpdateAll();
            moved = true;
        }
        for (var i = 0; i < 4; i++)
            if (limbs[i].Exists) Ask(limbs[i], effectors[(int)End.LeftHand + i], moved);
        if (Iterations > 0 && TrunkAttached) FollowLimbs();
        for (var i = 0; i < 4; i++)
            if (limbs[i].Wants) LimbBend.Solve(skeleton, limbs[i], limbs[i].Mapping * weight);
    }

    bool PlaceHips()
    {
        var (pelvis, body) = (this[End.Pelvis], this[End.Body]);
        if (pelvis.RotationPull + pelvis.PositionPull + body.PositionPull == 0) return false;
        if (pelvis.RotationPull > 0) skeleton.Turn(0, Turns.Mix(skeleton.Rotation[0], pelvis.Rotation, pelvis.RotationPull * weight));
        if (pelvis.PositionPull + body.PositionPull > 0)
        {
            var place = Vector3.Lerp(skeleton.Position[0], pelvis.Position, pelvis.PositionPull * weight);
            skeleton.Move(0, Vector3.Lerp(place, body.Position, body.PositionPull * weight));
        }
        skeleton.UpdateAll();
        return true;
    }

    /// <summary>What a limb wants: its goal, to stay where it was, or nothing.</summary>
    void Ask(Limb limb, Effector end, bool moved)
    {
        limb.Wants = limb.Stays = false;
        if (limb.Mapping <= 0) return;
        limb.Goal = Vector3.Transform(end.HeldPosition, skeleton.ModelToWorld);
        limb.HeldRotation = limb.GoalRotation = skeleton.ModelRotation * end.HeldRotation;
        (limb.RotationWeight, limb.Planted) = (end.RotationWeight, limb.IsLeg && !end.HasGoal);
        if (end.Weighs)
        {
            (limb.Wants, limb.Stays) = (true, !end.HasGoal);
            if (end.HasGoal) (limb.Goal, limb.GoalRotation) = (Vector3.Lerp(limb.Goal, end.Position, end.PositionWeight), end.Rotation);
        }
        else limb.Wants = limb.Stays = (moved || Iterations > 0) && !limb.Edited;
    }

    void FollowLimbs()
    {
        var (left, right) = (TurnOfArm(0), TurnOfArm(1));
        if (!trunk.Solve(Iterations, weight)) return;
        skeleton.UpdateAll();
        Hang(limbs[0], left);
        Hang(limbs[1], right);
    }

    Quaternion TurnOfArm(int arm) => limbs[arm].Exists ? skeleton.Rotation[limbs[arm].Upper] : Quaternion.Identity;

    /// <summary>A free arm hangs on instead of sticking out with the bent chest.</summary>
    void Hang(Limb arm, Quaternion before)
    {
        if (!arm.Exists || arm.Wants || arm.Edited) return;
        skeleton.Turn(arm.Upper, Turns.Mix(skeleton.Rotation[arm.Upper], before, HangingArm));
        skeleton.Update(arm.Path);
    }

    /// <summary>For the leg solvers: brings a foot to a place, whatever the limb is set to.</summary>
    internal void PlaceFoot(Limb leg, Vector3 place, Quaternion rotation)
    {
        var bendGoal = leg.BendGoal;
        (leg.BendGoal, leg.Planted, leg.Goal, leg.GoalRotation, leg.RotationWeight) = (null, true, place, rotation, 1);
        LimbBend.Solve(skeleton, leg, 1);
        leg.BendGoal = bendGoal;
    }
}
