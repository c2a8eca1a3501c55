using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Lets hips and spine follow the limbs: it squats, bows, and counterbalances a kick. Least squares over a shift and a turn
/// of the hips and a bend of the spine, all in the body's own axes around the hips, with leg lengths brought to one size.
/// </summary>
sealed class Trunk(Skeleton skeleton, int hips, int[] bones, Limb[] limbs, Effector[] effectors)
{
    const float ArmReach = 0.95f, LegReach = 0.97f;             // of their length, before they pull
    const float PullForce = 1000, GreatestPull = 40, JointForce = 300, Balance = 50, Damping = 8, Lock = 1e7f;
    const float UpperBody = 0.6f;                               // its part of the weight

    // How far each unknown goes at ease, and its ends.
    static readonly (Vector3 Ease, Vector3 Low, Vector3 High) shifts = (new(0.25f, 0.4f, 0.3f), new(-0.4f, -0.75f, -0.4f), new(0.4f, 0.75f, 0.4f));
    static readonly (Vector3 Ease, Vector3 Low, Vector3 High) turns = (new(0.6f, 0.35f, 0.25f), new(-0.25f, -0.9f, -0.5f), new(1.1f, 0.9f, 0.5f));
    static readonly (Vector3 Ease, Vector3 Low, Vector3 High) bends = (new(0.6f, 0.6f, 0.5f), new(-0.45f, -0.8f, -0.7f), new(1.5f, 0.8f, 0.7f));

    /// <summary>What one limb asks of its joint, the shoulder or the hip.</summary>
    struct Pull
    {
        public float Force;                  // 0 for a limb that does not care
        public float Reach;                  // how far the joint may be from the goal
        public float Nearest, Farthest;      // for a planted foot
        public float FirstExcess;            // over the reach, at the start
        public Vector3 Goal, Joint, Offset;  // Offset: from the last spine joint, or the hips
    }

    readonly LeastSquares squares = new();
    readonly Pull[] pulls = new Pull[4];     // as the limbs: arms, then legs
    readonly Vector3[] offsets = new Vector3[bones.Length];
    readonly Quaternion[] before = new Quaternion[bones.Length];
    Vector3 shift, turn, bend, spineMiddle;
    Quaternion toHips;
    float size;

    /// <summary>False when nothing pulls, and so nothing has moved.</summary>
    public bool Solve(int iterations, float weight)
    {
        var wanted = Prepare(weight);
        for (var i = (int)End.LeftShoulder; i <= (int)End.RightThigh; i++) wanted |= effectors[i].Driven;
        if (!wanted || bones.Length == 0 || size < 1e-4f) return false;
        Settle(iterations * 2);
        return true;
    }

    bool Prepare(float weight)
    {
        var pulled = false;
        size = 0;
        for (var i = 0; i < 4; i++)
        {
            var limb = limbs[i];
            ref var pull = ref pulls[i];
            pull = default;
            if (!limb.Exists) continue;
            var length = LimbBend.Length(skeleton, limb);
            var reach = (skeleton.Position[limb.End] - skeleton.Position[limb.Upper]).Length();
            (pull.Nearest, pull.Farthest) = (Math.Min(0.3f * length, reach), Math.Max(0.9999f * length, reach));
            if (limb.IsLeg) size += length / 1.68f;   // 1 for legs of 0.84 m
            if (!limb.Wants) continue;
            pull.Force = (limb.Stays ? 1 : effectors[(int)End.LeftHand + i].PositionWeight) * limb.Mapping * weight * PullForce;
            if (pull.Force <= 0) continue;
            // The second term lets the slack come in with the drag, so that nothing moves at its start.
            pull.Reach = Math.Max(length * (limb.IsLeg ? LegReach : ArmReach), reach - 0.4f * (limb.Goal - skeleton.Position[limb.End]).Length());
            pulled |= (limb.Goal - skeleton.Position[limb.Upper]).Length() > pull.Reach + 1e-5f;
        }
        return pulled;
    }

