using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Lets a dragged hand rest on the body instead of sinking in: on the figure's surface without that arm, as it was when the drag began.
/// Everything here is in the space of the shoulder, which may move with the trunk and does not depend on the figure's size.
/// </summary>
public sealed class HandRest
{
    const int Lod = 1;   // a quarter of the triangles, which spares the start of a drag most of the work
    const float WristRadius = 0.028f;
    const float ElbowRadius = 0.035f;
    const float MaxDepth = 0.7f;
    const float Step = 0.002f;

    // The palm lies on what is nearer to the wrist than the first distance, and ignores what is farther away than the second one.
    const float Resting = 0.04f;
    const float Free = 0.09f;
    const float PalmRadius = 0.035f;
    const float FistDegrees = 45;

    const float MiddleOfUpperArm = 0.7f;   // What is nearer to the shoulder always touches the trunk.
    const float MaxSwivel = 120 * Maths.Radians;
    const float SwivelStep = 12 * Maths.Radians;
    const float SwivelPrecision = 0.4f * Maths.Radians;

    // An arm that is within or behind the body when the drag begins comes out between these distances. So it can be corrected there.
    const float StayMetres = 0.03f;
    const float OutMetres = 0.13f;

    readonly SolidSurface body;
    readonly Transform shoulder;
    // Looks along the fingers, with the back of the hand up, in the space of the hand. Null for a fist, which may hold something.
    readonly Quaternion? openPalm;
    readonly Vector3 start;
    readonly bool wasHidden;
    readonly float startDistance;
    readonly float wristRadius;

    public HandRest(Humanoid figure, bool isLeft, Vector3 eye)
    {
        Transform? Bone(HumanBone left) => figure.Bone(isLeft ? left : left.Mirrored());

        var wrist = Bone(HumanBone.LeftHand)!;
        var arm = Bone(HumanBone.LeftUpperArm) ?? wrist;
        shoulder = arm.Parent!;
        body = SurfaceWithout(arm, figure.Object, shoulder.WorldToLocal);
        openPalm = OpenPalm(wrist, isLeft, Bone);
        start = shoulder.ToLocal(wrist.Position);
        wasHidden = body.Crossing(new(start, Maths.Normal(shoulder.ToLocal(eye) - start)), MaxDepth) != null;
        startDistance = body.Contains(start) ? 0 : body.DistanceTo(start, Free);
        wristRadius = Math.Min(WristRadius, startDistance);
    }

    static SolidSurface SurfaceWithout(Transform arm, SceneObject figure, Matrix4x4 fromWorld)
    {
        var positions = new List<Vector3>();
        var indices = new List<int>();
        var twists = figure.Below<Twists>();
        foreach (var skin in figure.AllBelow<SkinnedRenderer>())
        {
            if (skin is not { IsOn: true, Posed: { } posed, Mesh.Skin: { } weights }) continue;
            var isArm = Array.ConvertAll(skin.Bones, bone => (twists?.JointOf(bone) ?? bone).IsWithin(arm));
            var first = positions.Count;
            foreach (var position in posed.Positions) positions.Add(Vector3.Transform(position, fromWorld));
            foreach (var part in posed.Parts.Where(static p => p.Topology == Topology.Triangles))
            {
                var corners = part.Lods.Length > Lod ? part.Lods[Lod] : part.Indices;
                for (var i = 0; i < corners.Length; i++)
                    if (!isArm[weights.Bones[corners[i / 3 * 3] * 4]]) indices.Add(first + corners[i]);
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

    /// <summary>Moves the wrist toward the eye until nothing hides it, so that it stays under the pointer.</summary>
    public Vector3 Before(Vector3 wrist, Vector3 eye)
    {
        var point = shoulder.ToLocal(wrist);
        var toEye = Maths.Normal(shoulder.ToLocal(eye) - point);
        var way = 0f;
        while (way < MaxDepth)
        {
            var next = point + toEye * way;
            if (body.Crossing(new(next, toEye), MaxDepth) is var (distance, _)) way += distance + Step;
            else if (body.IsNear(next, wristRadius)) way += Step;
            else break;
        }
        if (way == 0) return wrist;
        return shoulder.ToWorld(point + toEye * way * (wasHidden ? Ease(point) : 1));
    }

    float Ease(Vector3 wrist) => Maths.SmoothStep(StayMetres, OutMetres, Vector3.Distance(wrist, start));

    /// <summary>Swivels the elbow about the line from the shoulder to the wrist until the arm is out of the body.</summary>
    internal void LiftElbow(Skeleton s, Limb arm)
    {
        if (!Matrix4x4.Invert(s.ToWorld[arm.ParentBone], out var toShoulder)) return;
        var root = Vector3.Transform(s.Position[arm.Upper], toShoulder);
        var elbow = Vector3.Transform(s.Position[arm.Lower], toShoulder) - root;
        var wrist = Vector3.Transform(s.Position[arm.End], toShoulder) - root;
        var axis = Maths.Normal(wrist);
        if (axis == Vector3.Zero || FreeSwivel() is not (not 0 and var angle)) return;
        var swivel = RotationMaths.AxisAngle(Maths.Normal(s.Position[arm.End] - s.Position[arm.Upper]), angle * Ease(root + wrist));
        s.SetWorldRotation(arm.Upper, swivel * s.Rotation[arm.Upper]);
        TwoBoneSolver.UpdateFrom(s, arm, arm.Upper);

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
            var joint = elbow.Rotated(RotationMaths.AxisAngle(axis, angle));
            if (body.Contains(root + joint * MiddleOfUpperArm)) return false;
            for (var share = 0f; share < 0.8f; share += 0.25f)
            {
                var point = root + Vector3.Lerp(joint, wrist, share);
                if (body.IsNear(point, float.Lerp(ElbowRadius, wristRadius, share)) || body.Contains(point)) return false;
            }
            return true;
        }
    }

    /// <summary>Turns a hand that has come to the body so that its palm lies there. One that was there before keeps its rotation.</summary>
    internal Quaternion Lay(Skeleton s, Limb arm, Quaternion hand)
    {
        if (startDistance < Free || openPalm is not { } palm) return hand;
        if (!Matrix4x4.Invert(s.ToWorld[arm.ParentBone], out var toShoulder)) return hand;
        var wrist = Vector3.Transform(s.Position[arm.End], toShoulder);
        var share = 1 - Maths.SmoothStep(Resting, Free, body.DistanceTo(wrist, Free));
        if (share == 0) return hand;
        var forearm = Maths.Normal(s.Position[arm.End] - s.Position[arm.Lower]);
        var middle = wrist + Maths.Normal(Vector3.TransformNormal(forearm, toShoulder)) * PalmRadius;
        var normal = Maths.Normal(Vector3.TransformNormal(body.NormalNear(middle, Free), s.ToWorld[arm.ParentBone]));
        // The forearm may point straight into the body.
        var along = forearm + Vector3.UnitZ.Rotated(hand * palm) / 10;
        if (normal == Vector3.Zero) return hand;
        return RotationMaths.Blend(hand, Maths.Look(along.ProjectOnPlane(normal), normal) * palm.Inverse(), share);
    }
}
