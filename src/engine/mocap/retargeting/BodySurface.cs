using System.Numerics;
using Tovix.Platform;
using static Tovix.Platform.HumanBone;

namespace RuruzAdi;

/// <summary>
/// What hands rest on besides the head: the legs, the trunk and the ground. In lengths of the thigh, people are much alike in thickness.
/// </summary>
static class BodySurface
{
    // In metres, from the joints to the skin.
    const float WristThickness = 0.025f;
    const float FingerThickness = 0.015f;

    const int Passes = 3;   // The way out of one part may lead into another.
    const float StraightIntoSurface = 0.1f;
    const float StraightPerDepth = 5;

    /// <summary>Round parts between two joints, with the radius at each.</summary>
    static readonly (HumanBone Left, HumanBone LeftEnd, float Radius, float EndRadius)[] Parts =
    [
        (LeftUpperLeg, LeftLowerLeg, 0.27f, 0.16f),
        (LeftLowerLeg, LeftFoot, 0.14f, 0.1f),
        (LeftUpperLeg, UpperChest, 0.2f, 0.27f),
    ];

    /// <summary>What must not sink in if the hand turns about the first joint, and how far it reaches beyond the second one.</summary>
    static readonly (HumanBone LeftPivot, HumanBone LeftJoint, float Reach)[] Levers =
    [
        (LeftHand, LeftMiddleProximal, 1),
        (LeftMiddleProximal, LeftLittleProximal, 1.3f),
        (LeftMiddleProximal, LeftIndexProximal, 1.5f),
        (LeftHand, LeftMiddleDistal, 1.2f),
    ];

    /// <summary>The way of a wrist out of the body or the ground.</summary>
    public static Vector3 WayOut(Humanoid figure, Bounds head, Vector3 wrist) => WayOut(figure, head, wrist, WristThickness);

    /// <summary>Bends and rolls a hand until it lies on what it would sink into.</summary>
    public static void Lay(Humanoid figure, Bounds head, bool isLeft)
    {
        if (Joint(LeftHand) is not { } wrist) return;
        for (var pass = 0; pass < Passes; pass++)
        {
            foreach (var (leftPivot, leftJoint, reach) in Levers)
            {
                if (Joint(leftPivot) is not { } pivot || Joint(leftJoint) is not { } joint) continue;
                var lever = (joint.Position - pivot.Position) * reach;
                var way = WayOut(figure, head, pivot.Position + lever, FingerThickness);
                if (way == default) continue;
                var normal = Maths.Normal(way);
                var height = Math.Min(Vector3.Dot(lever + way, normal), lever.Length());
                // Fingers that point straight into the surface bend towards the back of the hand.
                var along = lever + BackOfHand() * Math.Min(way.Length() * StraightPerDepth, StraightIntoSurface);
                along = Maths.Normal(along - normal * Vector3.Dot(along, normal)) * MathF.Sqrt(lever.LengthSquared() - height * height);
                wrist.Rotation = Quaternion.Normalize(Maths.FromTo(lever, along + normal * height) * wrist.Rotation);
            }
        }

        Transform? Joint(HumanBone left) => figure.Bone(isLeft ? left : left.Mirrored());

        Vector3 BackOfHand() =>
            Joint(LeftMiddleProximal) is { } middle && Joint(LeftIndexProximal) is { } index && Joint(LeftLittleProximal) is { } little
                ? Maths.Normal(Vector3.Cross(middle.Position - wrist.Position, index.Position - little.Position)) * (isLeft ? 1 : -1)
                : default;
    }

    static Vector3 WayOut(Humanoid figure, Bounds head, Vector3 start, float distance)
    {
        if (figure.Bone(LeftUpperLeg) is not { } hip || figure.Bone(LeftLowerLeg) is not { } knee) return default;
        var thigh = Vector3.Distance(hip.Position, knee.Position);
        var point = start;
        for (var pass = 0; pass < Passes; pass++)
        {
            foreach (var (left, leftEnd, radius, endRadius) in Parts)
            {
                point += WayOutOf(figure.Bone(left), figure.Bone(leftEnd), radius, endRadius);
                point += WayOutOf(figure.Bone(left.Mirrored()), figure.Bone(leftEnd.Mirrored()), radius, endRadius);
            }
            var skull = figure.Bone(Head)!;
            var fromMiddle = skull.ToLocal(point) - head.Center;
            var share = (fromMiddle / (head.Extents + new Vector3(distance))).Length();
            if (share < 1) point = skull.ToWorld(head.Center + fromMiddle / share);
        }
        var up = figure.Transform.Up;
        point += up * Math.Max(0, distance - Vector3.Dot(point - figure.Transform.Position, up));
        return point - start;

        Vector3 WayOutOf(Transform? from, Transform? to, float radius, float endRadius)
        {
            if (from == null || to == null) return default;
            var axis = to.Position - from.Position;
            var share = Math.Clamp(Vector3.Dot(point - from.Position, axis) / axis.LengthSquared(), 0, 1);
            var away = point - from.Position - axis * share;
            var depth = float.Lerp(radius, endRadius, share) * thigh + distance - away.Length();
            return Maths.Normal(away) * Math.Max(0, depth);
        }
    }
}
