using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Lets a dragged hand rest on the body instead of sinking in, and keeps a dragged leg out of the other one. The surface is that of the
/// moment when the drag began. Everything here is in the space of the bone that carries the limb. So it moves with the trunk, and does not
/// depend on the figure's size.
/// </summary>
public sealed class LimbRest
{
    const int Lod = 1;   // a quarter of the triangles, which spares the start of a drag most of the work
    static readonly (float Joint, float End) armRadii = (0.035f, 0.028f);   // at the elbow and the wrist
    static readonly (float Joint, float End) legRadii = (0.055f, 0.04f);   // at the knee and the ankle
    const float MaxDepth = 0.7f;
    const float Step = 0.002f;

    // The palm lies on what is nearer to the wrist than the first distance, and ignores what is farther away than the second one.
    const float Resting = 0.04f;
    const float Free = 0.09f;
    const float PalmRadius = 0.035f;
    const float FistDegrees = 45;

    const float MiddleOfUpper = 0.7f;   // What is nearer to the shoulder or hip always touches the trunk.
    const float MaxSwivel = 120 * Maths.Radians;
    const float SwivelStep = 12 * Maths.Radians;
    const float SwivelPrecision = 0.4f * Maths.Radians;

    // Elbows and hands turn no further in a frame, because a small way of the pointer can turn them around.
    const float TurnPerFrame = 15;   // degrees

    // A limb that is within or behind the body when the drag begins comes out between these distances. So it can be corrected there.
    const float StayMetres = 0.03f;
    const float OutMetres = 0.13f;

    // At the edges of the body the goal leaps. The hand or foot follows at this speed, in addition to the pointer's own.
    const float MetresPerFrame = 0.05f;
    const float MaxGapDistance = 0.05f;   // from the goal to a gap that it may enter

    const float SlideStep = 0.01f;
    const int MaxSlides = 30;
    const float ReachStep = 24 * Maths.Radians;

    readonly SolidSurface body;
    readonly Transform carrier;
    readonly Transform eye;
    // Looks along the fingers, with the back of the hand up, in the space of the hand. Null for a fist, which may hold something.
    readonly Quaternion? openPalm;
    readonly Vector3 root;   // the shoulder or hip
    readonly float upperLength;
    readonly float lowerLength;
    readonly Vector3 start;
    readonly bool wasHidden;
    readonly float startDistance;
    readonly (float Joint, float End) radii;
    bool? startsFree;   // An arm that touches the body from the start may go on doing so.
    Vector3 toEye;
    Vector3 centre;   // of the limb's range
    Vector3 storedDirection;   // of the hand or foot when the drag began
    Vector3 storedPole;   // of the elbow or knee
    Vector3 pointer;   // the goal as it was given
    Vector3 reached;   // the last such goal to which the limb could go
    Vector3 goal;
    Vector3 shownGoal;
    float swivel;
    float shownSwivel;
    Quaternion? shownBend;   // of the wrist

    /// <param name="withOpposite">Whether the opposite limb is dragged, too, and is therefore no obstacle.</param>
    public LimbRest(Humanoid figure, End end, Transform eye, bool withOpposite)
    {
        this.eye = eye;
        var isLeft = end is End.LeftHand or End.LeftFoot;
        var isArm = end is End.LeftHand or End.RightHand;
        var tip = Bone(isArm ? HumanBone.LeftHand : HumanBone.LeftFoot)!;
        var first = isArm ? HumanBone.LeftUpperArm : HumanBone.LeftUpperLeg;
        var upper = Bone(first) ?? tip;
        var opposite = figure.Bone(isLeft ? first.Mirrored() : first);
        carrier = upper.Parent!;
        body = SurfaceOf(figure.Object, IsObstacle, carrier.WorldToLocal);
        openPalm = isArm ? OpenPalm(tip, isLeft, Bone) : null;
        root = carrier.ToLocal(upper.Position);
        start = carrier.ToLocal(tip.Position);
        pointer = reached = goal = shownGoal = start;
        var joint = carrier.ToLocal(Bone(isArm ? HumanBone.LeftLowerArm : HumanBone.LeftLowerLeg)?.Position ?? tip.Position);
        upperLength = Vector3.Distance(root, joint);
        lowerLength = Vector3.Distance(joint, start);
        wasHidden = body.Crossing(new(start, Maths.Normal(carrier.ToLocal(eye.Position) - start)), MaxDepth) != null;
        startDistance = body.Contains(start) ? 0 : body.DistanceTo(start, Free);
        radii = isArm ? armRadii : legRadii;
        radii.End = Math.Min(radii.End, startDistance);

        Transform? Bone(HumanBone left) => figure.Bone(isLeft ? left : left.Mirrored());

        bool IsObstacle(Transform bone) =>
            opposite != null && bone.IsWithin(opposite) ? !withOpposite : isArm && !bone.IsWithin(upper);
    }

