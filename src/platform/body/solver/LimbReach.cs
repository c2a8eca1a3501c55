using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Brings the end of an arm or leg to its goal. A pass swings the whole limb toward the goal, swivels the elbow or knee about that
/// direction, and bends the joint until the distance fits. One pass is nearly always enough.
/// </summary>
struct LimbReach(Skeleton skeleton, Limb limb)
{
    const float MinJointAngle = 25 * Maths.Radians;   // between the upper and lower bone
    const float ToleranceMetres = 2e-5f;
    const int MaxPasses = 8;

    readonly Vector3 root = skeleton.Position[limb.Upper];
    readonly Vector3 workspaceCentre = limb.WorkspaceCentre.Rotated(skeleton.RotationFromRest(limb.ParentBone));
    int pass;

    // The limb as the pass finds it. The reach is the distance from the root to the end.
    float upperLength;
    float lowerLength;
    float reach;
    Vector3 direction;
    Vector3 bend;   // from the line between root and end to the joint
    float bendRatio;
    Vector3 pole;   // the direction in which the elbow or knee points

    // What the pass turns it into.
    float targetReach;
    Vector3 targetDirection;
    Vector3 targetPole;
    Quaternion swing;

    // Kept from one pass to the next.
    float minReach;
    float maxReach;
    float ignoredSwivel;
    float gain = 1;

    readonly float Length => upperLength + lowerLength;

    public void Run()
    {
        for (pass = 0; pass < MaxPasses; pass++)
        {
            if (!Measure()) return;
            LimitReach();
            SwingTowardGoal();
            Swivel();
            BendJoint();
            if (HasArrived()) return;
            AdjustGain();
        }
    }

    /// <summary>Returns false if there is nothing to do.</summary>
    bool Measure()
    {
        var joint = skeleton.Position[limb.Lower];
        var end = skeleton.Position[limb.End];
        upperLength = (joint - root).Length();
        lowerLength = (end - joint).Length();
        reach = (end - root).Length();
        if (upperLength < 1e-5f || lowerLength < 1e-5f) return false;   // a bone is scaled to zero
        // A straight limb that is already at its goal would drift.
        if (pass == 0 && limb.BendGoal == null && (limb.Goal - end).Length() < 1e-5f) return false;

        direction = reach > 1e-4f ? (end - root) / reach : (joint - root) / upperLength;
        bend = (joint - root).ProjectOnPlane(direction);
        bendRatio = bend.Length() / Length;
        pole = pass == 0
            ? TwoBoneSolver.Pole(skeleton, limb, direction, bend, bendRatio)
            : Maths.Normal(targetPole.ProjectOnPlane(direction));
        return true;
    }

    /// <summary>Finds the distance to the goal that the limb can take, between folded and straight.</summary>
    void LimitReach()
    {
        if (pass == 0)
        {
            var foldedReach = MathF.Sqrt(upperLength * upperLength + lowerLength * lowerLength
                - 2 * upperLength * lowerLength * MathF.Cos(MinJointAngle));
            minReach = Math.Clamp(foldedReach, 1e-4f, Math.Max(reach, 1e-4f));
        }
        maxReach = Math.Max(maxReach, Length);
        targetReach = Math.Clamp((limb.Goal - root).Length(), minReach, maxReach);
    }

    void SwingTowardGoal()
    {
        var toGoal = limb.Goal - root;
        targetDirection = toGoal.Length() > 1e-4f ? Vector3.Normalize(toGoal) : direction;
        swing = RotationMaths.FromToVia(workspaceCentre, direction, targetDirection);
        targetPole = pole.Rotated(swing);
    }

    /// <summary>Turns the elbow or knee about the line from the root to the goal.</summary>
    void Swivel()
    {
        var angle = 0f;
        if (limb.BendGoal is { } bendGoal && limb.BendWeight > 0 && Maths.IsFinite(bendGoal)) angle = SwivelToBendGoal(bendGoal);
        else if (pass == 0 && limb.IsPlanted) angle = PlantedKneeSwivel();
        if (angle == 0) return;
        var swivel = RotationMaths.AxisAngle(targetDirection, angle);
        swing = swivel * swing;
        targetPole = targetPole.Rotated(swivel);
    }