    void Settle(int steps)
    {
        var (place, toWorld) = (skeleton.Position[hips], skeleton.Turned(hips));
        var toBody = toWorld.Back();
        Vector3 In(Vector3 world) => (world - place).By(toBody) / size;

        var last = Vector3.Zero;
        for (var i = 0; i < bones.Length; i++)
        {
            var joint = In(skeleton.Position[bones[i]]);
            offsets[i] = joint - last;
            last = joint;
        }
        for (var i = 0; i < 4; i++)
        {
            if (!limbs[i].Exists) continue;
            ref var pull = ref pulls[i];
            (pull.Joint, pull.Goal, pull.Reach) = (In(skeleton.Position[limbs[i].Upper]), In(limbs[i].Goal), pull.Reach / size);
            (pull.Nearest, pull.Farthest) = (pull.Nearest / size, pull.Farthest / size);
            pull.Offset = pull.Joint - (i < 2 ? last : Vector3.Zero);
            pull.FirstExcess = Math.Max((pull.Joint - pull.Goal).Length() - pull.Reach, 0);
        }

        (shift, turn, bend) = (default, default, default);
        var up = skeleton.Up.By(toBody);
        var (body, pelvis) = (effectors[(int)End.Body], effectors[(int)End.Pelvis]);
        float placeLock = Math.Max(body.PositionPull, pelvis.PositionPull), turnLock = pelvis.RotationPull;
        var bow = new Vector3(Bow(up), 0, 0);
        var planted = IsPlanted(2) || IsPlanted(3);
        Joints();
        var balanceAt = MiddleOfWeight;
        for (var step = 0; step < steps; step++)
        {
            squares.Clear();
            AddPulls(Math.Max(0, 1 - (step + 1) / (steps * 0.75f)));
            for (var i = 0; i < 4; i++)
                if (effectors[i + 1] is { Driven: true } end && limbs[i].Exists) AddJointGoal(i, In(end.Position), end.PositionWeight);
            if (planted) AddBalance(up, balanceAt);
            Soften(0, shift, shifts, placeLock, default);
            Soften(3, turn, turns, turnLock, bow);
            Soften(6, bend, bends, 0, bow);
            if (!squares.Solve(out var moreShift, out var moreTurn, out var moreBend)) break;

            var leap = Math.Max(Math.Max(moreTurn.Length(), moreBend.Length()) / 0.8f, moreShift.Length() / 0.5f);
            var part = leap > 1 ? 1 / leap : 1;
            shift += moreShift * part;
            turn = Maths.RotationVector(Maths.FromRotationVector(moreTurn * part) * Maths.FromRotationVector(turn));
            bend = Maths.RotationVector(Maths.FromRotationVector(moreBend * part) * Maths.FromRotationVector(bend));
            if (placeLock < 1) KeepFeet(step == steps - 1 ? 20 : 3);
            Joints();
        }
        Write(place + (shift * size).By(toWorld), toWorld, toBody);
    }

    bool IsPlanted(int leg) => limbs[leg].Wants && limbs[leg].Stays;

    Vector3 Chest => (pulls[0].Joint + pulls[1].Joint) / 2;
    Vector3 MiddleOfWeight => shift * (1 - UpperBody) + Chest * UpperBody;

    /// <summary>Who reaches low bows forward.</summary>
    float Bow(Vector3 up)
    {
        var low = 0f;
        for (var i = 0; i < 2; i++)
            if (pulls[i].Force > 0)
                low += pulls[i].FirstExcess * Math.Max(0, -0.1f - Vector3.Dot(up, Maths.Normal(pulls[i].Goal - pulls[i].Joint)));
        return Math.Min(0.35f, 1.5f * low);
    }

    /// <summary>Places shoulders and hip joints by the present shift, turn and bend.</summary>
    void Joints()
    {
        var hipsTurn = Maths.FromRotationVector(turn);
        var joint = shift;
        (toHips, spineMiddle) = (hipsTurn.Back(), default);
        for (var i = 0; i < bones.Length; i++)
        {
            joint += offsets[i].By(i == 0 ? hipsTurn : hipsTurn * Maths.FromRotationVector(bend * ((float)i / bones.Length)));
            spineMiddle += joint / bones.Length;
        }
        var chestTurn = hipsTurn * Maths.FromRotationVector(bend);
        for (var i = 0; i < 4; i++)
            pulls[i].Joint = i < 2 ? joint + pulls[i].Offset.By(chestTurn) : shift + pulls[i].Offset.By(hipsTurn);
    }

    /// <summary>An error of a point along a direction. The spine's bend moves only what hangs on the chest.</summary>
    void Add(Vector3 along, Vector3 point, bool onChest, double error, double weight, float part = 1)
    {
        var byBend = onChest ? Vector3.Cross(point - spineMiddle, along).By(toHips) : default;
        squares.Add(along, Vector3.Cross(point - shift, along) * part, byBend * part, error, weight);
    }