    /// <summary>Whether the limb is still on its way to its place.</summary>
    public bool IsTurning { get; private set; }

    static SolidSurface SurfaceOf(SceneObject figure, Predicate<Transform> isObstacle, Matrix4x4 fromWorld)
    {
        var positions = new List<Vector3>();
        var indices = new List<int>();
        var twists = figure.Below<Twists>();
        foreach (var skin in figure.AllBelow<SkinnedRenderer>())
        {
            if (skin is not { IsOn: true, Posed: { } posed, Mesh.Skin: { } weights }) continue;
            var counts = Array.ConvertAll(skin.Bones, bone => isObstacle(twists?.JointOf(bone) ?? bone));
            var first = positions.Count;
            foreach (var position in posed.Positions) positions.Add(Vector3.Transform(position, fromWorld));
            foreach (var part in posed.Parts.Where(static p => p.Topology == Topology.Triangles))
            {
                var corners = part.Lods.Length > Lod ? part.Lods[Lod] : part.Indices;
                for (var i = 0; i < corners.Length; i++)
                    if (counts[weights.Bones[corners[i / 3 * 3] * 4]]) indices.Add(first + corners[i]);
            }
        }
        return new([.. positions], [.. indices]);
    }

    static Quaternion? OpenPalm(Transform wrist, bool isLeft, Func<HumanBone, Transform?> bone)
    {
        var knuckle = At(HumanBone.LeftMiddleProximal);
        var tips = At(HumanBone.LeftIndexDistal) + At(HumanBone.LeftMiddleDistal) + At(HumanBone.LeftRingDistal);
        var back = Vector3.Cross(knuckle, At(HumanBone.LeftIndexProximal) - At(HumanBone.LeftLittleProximal)) * (isLeft ? 1 : -1);
        return back == Vector3.Zero || Maths.Angle(tips, knuckle) > FistDegrees ? null : Maths.Look(tips, back);

        Vector3 At(HumanBone left) => wrist.ToLocal(bone(left)?.Position ?? wrist.Position);
    }

    /// <summary>
    /// Moves the goal toward the eye until nothing hides the hand or foot, so that it stays under the pointer. Where the limb is too short
    /// for that, the goal stays at the last place that it could reach, and slides along there.
    /// </summary>
    internal void Guide(Skeleton s, Limb limb)
    {
        if (!Matrix4x4.Invert(s.ToWorld[limb.ParentBone], out var toCarrier)) return;
        var point = Vector3.Transform(limb.Goal, toCarrier);
        var travel = Vector3.Distance(point, pointer);
        if (travel > 0)
        {
            pointer = point;
            toEye = Maths.Normal(Vector3.Transform(s.Reflect(eye.Position), toCarrier) - point);
            centre = ToCarrier(limb.WorkspaceCentre.Rotated(s.RotationFromRest(limb.ParentBone)));
            storedDirection = ToCarrier(limb.StoredDirection.Rotated(s.ModelRotation));
            storedPole = ToCarrier(limb.StoredPole.Rotated(s.ModelRotation));
            startsFree ??= IsInReach(start);
            if (PlaceAt(point) is { } place) (reached, goal) = (point, place);
            else SlideToward(point);
        }
        shownGoal = SwingToward(goal, travel + MetresPerFrame);
        IsTurning = shownGoal != goal;
        if (shownGoal != point) limb.Goal = Vector3.Transform(shownGoal, s.ToWorld[limb.ParentBone]);

        Vector3 ToCarrier(Vector3 direction) => Maths.Normal(Vector3.TransformNormal(direction, toCarrier));
    }

