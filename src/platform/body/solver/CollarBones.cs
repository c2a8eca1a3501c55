using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Raises the collar bone with the arm, so that the shoulder of a lifted hand comes toward the ear, and lowers it again. It never pulls a
/// shoulder below its rest position.
/// </summary>
static class CollarBones
{
    const float FreeAngle = 30 * Maths.Radians;   // The arm rises this far without the shoulder.
    const float Share = 0.3f;   // of the further way

    /// <summary>Call this before the arm is brought to its goal, while it is still as it was.</summary>
    public static void Follow(Skeleton s, Limb arm, float weight)
    {
        if (arm.CollarBone < 0) return;
        var chest = s.RotationFromRest(s.Parent[arm.CollarBone]);
        var up = Vector3.UnitY.Rotated(chest);
        var outward = Vector3.UnitX.Rotated(s.RotationFromRest(arm.CollarBone)) * arm.Side;
        var raised = MathF.Asin(Math.Clamp(Vector3.Dot(outward, up), -1, 1));
        var change = (ShareOf(s, arm, arm.Goal, up) - ShareOf(s, arm, s.Position[arm.End], up)) * weight;
        change = MathF.Max(change, MathF.Min(0, -raised));
        change *= ReachableShare(s, arm, Turn(chest, change * arm.Side));
        if (change == 0 || !float.IsFinite(change)) return;
        var before = s.LocalRotation[arm.CollarBone];
        var turn = Turn(chest, change * arm.Side);
        s.SetWorldRotation(arm.CollarBone, turn * s.Rotation[arm.CollarBone]);
        arm.Shrug = (arm.Shrug?.Before ?? before, s.LocalRotation[arm.CollarBone]);
        s.Update(arm.CollarBone);
        s.Update(arm.Path);
    }

    /// <summary>Undoes <see cref="Follow"/>, unless other code has turned the bone since.</summary>
    public static void Restore(Skeleton s, Limb arm)
    {
        if (arm.Shrug is { } shrug && s.LocalRotation[arm.CollarBone] == shrug.After) s.LocalRotation[arm.CollarBone] = shrug.Before;
        arm.Shrug = null;
    }

    static Quaternion Turn(Quaternion chest, float angle) => RotationMaths.AxisAngle(Vector3.UnitZ.Rotated(chest), angle);

    /// <summary>The part of the turn that does not take the shoulder too far from the goal.</summary>
    static float ReachableShare(Skeleton s, Limb arm, Quaternion turn)
    {
        const float Straight = 0.998f;
        var pivot = s.Position[arm.CollarBone];
        var before = (arm.Goal - s.Position[arm.Upper]).Length();
        var after = (arm.Goal - pivot - (s.Position[arm.Upper] - pivot).Rotated(turn)).Length();
        var reach = Straight * TwoBoneSolver.Length(s, arm);
        return after <= before || after <= reach ? 1 : Math.Clamp((reach - before) / (after - before), 0, 1);
    }

    /// <summary>How far the shoulder rises for a hand at this place. A hand near the shoulder leaves the upper arm low.</summary>
    static float ShareOf(Skeleton s, Limb arm, Vector3 hand, Vector3 up)
    {
        var toHand = hand - s.Position[arm.Upper];
        var elevation = MathF.Acos(Math.Clamp(-Vector3.Dot(Maths.Normal(toHand), up), -1, 1));
        return Share * MathF.Max(0, elevation - FreeAngle) * MathF.Min(1, toHand.Length() / TwoBoneSolver.Length(s, arm));
    }
}
