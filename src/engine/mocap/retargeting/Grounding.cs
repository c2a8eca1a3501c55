using System.Numerics;
using Tovix.Platform;
using static Tovix.Platform.HumanBone;

namespace RuruzAdi;

/// <summary>Landmarks are relative to the hips and say nothing about height, so the figure is set down on its lowest joint.</summary>
static class Grounding
{
    /// <summary>How much higher the hip joint of somebody who sits on the ground is than the ankle, in lengths of the thigh.</summary>
    public const float SeatAboveFoot = 0.1f;

    /// <summary>How far each joint is above the floor when that part of the body rests on it, in lengths of the thigh.</summary>
    static readonly (HumanBone Left, float Clearance)[] Supports =
    [
        (LeftToes, 0.05f),
        (LeftFoot, 0.12f),
        (LeftLowerLeg, 0.12f),
        (LeftUpperLeg, 0.22f),
        (LeftUpperArm, 0.15f),
        (LeftLowerArm, 0.09f),
        (Head, 0.2f),
    ];

    const float TipAboveLine = 0.075f;   // of the toes, above the line from the foot to their joint, in lengths of the thigh

    /// <summary>Moves the hips along the figure's own vertical axis until it touches the plane of its origin.</summary>
    /// <param name="canLower">False if it may only rise, as when hands already rest on the ground.</param>
    public static void SetDown(Humanoid figure, bool canLower = true)
    {
        if (figure.Bone(LeftUpperLeg) is not { } hip || figure.Bone(LeftLowerLeg) is not { } knee) return;
        var thigh = Vector3.Distance(hip.Position, knee.Position);
        var lowest = float.PositiveInfinity;
        foreach (var (left, clearance) in Supports)
            lowest = Math.Min(lowest, Math.Min(Height(figure, left), Height(figure, left.Mirrored())) - clearance * thigh);
        lowest = Math.Min(lowest, Math.Min(ToeTip(LeftFoot, LeftToes), ToeTip(RightFoot, RightToes)) + TipAboveLine * thigh);
        if (!canLower) lowest = Math.Min(0, lowest);
        figure.Bone(Hips)!.Position -= figure.Transform.Up * lowest;

        // Tips have no joint, but are about as far from the toes' joint as that is from the foot.
        float ToeTip(HumanBone foot, HumanBone toes) =>
            figure.Bone(toes) == null ? float.PositiveInfinity : 2 * Height(figure, toes) - Height(figure, foot);
    }

    static float Height(Humanoid figure, HumanBone bone) => figure.Bone(bone) is { } joint
        ? Vector3.Dot(joint.Position - figure.Transform.Position, figure.Transform.Up)
        : float.PositiveInfinity;
}
