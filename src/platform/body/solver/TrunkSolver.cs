using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Makes the hips and spine follow the limbs, so that the figure squats, leans and counterbalances a kick. It solves by least
/// squares for a hip translation, a hip rotation and a spine bend. All work is done in body space: centred on the hips, aligned
/// with them, and normalized by leg length.
/// </summary>
sealed class TrunkSolver(Skeleton skeleton, int hips, int[] bones, Limb[] limbs, Effector[] effectors)
{
    // A limb starts to pull on the trunk once it is extended to this fraction of its length.
    const float ArmReach = 0.95f;
    const float LegReach = 0.97f;
    const float PullStiffness = 1000;
    const float MaxPull = 40;
    const float JointStiffness = 300;
    const float BalanceStiffness = 50;
    const float Damping = 8;
    const float LockStiffness = 1e7f;
    const float UpperBodyMassFraction = 0.6f;

    /// <summary>How readily an unknown leaves its rest value, and its soft limits, for each axis.</summary>
    readonly record struct SoftRange(Vector3 Compliance, Vector3 Low, Vector3 High);

    static readonly SoftRange shiftRange = new(new(0.25f, 0.4f, 0.3f), new(-0.4f, -0.75f, -0.4f), new(0.4f, 0.75f, 0.4f));
    static readonly SoftRange rotationRange = new(new(0.6f, 0.35f, 0.25f), new(-0.25f, -0.9f, -0.5f), new(1.1f, 0.9f, 0.5f));
    static readonly SoftRange bendRange = new(new(0.6f, 0.6f, 0.5f), new(-0.45f, -0.8f, -0.7f), new(1.5f, 0.8f, 0.7f));

    /// <summary>The force that one limb exerts on its shoulder or hip joint.</summary>
    struct Pull
    {
        public float Stiffness;   // 0 for a limb without a target
        public float Reach;   // the allowed distance from the joint to the goal
        public float MinDistance;   // the shortest a planted leg may get
        public float MaxDistance;   // the longest a planted leg may get
        public float InitialExcess;   // how far the goal was out of reach at the start
        public Vector3 Goal;
        public Vector3 Joint;
        public Vector3 Offset;   // the joint's offset from the last spine bone (arms) or the hips (legs)
    }

    readonly LeastSquares equations = new();
    readonly Pull[] pulls = new Pull[4];   // in limb order: arms, then legs
    readonly Vector3[] offsets = new Vector3[bones.Length];
    readonly Quaternion[] initialRotations = new Quaternion[bones.Length];

    // The unknowns: the hips' translation, and the hips' rotation and spine bend as rotation vectors.
    Vector3 shift;
    Vector3 rotation;
    Vector3 bend;

    Vector3 spineCentre;
    Quaternion toHips;
    float bodyScale;

    /// <summary>Returns false if nothing pulls on the trunk, in which case it has not moved.</summary>
    public bool Solve(int iterations, float weight)
    {
        var isNeeded = Prepare(weight);
        for (var i = (int)End.LeftShoulder; i <= (int)End.RightThigh; i++) isNeeded |= effectors[i].Driven;
        if (!isNeeded || bones.Length == 0 || bodyScale < 1e-4f) return false;
        Iterate(iterations * 2);
        return true;
    }

    bool Prepare(float weight)
    {
        var pulled = false;
        bodyScale = 0;
        for (var i = 0; i < 4; i++)
        {
            var limb = limbs[i];
            ref var pull = ref pulls[i];
            pull = default;
            if (!limb.Exists) continue;
            var length = TwoBoneSolver.Length(skeleton, limb);
            var reach = (skeleton.Position[limb.End] - skeleton.Position[limb.Upper]).Length();
            pull.MinDistance = Math.Min(0.3f * length, reach);
            pull.MaxDistance = Math.Max(0.9999f * length, reach);
            if (limb.IsLeg) bodyScale += length / 1.68f;   // 1 for legs of 0.84 m
            if (!limb.HasTarget) continue;
            var goalWeight = limb.IsPinned ? 1 : effectors[(int)End.LeftHand + i].PositionWeight;
            pull.Stiffness = goalWeight * limb.BlendWeight * weight * PullStiffness;
            if (pull.Stiffness <= 0) continue;
            // The second term phases the slack in as the drag proceeds, so that nothing jumps when it starts.
            pull.Reach = Math.Max(length * (limb.IsLeg ? LegReach : ArmReach),
                reach - 0.4f * (limb.Goal - skeleton.Position[limb.End]).Length());
            pulled |= (limb.Goal - skeleton.Position[limb.Upper]).Length() > pull.Reach + 1e-5f;
        }
        return pulled;
    }

