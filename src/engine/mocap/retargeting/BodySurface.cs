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
    const float NearWrist = 0.07f;

    const int Passes = 3;   // The way out of one part may lead into another.
    const float StraightIntoSurface = 0.1f;
    const float StraightPerDepth = 5;
    const float MaxRollDegrees = 60;

    /// <summary>Round parts between two joints, with the radius at each.</summary>
    static readonly (HumanBone Left, HumanBone LeftEnd, float Radius, float EndRadius)[] Parts =
    [
        (LeftUpperLeg, LeftLowerLeg, 0.27f, 0.2f),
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
        (LeftHand, LeftIndexDistal, 1.2f),
        (LeftHand, LeftLittleDistal, 1.2f),
    ];

    /// <summary>The way of a wrist out of the body or the ground.</summary>
    public static Vector3 WayOut(Humanoid figure, Bounds head, Vector3 wrist) => WayOut(figure, head, wrist, WristThickness);

    /// <summary>Whether a wrist is about as near to the body or the ground as if the hand rested there.</summary>
    public static bool IsNear(Humanoid figure, Bounds head, Vector3 wrist) => WayOut(figure, head, wrist, NearWrist) != default;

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

        Vector3 BackOfHand() => BodySurface.BackOfHand(figure, isLeft);
    }

    /// <summary>Turns a hand as if its palm lay on a surface.</summary>
    /// <param name="normal">Points out of the surface.</param>
    /// <param name="share">0 leaves the hand as it is.</param>
    public static void Flatten(Humanoid figure, bool isLeft, Vector3 normal, float share)
    {
        if (figure.Bone(isLeft ? LeftHand : RightHand) is not { } wrist
            || figure.Bone(isLeft ? LeftMiddleProximal : RightMiddleProximal) is not { } knuckle) return;
        var fingers = knuckle.Position - wrist.Position;
        var flat = fingers - normal * Vector3.Dot(fingers, normal) * share;
        wrist.Rotation = Quaternion.Normalize(Maths.FromTo(fingers, flat) * wrist.Rotation);
        var roll = Math.Clamp(PoseViewHelper.TwistDegrees(flat, BackOfHand(figure, isLeft), normal), -MaxRollDegrees, MaxRollDegrees);
        wrist.Rotation = Quaternion.Normalize(Maths.AngleAxis(roll * share, flat) * wrist.Rotation);
    }

    static Vector3 BackOfHand(Humanoid figure, bool isLeft)
    {
        return Position(LeftHand) is { } wrist && Position(LeftMiddleProximal) is { } middle
            && Position(LeftIndexProximal) is { } index && Position(LeftLittleProximal) is { } little
            ? Maths.Normal(Vector3.Cross(middle - wrist, index - little)) * (isLeft ? 1 : -1)
            : default;

        Vector3? Position(HumanBone left) => figure.Bone(isLeft ? left : left.Mirrored())?.Position;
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