    // In an arc around the shoulder or hip, because on a straight way past it the limb would turn over.
    Vector3 SwingToward(Vector3 place, float maxMetres)
    {
        var from = shownGoal - root;
        var to = place - root;
        if (Vector3.Distance(from, to) <= maxMetres) return place;
        var swing = RotationMaths.FromToVia(centre, Maths.Normal(from), Maths.Normal(to));
        var metres = Math.Max(Vector3.Distance(from, to), Maths.RotationVector(swing).Length() * (from.Length() + to.Length()) / 2);
        var share = maxMetres / metres;
        var direction = Maths.Normal(from).Rotated(Quaternion.Slerp(Quaternion.Identity, swing, share));
        return root + direction * float.Lerp(from.Length(), to.Length(), share);
    }

    void SlideToward(Vector3 point)
    {
        for (var i = 0; i < MaxSlides && Vector3.Distance(reached, point) > SlideStep; i++)
        {
            var ahead = Maths.Normal(point - reached);
            if (!TrySlide(ahead) && !TrySlide(Aside(1)) && !TrySlide(Aside(-1))) return;

            Vector3 Aside(float side) => Maths.Normal(ahead + Vector3.Cross(ahead, toEye) * (2 * side));
        }
    }

    bool TrySlide(Vector3 direction)
    {
        if (PlaceAt(reached + direction * SlideStep) is not { } place) return false;
        reached += direction * SlideStep;
        goal = place;
        return true;
    }

    /// <summary>The place for a hand or foot that appears at that point, or null if it cannot get there.</summary>
    Vector3? PlaceAt(Vector3 point)
    {
        var way = 0f;
        var wayToGap = float.NaN;
        while (way < MaxDepth)
        {
            var next = point + toEye * way;
            if (body.IsNear(next, radii.End)) way += Step;
            else if (body.Crossing(new(next, toEye), MaxDepth) is not var (distance, isExit)) break;
            else
            {
                if (!isExit && float.IsNaN(wayToGap)) wayToGap = way;
                way += distance + Step;
            }
        }
        if (way == 0) return startsFree == false || IsInReach(point) ? point : null;
        var share = wasHidden ? Ease(point) : 1;
        if (IsInReach(point + toEye * way)) return point + toEye * way * share;
        var gap = point + toEye * wayToGap;
        if (Vector3.Distance(gap, goal) < MaxGapDistance) return gap;
        return share < 1 ? point : null;
    }

    /// <summary>Whether the limb gets there or, if it is too short, can stretch toward it, without going through the body.</summary>
    bool IsInReach(Vector3 place)
    {
        var axis = Maths.Normal(place - root);
        var distance = Math.Min(Vector3.Distance(place, root), upperLength + lowerLength);
        var along = (distance * distance + upperLength * upperLength - lowerLength * lowerLength) / (2 * distance);
        var bend = storedPole.Rotated(RotationMaths.FromToVia(centre, storedDirection, axis))
            * MathF.Sqrt(Math.Max(upperLength * upperLength - along * along, 0));
        for (var angle = 0f; angle <= MaxSwivel; angle += ReachStep)
            if (IsFree(angle) || IsFree(-angle)) return true;
        return false;

        bool IsFree(float angle) => IsOutside(axis * along + bend.Rotated(RotationMaths.AxisAngle(axis, angle)), axis * distance);
    }

    bool IsOutside(Vector3 joint, Vector3 end)
    {
        for (var share = 0f; share <= 1; share += 0.25f)
            if (body.Contains(root + Vector3.Lerp(joint, end, share))) return false;
        return true;
    }

    float Ease(Vector3 end) => Maths.SmoothStep(StayMetres, OutMetres, Vector3.Distance(end, start));

