using System.Numerics;
using Tovix.Platform;
using static Tovix.Platform.HumanBone;

namespace RuruzAdi;

/// <summary>Landmarks are relative to the hips and say nothing about height, so the figure is set down on its lowest part.</summary>
static class Grounding
{
    /// <summary>How much higher the hip joint of somebody who sits on the ground is than the ankle, in lengths of the thigh.</summary>
    public const float SeatAboveFoot = 0.14f;

    /// <summary>
    /// Points between two joints or beyond the second one, and how far each is above the floor when that part of the body rests on it, in
    /// lengths of the thigh.
    /// </summary>
    static readonly (HumanBone Left, HumanBone LeftEnd, float Share, float Clearance)[] Supports =
    [
        (LeftFoot, LeftFoot, 0, 0.12f),
        (LeftFoot, LeftToes, 1, 0.05f),
        (LeftFoot, LeftToes, 2, -0.075f),   // the tips, which have no joint
        (LeftLowerLeg, LeftLowerLeg, 0, 0.12f),
        (LeftUpperLeg, LeftUpperLeg, 0, 0.22f),
        (LeftUpperLeg, RightUpperLeg, 0.5f, 0.3f),   // the seat, whether somebody sits upright, leans back or lies on the back
        (LeftUpperArm, LeftUpperArm, 0, 0.15f),
        (LeftLowerArm, LeftLowerArm, 0, 0.09f),
        (Head, Head, 0, 0.2f),
    ];

    static readonly (HumanBone Left, HumanBone LeftEnd, float Share, float Clearance)[] Hands =
    [
        (LeftHand, LeftHand, 0, 0.06f),
        (LeftHand, LeftIndexDistal, 1.1f, 0.03f),
        (LeftHand, LeftMiddleDistal, 1.1f, 0.03f),
        (LeftHand, LeftRingDistal, 1.1f, 0.03f),
        (LeftHand, LeftLittleDistal, 1.1f, 0.03f),
    ];

    /// <summary>Moves the hips along the figure's own vertical axis until it touches the plane of its origin.</summary>
    /// <param name="onHands">False if the arms give way when hands come to the ground.</param>
    public static void SetDown(Humanoid figure, bool onHands)
    {
        if (figure.Bone(LeftUpperLeg) is not { } hip || figure.Bone(LeftLowerLeg) is not { } knee) return;
        var thigh = Vector3.Distance(hip.Position, knee.Position);
        var lowest = Lowest(figure, Supports, thigh);
        if (onHands) lowest = Math.Min(lowest, Lowest(figure, Hands, thigh));
        figure.Bone(Hips)!.Position -= figure.Transform.Up * lowest;
    }

    static float Lowest(Humanoid figure, (HumanBone Left, HumanBone LeftEnd, float Share, float Clearance)[] supports, float thigh)
    {
        var lowest = float.PositiveInfinity;
        foreach (var (left, leftEnd, share, clearance) in supports)
        {
            var height = Math.Min(Height(left, leftEnd, share), Height(left.Mirrored(), leftEnd.Mirrored(), share));
            lowest = Math.Min(lowest, height - clearance * thigh);
        }
        return lowest;

        float Height(HumanBone from, HumanBone to, float share) => figure.Bone(from) is { } start && figure.Bone(to) is { } end
            ? Vector3.Dot(Vector3.Lerp(start.Position, end.Position, share) - figure.Transform.Position, figure.Transform.Up)
            : float.PositiveInfinity;
    }
}
