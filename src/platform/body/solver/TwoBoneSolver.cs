using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Analytic two-bone IK for an arm or leg. It applies only angle differences, so a goal at the end's current position changes
/// nothing.
/// </summary>
static class TwoBoneSolver
{
    const float MinJointAngle = 25 * Maths.Radians;   // between the upper and lower bone
    const float ToleranceMetres = 2e-5f;
    const int MaxPasses = 8;   // one pass is nearly always enough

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

        Reach(s, limb);
        RotateEnd(s, limb, endToLower);
        if (weight >= 1) return;
        s.LocalRotation[limb.Upper] = RotationMaths.Blend(upper, s.LocalRotation[limb.Upper], weight);
        s.LocalRotation[limb.Lower] = RotationMaths.Blend(lower, s.LocalRotation[limb.Lower], weight);
        s.LocalRotation[limb.End] = RotationMaths.Blend(end, s.LocalRotation[limb.End], weight);
        s.Update(limb.Path);
    }

    static void Reach(Skeleton s, Limb limb)
    {
        var root = s.Position[limb.Upper];
        var goal = limb.Goal;
        var centre = limb.WorkspaceCentre.Rotated(s.RotationFromRest(limb.ParentBone));
        var pole = Vector3.Zero;
        float gain = 1;
        float minReach = 0;
        float maxReach = 0;
        float ignoredSwivel = 0;
        for (var pass = 0; pass < MaxPasses; pass++)
        {
            var joint = s.Position[limb.Lower];
            var end = s.Position[limb.End];
            float upper = (joint - root).Length();
            float lower = (end - joint).Length();
            float length = upper + lower;
            float reach = (end - root).Length();
            if (upper < 1e-5f || lower < 1e-5f) return;   // a bone is scaled to zero
            // A straight limb that is already at its goal would drift.
            if (pass == 0 && limb.BendGoal == null && (goal - end).Length() < 1e-5f) return;

            var currentDirection = reach > 1e-4f ? (end - root) / reach : (joint - root) / upper;
            var bend = (joint - root).ProjectOnPlane(currentDirection);
            var bendRatio = bend.Length() / length;
            pole = pass == 0 ? Pole(s, limb, currentDirection, bend, bendRatio) : Maths.Normal(pole.ProjectOnPlane(currentDirection));

            if (pass == 0)
            {
                var foldedReach = MathF.Sqrt(upper * upper + lower * lower - 2 * upper * lower * MathF.Cos(MinJointAngle));
                minReach = Math.Clamp(foldedReach, 1e-4f, Math.Max(reach, 1e-4f));
            }
            maxReach = Math.Max(maxReach, length);
            var goalDistance = (goal - root).Length();
            var targetReach = Math.Clamp(goalDistance, minReach, maxReach);
            var direction = goalDistance > 1e-4f ? Vector3.Normalize(goal - root) : currentDirection;

            var swing = RotationMaths.FromToVia(centre, currentDirection, direction);
            var newPole = pole.Rotated(swing);
            float swivel = 0;
            if (limb.BendGoal is { } bendGoal && limb.BendWeight > 0 && Maths.IsFinite(bendGoal))
            {
                var toward = (s.Reflect(bendGoal) - root).ProjectOnPlane(direction);
                if (toward.Length() is > 1e-4f and < 1e15f)
                {
                    var angle = RotationMaths.SignedAngle(direction, bendRatio > 0.002f ? bend.Rotated(swing) : newPole, toward);
                    // A bend goal near the limb's axis barely defines a side. At full weight it would spin a straight limb.
                    if (pass == 0)
                        ignoredSwivel = angle * (1 - limb.BendWeight * Math.Clamp((toward.Length() / length - 0.002f) / 0.02f, 0, 1));
                    swivel = angle - ignoredSwivel;
                }
            }
            else if (pass == 0 && limb.IsPlanted) swivel = PlantedKneeSwivel(s, limb, centre, direction, newPole);
            if (swivel != 0)
            {
                var rotation = RotationMaths.AxisAngle(direction, swivel);
                swing = rotation * swing;
                newPole = newPole.Rotated(rotation);
            }

            // A straight limb may be very slightly overextended.
            double currentReach = Math.Max(reach, 1e-4f);
            double side = Vector3.Dot(bend, pole) < 0 ? -1 : 1;
            var upperAngle = (float)(TriangleAngle(upper, targetReach, lower) - side * TriangleAngle(upper, currentReach, lower)) * gain;
            var lowerAngle = (float)(TriangleAngle(lower, targetReach, upper) - side * TriangleAngle(lower, currentReach, upper)) * gain;
            var axis = Vector3.Normalize(Vector3.Cross(direction, newPole));
            var upperRotation = RotationMaths.AxisAngle(axis, upperAngle) * swing * s.Rotation[limb.Upper];
            var lowerRotation = RotationMaths.AxisAngle(axis, -lowerAngle) * swing * s.Rotation[limb.Lower];
            s.SetWorldRotation(limb.Upper, upperRotation);
            UpdateFrom(s, limb, limb.Upper);
            s.SetWorldRotation(limb.Lower, lowerRotation);
            UpdateFrom(s, limb, limb.Lower);
            pole = newPole;

            var arrived = (s.Position[limb.End] - (root + direction * targetReach)).Length() < ToleranceMetres;
            // A bend goal cannot swivel a straight limb, so the first pass bends the limb and the second swivels it.
            if (arrived && (pass > 0 || bendRatio > 0.01f || limb.BendGoal == null || Math.Abs(targetReach - reach) < 1e-5f)) return;
            // Non-uniformly scaled bones change length as they rotate, so correct the next step by this step's result.
            var progress = ((s.Position[limb.End] - root).Length() - reach) / (targetReach - reach);
            if (float.IsFinite(progress)) gain *= Math.Clamp(1 / progress, 0.4f, 2.5f);
        }
    }

    /// <summary>
    /// Returns the direction of the elbow or knee: from the joint positions when the limb is bent, and from the upper bone's roll
    /// when it is straight.
    /// </summary>
    static Vector3 Pole(Skeleton s, Limb limb, Vector3 direction, Vector3 bend, float bendRatio)
    {
        var rollPole = Maths.Normal(limb.RestPole.Rotated(s.RotationFromRest(limb.Upper)).ProjectOnPlane(direction));
        var jointWeight = Math.Clamp((bendRatio - 0.0005f) / 0.0025f, 0, 1);
        var pole = Maths.Normal(Maths.Normal(bend) * jointWeight + rollPole * (1 - jointWeight));
        return pole != Vector3.Zero ? pole : rollPole != Vector3.Zero ? rollPole : RotationMaths.AnyPerpendicular(direction);
    }

    /// <summary>
    /// Returns the swivel that points a planted leg's knee halfway between its stored direction and the direction implied by the
    /// current hips. Starting from the current knee instead would make it drift during a drag.
    /// </summary>
    static float PlantedKneeSwivel(Skeleton s, Limb limb, Vector3 centre, Vector3 direction, Vector3 newPole)
    {
        var storedParent = s.ModelRotation * limb.StoredParentRotation;
        var storedDirection = limb.StoredDirection.Rotated(s.ModelRotation);
        var storedPole = limb.StoredPole.Rotated(s.ModelRotation);
        var storedCentre = limb.WorkspaceCentre.Rotated(storedParent);
        var rotation = s.RotationFromRest(limb.ParentBone) * storedParent.Inverse();
        var worldPole = storedPole.Rotated(RotationMaths.FromToVia(storedCentre, storedDirection, direction));
        var hipsPole = storedPole.Rotated(rotation).Rotated(RotationMaths.FromToVia(centre, storedDirection.Rotated(rotation), direction));
        return RotationMaths.SignedAngle(direction, newPole, hipsPole) + RotationMaths.SignedAngle(direction, hipsPole, worldPole) / 2;
    }

    /// <summary>
    /// The law of cosines: the angle between sides a and b. It uses doubles because nearly straight limbs need the precision.
    /// </summary>
    static double TriangleAngle(double a, double b, double opposite) =>
        Math.Acos(Math.Clamp((a * a + b * b - opposite * opposite) / (2 * a * b), -1, 1));

    static void RotateEnd(Skeleton s, Limb limb, Quaternion endToLower)
    {
        var retained = RotationMaths.Blend(s.Rotation[limb.End], limb.StoredRotation, limb.IsPinned ? 1 : limb.KeepRotation);
        if (!limb.IsLeg && limb.RotationWeight < 1) retained = Wrist.GiveWay(s, limb, retained);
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

    static void UpdateFrom(Skeleton s, Limb limb, int first)
    {
        foreach (var bone in limb.Path)
            if (bone >= first) s.Update(bone);
    }
}