    void Iterate(int steps)
    {
        var origin = skeleton.Position[hips];
        var toWorld = skeleton.RotationFromRest(hips);
        var toBody = toWorld.Inverse();
        Vector3 ToBodySpace(Vector3 world) => (world - origin).Rotated(toBody) / bodyScale;

        var last = Vector3.Zero;
        for (var i = 0; i < bones.Length; i++)
        {
            var joint = ToBodySpace(skeleton.Position[bones[i]]);
            offsets[i] = joint - last;
            last = joint;
        }
        for (var i = 0; i < 4; i++)
        {
            if (!limbs[i].Exists) continue;
            ref var pull = ref pulls[i];
            pull.Joint = ToBodySpace(skeleton.Position[limbs[i].Upper]);
            pull.Goal = ToBodySpace(limbs[i].Goal);
            pull.Reach /= bodyScale;
            pull.MinDistance /= bodyScale;
            pull.MaxDistance /= bodyScale;
            pull.Offset = pull.Joint - (i < 2 ? last : Vector3.Zero);
            pull.InitialExcess = Math.Max((pull.Joint - pull.Goal).Length() - pull.Reach, 0);
        }

        shift = default;
        rotation = default;
        bend = default;
        var up = skeleton.Up.Rotated(toBody);
        var body = effectors[(int)End.Body];
        var pelvis = effectors[(int)End.Pelvis];
        float positionLock = Math.Max(body.GoalPositionWeight, pelvis.GoalPositionWeight);
        float rotationLock = pelvis.GoalRotationWeight;
        var lean = new Vector3(ForwardLean(up), 0, 0);
        var planted = IsPlanted(2) || IsPlanted(3);
        UpdateJoints();
        var balanceTarget = CentreOfMass;
        for (var step = 0; step < steps; step++)
        {
            equations.Clear();
            AddPulls(Math.Max(0, 1 - (step + 1) / (steps * 0.75f)));
            for (var i = 0; i < 4; i++)
                if (effectors[i + 1] is { Driven: true } end && limbs[i].Exists)
                    AddJointGoal(i, ToBodySpace(end.Goal), end.PositionWeight);
            if (planted) AddBalance(up, balanceTarget);
            AddRestSprings(0, shift, shiftRange, positionLock, default);
            AddRestSprings(3, rotation, rotationRange, rotationLock, lean);
            AddRestSprings(6, bend, bendRange, 0, lean);
            if (!equations.Solve(out var shiftStep, out var rotationStep, out var bendStep)) break;

            var stepSize = Math.Max(Math.Max(rotationStep.Length(), bendStep.Length()) / 0.8f, shiftStep.Length() / 0.5f);
            var stepScale = stepSize > 1 ? 1 / stepSize : 1;
            shift += shiftStep * stepScale;
            rotation = Maths.RotationVector(Maths.FromRotationVector(rotationStep * stepScale) * Maths.FromRotationVector(rotation));
            bend = Maths.RotationVector(Maths.FromRotationVector(bendStep * stepScale) * Maths.FromRotationVector(bend));
            if (positionLock < 1) KeepFeetInReach(step == steps - 1 ? 20 : 3);
            UpdateJoints();
        }
        Write(origin + (shift * bodyScale).Rotated(toWorld), toWorld, toBody);
    }

    bool IsPlanted(int leg) => limbs[leg].HasTarget && limbs[leg].IsPinned;

    Vector3 Chest => (pulls[0].Joint + pulls[1].Joint) / 2;
    Vector3 CentreOfMass => shift * (1 - UpperBodyMassFraction) + Chest * UpperBodyMassFraction;

    /// <summary>Returns how far the trunk leans forward, in radians, when a hand reaches down.</summary>
    float ForwardLean(Vector3 up)
    {
        var downwardReach = 0f;
        for (var i = 0; i < 2; i++)
        {
            if (pulls[i].Stiffness <= 0) continue;
            var toGoal = Maths.Normal(pulls[i].Goal - pulls[i].Joint);
            downwardReach += pulls[i].InitialExcess * Math.Max(0, -0.1f - Vector3.Dot(up, toGoal));
        }
        return Math.Min(0.35f, 1.5f * downwardReach);
    }

    /// <summary>Recomputes the shoulder and hip joint positions from the current shift, rotation and bend.</summary>
    void UpdateJoints()
    {
        var hipsRotation = Maths.FromRotationVector(rotation);
        var joint = shift;
        toHips = hipsRotation.Inverse();
        spineCentre = default;
        for (var i = 0; i < bones.Length; i++)
        {
            joint += offsets[i].Rotated(i == 0 ? hipsRotation : hipsRotation * Maths.FromRotationVector(bend * ((float)i / bones.Length)));
            spineCentre += joint / bones.Length;
        }
        var chestRotation = hipsRotation * Maths.FromRotationVector(bend);
        for (var i = 0; i < 4; i++)
            pulls[i].Joint = i < 2 ? joint + pulls[i].Offset.Rotated(chestRotation) : shift + pulls[i].Offset.Rotated(hipsRotation);
    }

    /// <summary>Adds the error of a point along a direction. The spine bend affects only points on the chest.</summary>
    void AddError(Vector3 direction, Vector3 point, bool onChest, double error, double weight, float leverage = 1)
    {
        var byBend = onChest ? Vector3.Cross(point - spineCentre, direction).Rotated(toHips) : default;
        equations.AddEquation(direction, Vector3.Cross(point - shift, direction) * leverage, byBend * leverage, error, weight);
    }

