using System.Numerics;

namespace Tovix.Platform;

/// <summary>The range of a wrist. A hand keeps its direction while its arm moves, but only as far as a wrist can bend.</summary>
static class Wrist
{
    const float MaxFlexion = 60 * Maths.Radians;   // toward the palm or the back of the hand
    const float MaxDeviation = 30 * Maths.Radians;   // toward the thumb or the little finger
    const float MaxRoll = 95 * Maths.Radians;   // of the forearm and the hand together

    // A wrist that merely stopped at its limit would look strained, so it relaxes over this many more degrees.
    const float RelaxDegrees = 40;

    // Near half a turn there is no shorter way round, and holding on would flip the hand from one side to the other.
    const float LetGoFromDegrees = 120;
    const float LetGoByDegrees = 175;

    const int SearchSteps = 16;

    /// <summary>
    /// Returns the world rotation of a hand that tries to keep <paramref name="wanted"/>. The arm must be solved already, with the hand
    /// carried along.
    /// </summary>
    public static Quaternion GiveWay(Skeleton s, Limb arm, Quaternion wanted)
    {
        var carried = s.Rotation[arm.End];
        var allowed = Math.Max(1, Strain(s, arm, carried));   // a pose may start beyond the limits
        var reachable = Strain(s, arm, wanted) <= allowed ? 1 : ReachableFraction(s, arm, wanted, allowed);
        var angle = Maths.Angle(carried, wanted);
        var effort = Fade(angle * (1 - reachable), 0, RelaxDegrees) * Fade(angle, LetGoFromDegrees, LetGoByDegrees);
        return RotationMaths.Blend(carried, wanted, reachable * effort);
    }

    static float ReachableFraction(Skeleton s, Limb arm, Quaternion wanted, float allowed)
    {
        var fraction = 0f;
        for (var i = 1; i <= SearchSteps; i++)
        {
            var next = fraction + 1f / (1 << i);
            if (Strain(s, arm, Quaternion.Slerp(s.Rotation[arm.End], wanted, next)) <= allowed) fraction = next;
        }
        return fraction;
    }

    /// <summary>Returns 0 for a straight wrist and 1 at the edge of its range.</summary>
    static float Strain(Skeleton s, Limb arm, Quaternion hand)
    {
        // In the T-pose the arm lies along X with the palm down.
        var forearm = s.RotationFromRest(arm.Lower);
        var (_, forearmRoll) = RotationMaths.SwingTwist(s.RotationFromRest(arm.Upper).Inverse() * forearm, Vector3.UnitX);
        var (swing, handRoll) = RotationMaths.SwingTwist(forearm.Inverse() * hand * s.Rest[arm.End].Inverse(), Vector3.UnitX);
        var bend = Maths.RotationVector(swing).Rotated(handRoll.Inverse());
        var roll = Maths.RotationVector(forearmRoll * handRoll).Length();
        return Math.Max(roll / MaxRoll, new Vector2(bend.Z / MaxFlexion, bend.Y / MaxDeviation).Length());
    }

    static float Fade(float value, float from, float to) => 1 - Maths.SmoothStep(from, to, value);
}