    /// <summary>Swivels the elbow or knee until as little as possible of the limb is in the body.</summary>
    internal void LiftJoint(Skeleton s, Limb limb)
    {
        if (!Matrix4x4.Invert(s.ToWorld[limb.ParentBone], out var toCarrier)) return;
        var joint = Vector3.Transform(s.Position[limb.Lower], toCarrier) - root;
        var end = Vector3.Transform(s.Position[limb.End], toCarrier) - root;
        var axis = Maths.Normal(end);
        if (axis == Vector3.Zero) return;

        // From where it was, so that the joint never leaps from one side to the other.
        var blocked = Blocked(swivel);
        var from = swivel;
        for (var step = SwivelStep; step <= 2 * MaxSwivel && blocked > 0; step += SwivelStep)
        {
            Try(from + step);
            Try(from - step);
        }
        for (var step = SwivelStep; step > SwivelPrecision; step /= 2)
            while (swivel != 0 && Relaxed(step) is var relaxed && Blocked(relaxed) <= blocked) swivel = relaxed;
        var remaining = swivel * Ease(root + end) - shownSwivel;
        var turn = Math.Clamp(remaining, -TurnPerFrame * Maths.Radians, TurnPerFrame * Maths.Radians);
        shownSwivel += turn;
        IsTurning |= turn != remaining;
        if (shownSwivel == 0) return;
        var worldAxis = Maths.Normal(s.Position[limb.End] - s.Position[limb.Upper]);
        var rotation = RotationMaths.AxisAngle(worldAxis, shownSwivel);
        s.SetWorldRotation(limb.Upper, rotation * s.Rotation[limb.Upper]);
        TwoBoneSolver.UpdateFrom(s, limb, limb.Upper);

        void Try(float angle)
        {
            if (Math.Abs(angle) > MaxSwivel || Blocked(angle) is var count && count >= blocked) return;
            blocked = count;
            swivel = angle;
        }

        float Relaxed(float step) => Math.Abs(swivel) <= step ? 0 : swivel - MathF.CopySign(step, swivel);

        // Counts points of the limb that are in the body.
        int Blocked(float angle)
        {
            var swivelled = joint.Rotated(RotationMaths.AxisAngle(axis, angle));
            var count = body.Contains(root + swivelled * MiddleOfUpper) ? 1 : 0;
            for (var share = 0f; share < 0.8f; share += 0.25f)
            {
                var point = root + Vector3.Lerp(swivelled, end, share);
                if (body.IsNear(point, float.Lerp(radii.Joint, radii.End, share)) || body.Contains(point)) count++;
            }
            return count;
        }
    }

    /// <summary>
    /// Turns a hand that has come to the body so that its palm lies there. One that was there before keeps its rotation for a while.
    /// </summary>
    internal Quaternion Lay(Skeleton s, Limb arm, Quaternion hand)
    {
        if (openPalm is not { } palm) return hand;
        var straight = s.Rotation[arm.End];
        var wanted = straight.Inverse() * Laid(s, arm, hand, palm);
        var bend = shownBend ?? wanted;
        var angle = Maths.Angle(bend, wanted);
        IsTurning |= angle > TurnPerFrame;
        bend = angle > TurnPerFrame ? Quaternion.Slerp(bend, wanted, TurnPerFrame / angle) : wanted;
        shownBend = bend;
        return straight * bend;
    }

    Quaternion Laid(Skeleton s, Limb arm, Quaternion hand, Quaternion palm)
    {
        if (!Matrix4x4.Invert(s.ToWorld[arm.ParentBone], out var toCarrier)) return hand;
        var wrist = Vector3.Transform(s.Position[arm.End], toCarrier);
        var share = 1 - Maths.SmoothStep(Resting, Free, body.DistanceTo(wrist, Free));
        if (startDistance < Free) share *= Maths.SmoothStep(OutMetres, 2 * OutMetres, Vector3.Distance(wrist, start));
        if (share == 0) return hand;
        var forearm = Maths.Normal(s.Position[arm.End] - s.Position[arm.Lower]);
        var middle = wrist + Maths.Normal(Vector3.TransformNormal(forearm, toCarrier)) * PalmRadius;
        var normal = Maths.Normal(Vector3.TransformNormal(body.NormalNear(middle, Free), s.ToWorld[arm.ParentBone]));
        if (normal == Vector3.Zero) return hand;
        // The forearm may point straight into the body.
        var along = forearm + Vector3.UnitZ.Rotated(hand * palm) / 10;
        var laid = Maths.Look(along.ProjectOnPlane(normal), normal) * palm.Inverse();
        return RotationMaths.Blend(hand, Wrist.GiveWay(s, arm, laid), share);
    }
}