    void AddPulls(float ramp)
    {
        for (var i = 0; i < 4; i++)
        {
            ref var pull = ref pulls[i];
            if (pull.Force <= 0 || i > 1 && limbs[i].Stays) continue;   // planted feet are kept in reach instead: as springs they made the hips jump
            var away = pull.Joint - pull.Goal;
            var distance = away.Length();
            var excess = distance - pull.Reach - ramp * pull.FirstExcess;
            if (excess <= 0 || distance < 1e-5f) continue;
            away /= distance;
            var weight = Math.Min(pull.Force, GreatestPull / excess);
            Add(away, pull.Joint, i < 2, excess, weight);
            // The pull turns with the joint. Without stiffness across it the body swings to and fro.
            var side = Turns.Side(away);
            Add(side, pull.Joint, i < 2, 0, weight * excess / distance);
            Add(Vector3.Cross(away, side), pull.Joint, i < 2, 0, weight * excess / distance);
        }
    }

    void AddJointGoal(int limb, Vector3 goal, float weight)
    {
        var joint = pulls[limb].Joint;
        for (var axis = 0; axis < 3; axis++)
        {
            var along = Vector3.Zero;
            along[axis] = 1;
            Add(along, joint, limb < 2, (joint - goal)[axis], JointForce * weight);
        }
    }

    /// <summary>On planted feet the weight stays over its place on the ground.</summary>
    void AddBalance(Vector3 up, Vector3 place)
    {
        var side = Maths.Normal(Vector3.UnitX.Across(up));
        if (side == Vector3.Zero) side = Turns.Side(up);
        var off = MiddleOfWeight - place;
        Add(side, Chest, true, Vector3.Dot(off, side), Balance, UpperBody);
        var front = Vector3.Cross(side, up);
        Add(front, Chest, true, Vector3.Dot(off, front), Balance, UpperBody);
    }

    /// <summary>Springs back to the middle, stiffer toward the joint's end; a goal of the hips themselves locks them.</summary>
    void Soften(int first, Vector3 value, in (Vector3 Ease, Vector3 Low, Vector3 High) range, float locked, Vector3 middle)
    {
        for (var axis = 0; axis < 3; axis++)
        {
            var v = value[axis];
            double stiffness = 1 / ((double)range.Ease[axis] * range.Ease[axis]), end = v / (v < 0 ? range.Low : range.High)[axis];
            end = 3 * end * end * end * end;
            squares.Hold(first + axis, stiffness * (1 + 5 * end) + Lock * locked + Damping, -stiffness * ((1 + end) * v - middle[axis]) - Lock * locked * v);
        }
    }

    /// <summary>Shifts the hips until the planted feet are within reach again, neither past straight nor folded up.</summary>
    void KeepFeet(int rounds)
    {
        var hipsTurn = Maths.FromRotationVector(turn);
        for (var round = 0; round < rounds; round++)
        {
            var (sum, count) = (Vector3.Zero, 0);
            for (var i = 2; i < 4; i++)
            {
                ref var pull = ref pulls[i];
                if (pull.Force <= 0 || !limbs[i].Stays) continue;
                var leg = pull.Goal - (shift + pull.Offset.By(hipsTurn));
                var length = leg.Length();
                var allowed = Math.Clamp(length, pull.Nearest, pull.Farthest);
                if (Math.Abs(length - allowed) < 1e-6f || length < 1e-4f) continue;
                sum += leg * ((length - allowed) / length);
                count++;
            }
            if (count == 0) return;
            shift += sum / count;
        }
    }

    void Write(Vector3 place, Quaternion toWorld, Quaternion toBody)
    {
        var hipsTurn = toWorld * Maths.FromRotationVector(turn) * toBody;
        var part = toWorld * Maths.FromRotationVector(bend / bones.Length) * toBody;
        for (var i = 0; i < bones.Length; i++) before[i] = skeleton.Rotation[bones[i]];
        skeleton.Move(hips, place);
        skeleton.Turn(hips, hipsTurn * skeleton.Rotation[hips]);
        skeleton.Update(hips);
        var sum = hipsTurn;
        for (var i = 0; i < bones.Length; i++)
        {
            sum *= part;
            skeleton.Turn(bones[i], sum * before[i]);
            skeleton.Update(bones[i]);
        }
    }
}
