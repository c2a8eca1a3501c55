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

    // A limb that is within or behind the body when the drag begins comes out between these distances. So it can be corrected there.
    const float StayMetres = 0.03f;
    const float OutMetres = 0.13f;

    readonly SolidSurface body;
    readonly Transform carrier;
    // Looks along the fingers, with the back of the hand up, in the space of the hand. Null for a fist, which may hold something.
    readonly Quaternion? openPalm;
    readonly Vector3 start;
    readonly bool wasHidden;
    readonly float startDistance;
    readonly (float Joint, float End) radii;

    public LimbRest(Humanoid figure, End end, Vector3 eye)
    {
        var isLeft = end is End.LeftHand or End.LeftFoot;
        var isArm = end is End.LeftHand or End.RightHand;
        var tip = Bone(isArm ? HumanBone.LeftHand : HumanBone.LeftFoot)!;
        var upper = Bone(isArm ? HumanBone.LeftUpperArm : HumanBone.LeftUpperLeg) ?? tip;
        var otherLeg = figure.Bone(isLeft ? HumanBone.RightUpperLeg : HumanBone.LeftUpperLeg);
        carrier = upper.Parent!;
        body = SurfaceOf(figure.Object, IsObstacle, carrier.WorldToLocal);
        openPalm = isArm ? OpenPalm(tip, isLeft, Bone) : null;
        start = carrier.ToLocal(tip.Position);
        wasHidden = body.Crossing(new(start, Maths.Normal(carrier.ToLocal(eye) - start)), MaxDepth) != null;
        startDistance = body.Contains(start) ? 0 : body.DistanceTo(start, Free);
        radii = isArm ? armRadii : legRadii;
        radii.End = Math.Min(radii.End, startDistance);

        Transform? Bone(HumanBone left) => figure.Bone(isLeft ? left : left.Mirrored());

        bool IsObstacle(Transform bone) => isArm ? !bone.IsWithin(upper) : otherLeg != null && bone.IsWithin(otherLeg);
    }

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

    /// <summary>Moves the hand or foot toward the eye until nothing hides it, so that it stays under the pointer.</summary>
    public Vector3 Before(Vector3 end, Vector3 eye)
    {
        var point = carrier.ToLocal(end);
        var toEye = Maths.Normal(carrier.ToLocal(eye) - point);
        var way = 0f;
        while (way < MaxDepth)
        {
            var next = point + toEye * way;
            if (body.Crossing(new(next, toEye), MaxDepth) is var (distance, _)) way += distance + Step;
            else if (body.IsNear(next, radii.End)) way += Step;
            else break;
        }
        if (way == 0) return end;
        return carrier.ToWorld(point + toEye * way * (wasHidden ? Ease(point) : 1));
    }

    float Ease(Vector3 end) => Maths.SmoothStep(StayMetres, OutMetres, Vector3.Distance(end, start));

    /// <summary>Swivels the elbow or knee until the limb is out of the body.</summary>
    internal void LiftJoint(Skeleton s, Limb limb)
    {
        if (!Matrix4x4.Invert(s.ToWorld[limb.ParentBone], out var toCarrier)) return;
        var root = Vector3.Transform(s.Position[limb.Upper], toCarrier);
        var joint = Vector3.Transform(s.Position[limb.Lower], toCarrier) - root;
        var end = Vector3.Transform(s.Position[limb.End], toCarrier) - root;
        var axis = Maths.Normal(end);
        if (axis == Vector3.Zero || FreeSwivel() is not (not 0 and var angle)) return;
        var swivel = RotationMaths.AxisAngle(Maths.Normal(s.Position[limb.End] - s.Position[limb.Upper]), angle * Ease(root + end));
        s.SetWorldRotation(limb.Upper, swivel * s.Rotation[limb.Upper]);
        TwoBoneSolver.UpdateFrom(s, limb, limb.Upper);

        float FreeSwivel()
        {
            if (IsFree(0)) return 0;
            for (var free = SwivelStep; free <= MaxSwivel; free += SwivelStep)
            {
                if (IsFree(free)) return Smallest(free, 1);
                if (IsFree(-free)) return Smallest(free, -1);
            }
            return 0;
        }

        float Smallest(float free, int side)
        {
            for (var step = SwivelStep / 2; step > SwivelPrecision; step /= 2)
                if (IsFree(side * (free - step))) free -= step;
            return side * free;
        }

        bool IsFree(float angle)
        {
            var swivelled = joint.Rotated(RotationMaths.AxisAngle(axis, angle));
            if (body.Contains(root + swivelled * MiddleOfUpper)) return false;
            for (var share = 0f; share < 0.8f; share += 0.25f)
            {
                var point = root + Vector3.Lerp(swivelled, end, share);
                if (body.IsNear(point, float.Lerp(radii.Joint, radii.End, share)) || body.Contains(point)) return false;
            }
            return true;
        }
    }

    /// <summary>Turns a hand that has come to the body so that its palm lies there. One that was there before keeps its rotation.</summary>
    internal Quaternion Lay(Skeleton s, Limb arm, Quaternion hand)
    {
        if (startDistance < Free || openPalm is not { } palm) return hand;
        if (!Matrix4x4.Invert(s.ToWorld[arm.ParentBone], out var toCarrier)) return hand;
        var wrist = Vector3.Transform(s.Position[arm.End], toCarrier);
        var share = 1 - Maths.SmoothStep(Resting, Free, body.DistanceTo(wrist, Free));
        if (share == 0) return hand;
        var forearm = Maths.Normal(s.Position[arm.End] - s.Position[arm.Lower]);
        var middle = wrist + Maths.Normal(Vector3.TransformNormal(forearm, toCarrier)) * PalmRadius;
        var normal = Maths.Normal(Vector3.TransformNormal(body.NormalNear(middle, Free), s.ToWorld[arm.ParentBone]));
        // The forearm may point straight into the body.
        var along = forearm + Vector3.UnitZ.Rotated(hand * palm) / 10;
        if (normal == Vector3.Zero) return hand;
        return RotationMaths.Blend(hand, Maths.Look(along.ProjectOnPlane(normal), normal) * palm.Inverse(), share);
    }
}
