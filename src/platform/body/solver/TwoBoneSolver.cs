using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Analytic two-bone IK for an arm or leg. It applies only angle differences, so a goal at the end's current position changes
/// nothing.
/// </summary>
static class TwoBoneSolver
{
    public static float Length(Skeleton s, Limb limb) =>
        (s.Position[limb.Lower] - s.Position[limb.Upper]).Length() + (s.Position[limb.End] - s.Position[limb.Lower]).Length();

    public static void Store(Skeleton s, Limb limb)
    {
        limb.Stored.Store();
        limb.Edited = false;
        var toModel = s.ModelRotation.Inverse();
        limb.StoredParentRotation = toModel * s.RotationFromRest(limb.ParentBone);
        var direction = Maths.Normal(s.Position[limb.End] - s.Position[limb.Upper]);
        if (direction == Vector3.Zero) direction = (-Vector3.UnitY).Rotated(s.RotationFromRest(limb.Upper));
        var bend = (s.Position[limb.Lower] - s.Position[limb.Upper]).ProjectOnPlane(direction);
        var length = Length(s, limb);
        limb.StoredDirection = direction.Rotated(toModel);
        limb.StoredPole = Pole(s, limb, direction, bend, length > 0 ? bend.Length() / length : 0).Rotated(toModel);
    }

    public static void Solve(Skeleton s, Limb limb, float weight)
    {
        var upper = s.LocalRotation[limb.Upper];
        var lower = s.LocalRotation[limb.Lower];
        var end = s.LocalRotation[limb.End];
        var endToLower = s.Rotation[limb.Lower].Inverse() * s.Rotation[limb.End];

        new LimbReach(s, limb).Run();
        limb.Rest?.LiftJoint(s, limb);
        RotateEnd(s, limb, endToLower);
        if (weight >= 1) return;
        s.LocalRotation[limb.Upper] = RotationMaths.Blend(upper, s.LocalRotation[limb.Upper], weight);
        s.LocalRotation[limb.Lower] = RotationMaths.Blend(lower, s.LocalRotation[limb.Lower], weight);
        s.LocalRotation[limb.End] = RotationMaths.Blend(end, s.LocalRotation[limb.End], weight);
        s.Update(limb.Path);
    }

    /// <summary>
    /// Returns the direction of the elbow or knee: from the joint positions when the limb is bent, and from the upper bone's roll
    /// when it is straight.
    /// </summary>
    internal static Vector3 Pole(Skeleton s, Limb limb, Vector3 direction, Vector3 bend, float bendRatio)
    {
        var rollPole = Maths.Normal(limb.RestPole.Rotated(s.RotationFromRest(limb.Upper)).ProjectOnPlane(direction));
        var jointWeight = Math.Clamp((bendRatio - 0.0005f) / 0.0025f, 0, 1);
        var pole = Maths.Normal(Maths.Normal(bend) * jointWeight + rollPole * (1 - jointWeight));
        return pole != Vector3.Zero ? pole : rollPole != Vector3.Zero ? rollPole : RotationMaths.AnyPerpendicular(direction);
    }

    static void RotateEnd(Skeleton s, Limb limb, Quaternion endToLower)
    {
        var retained = RotationMaths.Blend(s.Rotation[limb.End], limb.StoredRotation, limb.IsPinned ? 1 : limb.KeepRotation);
        if (!limb.IsLeg && limb.RotationWeight < 1) retained = Wrist.GiveWay(s, limb, retained);
        if (limb.Rest != null) retained = limb.Rest.Lay(s, limb, retained);
        var rotation = RotationMaths.Blend(retained, limb.GoalRotation, limb.RotationWeight);
        if (!limb.IsLeg) RollForearm(s, limb, rotation * (s.Rotation[limb.Lower] * endToLower).Inverse());
        s.SetWorldRotation(limb.End, rotation);
        s.Update(limb.End);
    }

    /// <summary>Gives the forearm half of the hand's roll. The share fades to zero toward 180 degrees to avoid a sudden flip.</summary>
    static void RollForearm(Skeleton s, Limb limb, Quaternion handRotation)
    {
        var hand = s.Position[limb.End];
        var before = s.LocalRotation[limb.Lower];
        var forearm = Maths.Normal(hand - s.Position[limb.Lower]);
        if (forearm == Vector3.Zero) return;
        if (handRotation.W < 0) handRotation = -handRotation;
        var along = Vector3.Dot(new(handRotation.X, handRotation.Y, handRotation.Z), forearm);
        var roll = 2 * MathF.Atan2(along, handRotation.W);
        var forearmRoll = Math.Min(Math.Abs(roll) / 2, MathF.PI - Math.Abs(roll));
        // Roll is undefined for a hand that is folded all the way back.
        forearmRoll *= Math.Min(1, 2 * (along * along + handRotation.W * handRotation.W));
        s.SetWorldRotation(limb.Lower, RotationMaths.AxisAngle(forearm, MathF.CopySign(forearmRoll, roll)) * s.Rotation[limb.Lower]);
        UpdateFrom(s, limb, limb.Lower);
        if ((s.Position[limb.End] - hand).Length() < 1e-4f) return;
        s.LocalRotation[limb.Lower] = before;   // non-uniform scale sheared the bone and moved the hand
        UpdateFrom(s, limb, limb.Lower);
    }

    internal static void UpdateFrom(Skeleton s, Limb limb, int first)
    {
        foreach (var bone in limb.Path)
            if (bone >= first) s.Update(bone);
    }
}