    void AddPulls(float ramp)
    {
        for (var i = 0; i < 4; i++)
        {
            ref var pull = ref pulls[i];
            // Planted feet are handled by KeepFeetInReach. Modelled as springs, they made the hips jump.
            if (pull.Stiffness <= 0 || i > 1 && limbs[i].IsPinned) continue;
            var away = pull.Joint - pull.Goal;
            var distance = away.Length();
            var excess = distance - pull.Reach - ramp * pull.InitialExcess;
            if (excess <= 0 || distance < 1e-5f) continue;
            away /= distance;
            var weight = Math.Min(pull.Stiffness, MaxPull / excess);
            AddError(away, pull.Joint, i < 2, excess, weight);
            // The pull changes direction as the joint moves. Without lateral stiffness the iteration oscillates.
            var side = RotationMaths.AnyPerpendicular(away);
            AddError(side, pull.Joint, i < 2, 0, weight * excess / distance);
            AddError(Vector3.Cross(away, side), pull.Joint, i < 2, 0, weight * excess / distance);
        }
    }

    void AddJointGoal(int limb, Vector3 goal, float weight)
    {
        var joint = pulls[limb].Joint;
        for (var axis = 0; axis < 3; axis++)
        {
            var direction = Vector3.Zero;
            direction[axis] = 1;
            AddError(direction, joint, limb < 2, (joint - goal)[axis], JointStiffness * weight);
        }
    }

    /// <summary>Keeps the centre of mass over the same spot on the ground while a foot is planted.</summary>
    void AddBalance(Vector3 up, Vector3 target)
    {
        var side = Maths.Normal(Vector3.UnitX.ProjectOnPlane(up));
        if (side == Vector3.Zero) side = RotationMaths.AnyPerpendicular(up);
        var offset = CentreOfMass - target;
        AddError(side, Chest, true, Vector3.Dot(offset, side), BalanceStiffness, UpperBodyMassFraction);
        var front = Vector3.Cross(side, up);
        AddError(front, Chest, true, Vector3.Dot(offset, front), BalanceStiffness, UpperBodyMassFraction);
    }

    /// <summary>Pulls three unknowns toward rest, more stiffly near their limits. A goal on the hips locks them.</summary>
    void AddRestSprings(int first, Vector3 value, in SoftRange range, float locked, Vector3 rest)
    {
        for (var axis = 0; axis < 3; axis++)
        {
            var v = value[axis];
            double stiffness = 1 / ((double)range.Compliance[axis] * range.Compliance[axis]);
            double limitPenalty = v / (v < 0 ? range.Low : range.High)[axis];
            limitPenalty = 3 * limitPenalty * limitPenalty * limitPenalty * limitPenalty;
            equations.AddSpring(first + axis, stiffness * (1 + 5 * limitPenalty) + LockStiffness * locked + Damping,
                -stiffness * ((1 + limitPenalty) * v - rest[axis]) - LockStiffness * locked * v);
        }
    }

    /// <summary>Shifts the hips until no planted leg is overextended or folded too tightly.</summary>
    void KeepFeetInReach(int rounds)
    {
        var hipsRotation = Maths.FromRotationVector(rotation);
        for (var round = 0; round < rounds; round++)
        {
            var sum = Vector3.Zero;
            var count = 0;
            for (var i = 2; i < 4; i++)
            {
                ref var pull = ref pulls[i];
                if (pull.Stiffness <= 0 || !limbs[i].IsPinned) continue;
                var leg = pull.Goal - (shift + pull.Offset.Rotated(hipsRotation));
                var length = leg.Length();
                var allowed = Math.Clamp(length, pull.MinDistance, pull.MaxDistance);
                if (Math.Abs(length - allowed) < 1e-6f || length < 1e-4f) continue;
                sum += leg * ((length - allowed) / length);
                count++;
            }
            if (count == 0) return;
            shift += sum / count;
        }
    }

    void Write(Vector3 origin, Quaternion toWorld, Quaternion toBody)
    {
        var hipsRotation = toWorld * Maths.FromRotationVector(rotation) * toBody;
        var bendPerBone = toWorld * Maths.FromRotationVector(bend / bones.Length) * toBody;
        for (var i = 0; i < bones.Length; i++) initialRotations[i] = skeleton.Rotation[bones[i]];
        skeleton.SetWorldPosition(hips, origin);
        skeleton.SetWorldRotation(hips, hipsRotation * skeleton.Rotation[hips]);
        skeleton.Update(hips);
        var accumulated = hipsRotation;
        for (var i = 0; i < bones.Length; i++)
        {
            accumulated *= bendPerBone;
            skeleton.SetWorldRotation(bones[i], accumulated * initialRotations[i]);
            skeleton.Update(bones[i]);
        }
    }
}
