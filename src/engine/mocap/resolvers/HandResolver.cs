using System.Numerics;
using Tovix.Platform;
using static RuruzAdi.Groups;

namespace RuruzAdi;

/// <summary>Converts the landmarks of one hand to joint rotations. It has no state and may run on any thread.</summary>
public static class HandResolver
{
    public enum HandType { Left, Right }

    /// <param name="idx">The index of the hand point.</param>
    /// <param name="angle">Euler angles in degrees.</param>
    public readonly record struct FingerAngle(int idx, Vector3 angle);

    const int AngleSlots = 20;
    const float BendGain = 1.1f;
    const float MaxSpreadDegrees = 25;

    /// <summary>The first and last hand point of each finger, starting with the thumb.</summary>
    public static readonly (int First, int Last)[] Fingers = [(1, 4), (5, 8), (9, 12), (13, 16), (17, 20)];

    public static HandRotation SolveLeftHand(HandPoints points) => Solve(points, HandType.Left);
    public static HandRotation SolveRightHand(HandPoints points) => Solve(points, HandType.Right);

    static HandRotation Solve(HandPoints points, HandType side)
    {
        var hand = SetGlobalOrigin(points);
        var angles = FingerAngles(hand, side);
        var palmNormal = Maths.Normal(Vector3.Cross(hand.IndexFingerMCP, hand.PinkyMCP));
        var wrist = Maths.Look(palmNormal, -hand.MiddleFingerMCP) * Maths.FromEuler(new(0, 90, side == HandType.Left ? -90 : 90));
        angles.Add(new(0, Maths.ToEuler(wrist)));
        return ConvertData(angles);
    }

    /// <summary>Returns a copy with the wrist at the origin.</summary>
    public static HandPoints SetGlobalOrigin(HandPoints points)
    {
        var centred = new HandPoints();
        for (var i = 0; i < HandPoints.Length; i++) centred.Data[i] = points.Data[i] - points.Wrist;
        return centred;
    }

    /// <summary>The angles of all joints that are bent or spread. The wrist must be at the origin.</summary>
    public static List<FingerAngle> FingerAngles(HandPoints? hand, HandType side)
    {
        if (hand == null) return [];
        var bends = GetXAngles(hand);
        var spreads = GetZAngles(hand);
        var angles = new List<FingerAngle>();
        for (var i = 0; i < AngleSlots; i++)
        {
            if (bends[i] == 0 && spreads[i] == 0) continue;
            var left = i <= Fingers[0].Last ? LeftThumbAngle(i, bends[i] * BendGain) : LeftFingerAngle(bends[i] * BendGain, spreads[i]);
            angles.Add(new(i, side == HandType.Left ? left : -left));
        }
        return angles;
    }

    static Vector3 LeftThumbAngle(int index, float bend) => new(0, (index == Fingers[0].First ? 25 : 0) - bend * BendGain, 10);

    // Fingers come together as they close.
    static Vector3 LeftFingerAngle(float bend, float spread)
    {
        bend = Math.Clamp(bend, -10, 110);
        if (bend > 45) spread = Math.Max(float.Lerp(spread, 0, Math.Min((bend - 45) / 45, 1)), 0);
        return new(0, spread, bend);
    }

    public static HandRotation ConvertData(List<FingerAngle> angles)
    {
        var rotations = new HandRotation();
        foreach (var (index, angle) in angles) rotations[index] = Maths.FromEuler(angle);
        return rotations;
    }

    /// <summary>The bend in degrees by hand point. A finger's total is shared evenly among its joints, which hides noise.</summary>
    public static float[] GetXAngles(HandPoints hand)
    {
        var bends = new float[AngleSlots];
        foreach (var (first, last) in Fingers)
        {
            Vector3[] plane = [hand.Wrist, hand.Data[first], hand.Data[last]];
            Vector3[] finger = [hand.Wrist, .. hand.Data[first..(last + 1)]];
            var flattened = Array.ConvertAll(finger, point => HandResolverUtil.ProjectVecOnPlane(plane, point));
            bends.AsSpan(first..last).Fill(HandResolverUtil.JointAngles(flattened).Average());
        }
        return bends;
    }

    /// <summary>The sideways spread in degrees by hand point. Only the four knuckles have one.</summary>
    public static float[] GetZAngles(HandPoints hand)
    {
        var spreads = new float[AngleSlots];
        foreach (var (first, last) in Fingers.AsSpan(1))
        {
            var knuckle = HandResolverUtil.ProjectPointOnVector(hand.Data[first], hand.IndexFingerMCP, hand.PinkyMCP);
            var middleJoint = hand.Data[last - 2];
            var plane = HandResolverUtil.CreatePlaneAroundVector(
                hand.PinkyMCP - hand.IndexFingerMCP, knuckle, hand.IndexFingerMCP - hand.ThumbCMC);
            var distance = Plane.DotCoordinate(plane, middleJoint);
            var angle = Maths.Angle(middleJoint - plane.Normal * distance - knuckle, middleJoint - knuckle);
            spreads[first] = Math.Clamp(distance < 0 ? -angle : angle, -MaxSpreadDegrees, MaxSpreadDegrees);
        }
        return spreads;
    }
}