    float SwivelToBendGoal(Vector3 bendGoal)
    {
        var toward = (skeleton.Reflect(bendGoal) - root).ProjectOnPlane(targetDirection);
        if (toward.Length() is not (> 1e-4f and < 1e15f)) return 0;
        var angle = RotationMaths.SignedAngle(targetDirection, bendRatio > 0.002f ? bend.Rotated(swing) : targetPole, toward);
        // A bend goal near the limb's axis barely defines a side. At full weight it would spin a straight limb.
        if (pass == 0) ignoredSwivel = angle * (1 - limb.BendWeight * Math.Clamp((toward.Length() / Length - 0.002f) / 0.02f, 0, 1));
        return angle - ignoredSwivel;
    }

    /// <summary>
    /// Returns the swivel that points a planted leg's knee halfway between its stored direction and the direction implied by the
    /// current hips. Starting from the current knee instead would make it drift during a drag.
    /// </summary>
    readonly float PlantedKneeSwivel()
    {
        var storedParent = skeleton.ModelRotation * limb.StoredParentRotation;
        var storedDirection = limb.StoredDirection.Rotated(skeleton.ModelRotation);
        var storedPole = limb.StoredPole.Rotated(skeleton.ModelRotation);
        var storedCentre = limb.WorkspaceCentre.Rotated(storedParent);
        var byHips = skeleton.RotationFromRest(limb.ParentBone) * storedParent.Inverse();
        var worldPole = storedPole.Rotated(RotationMaths.FromToVia(storedCentre, storedDirection, targetDirection));
        var hipsPole = storedPole.Rotated(byHips)
            .Rotated(RotationMaths.FromToVia(workspaceCentre, storedDirection.Rotated(byHips), targetDirection));
        return RotationMaths.SignedAngle(targetDirection, targetPole, hipsPole)
            + RotationMaths.SignedAngle(targetDirection, hipsPole, worldPole) / 2;
    }

    /// <summary>Rotates both bones by the differences of their angles in the triangle of root, joint and end.</summary>
    readonly void BendJoint()
    {
        // A straight limb may be very slightly overextended.
        double currentReach = Math.Max(reach, 1e-4f);
        double side = Vector3.Dot(bend, pole) < 0 ? -1 : 1;
        var upperAngle = (float)(TriangleAngle(upperLength, targetReach, lowerLength)
            - side * TriangleAngle(upperLength, currentReach, lowerLength)) * gain;
        var lowerAngle = (float)(TriangleAngle(lowerLength, targetReach, upperLength)
            - side * TriangleAngle(lowerLength, currentReach, upperLength)) * gain;
        var axis = Vector3.Normalize(Vector3.Cross(targetDirection, targetPole));
        var upperRotation = RotationMaths.AxisAngle(axis, upperAngle) * swing * skeleton.Rotation[limb.Upper];
        var lowerRotation = RotationMaths.AxisAngle(axis, -lowerAngle) * swing * skeleton.Rotation[limb.Lower];
        skeleton.SetWorldRotation(limb.Upper, upperRotation);
        TwoBoneSolver.UpdateFrom(skeleton, limb, limb.Upper);
        skeleton.SetWorldRotation(limb.Lower, lowerRotation);
        TwoBoneSolver.UpdateFrom(skeleton, limb, limb.Lower);
    }

    readonly bool HasArrived()
    {
        var error = (skeleton.Position[limb.End] - (root + targetDirection * targetReach)).Length();
        if (!(error < ToleranceMetres)) return false;
        // A bend goal cannot swivel a straight limb, so the first pass bends the limb and the second swivels it.
        return pass > 0 || bendRatio > 0.01f || limb.BendGoal == null || Math.Abs(targetReach - reach) < 1e-5f;
    }

    /// <summary>Non-uniformly scaled bones change length as they rotate, so this step's result corrects the next step.</summary>
    void AdjustGain()
    {
        var progress = ((skeleton.Position[limb.End] - root).Length() - reach) / (targetReach - reach);
        if (float.IsFinite(progress)) gain *= Math.Clamp(1 / progress, 0.4f, 2.5f);
    }

    /// <summary>
    /// The law of cosines: the angle between sides a and b. It uses doubles because nearly straight limbs need the precision.
    /// </summary>
    static double TriangleAngle(double a, double b, double opposite) =>
        Math.Acos(Math.Clamp((a * a + b * b - opposite * opposite) / (2 * a * b), -1, 1));
}
