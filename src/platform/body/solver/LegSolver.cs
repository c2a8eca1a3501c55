using System.Numerics;

namespace Tovix.Platform;

/// <summary>Raises or lowers the heel about the ball of the foot. The thigh and calf follow the ankle.</summary>
public sealed class LegSolver
{
    readonly BodySolver solver;
    readonly Skeleton skeleton;
    readonly Limb limb;
    readonly int toe;
    readonly bool pinsToes;
    bool enabled;
    bool hasBasePose;

    // The base pose: the foot at Heel = 0. Toe and foot are in model space; thigh and calf are local rotations.
    Vector3 toePosition;
    Vector3 toeToAnkle;
    Quaternion toeRotation;
    Quaternion footRotation;
    Quaternion thigh;
    Quaternion calf;

    // The result of the latest solve.
    float lastHeel;
    FootPose lastFoot;

    /// <summary>The pose of a foot in model space.</summary>
    readonly record struct FootPose(Vector3 Ankle, Vector3 Toe, Quaternion Rotation, Quaternion ToeRotation);

    internal LegSolver(BodySolver solver, Skeleton skeleton, Limb limb, int toe, bool pinsToes)
    {
        this.solver = solver;
        this.skeleton = skeleton;
        this.limb = limb;
        this.toe = toe;
        this.pinsToes = pinsToes;
    }

    /// <summary>How far the heel is raised, from -1 to 1. At 0 the foot is in its base pose.</summary>
    public float Heel { get; set; }

    public bool Enabled
    {
        get => enabled;
        set
        {
            if (value && !enabled) CaptureBasePose();
            enabled = value;
            solver.RefreshDrivenState();
        }
    }

    /// <summary>Declares that the foot's current pose is the result of that <see cref="Heel"/> value.</summary>
    public void AssumeHeel(float heel)
    {
        if (heel == lastHeel) return;
        Heel = lastHeel = Math.Clamp(heel, -1, 1);
        hasBasePose = false;
    }

    void CaptureBasePose()
    {
        solver.StoreLimb(limb);
        thigh = skeleton.LocalRotation[limb.Upper];
        calf = skeleton.LocalRotation[limb.Lower];
        var current = CurrentFoot();
        if (hasBasePose && IsNear(current, lastFoot)) return;   // the foot has not moved, so the base pose is still valid

        var currentToeToAnkle = current.Ankle - current.Toe;
        // Invert the heel lift of Solve, to find the base pose from which the last Heel value gives the current foot.
        var length = currentToeToAnkle.Length();
        var heel = lastHeel;
        var rise = length > 0 ? currentToeToAnkle.Y / length : 0;
        toeToAnkle = currentToeToAnkle * (heel * rise + MathF.Sqrt(Math.Max(0, 1 - heel * heel * (1 - rise * rise))))
            - Vector3.UnitY * (heel * length);
        toePosition = current.Toe;
        toeRotation = current.ToeRotation;
        footRotation = Maths.FromTo(toeToAnkle, currentToeToAnkle).Inverse() * current.Rotation;
        hasBasePose = true;
    }

    internal void Solve()
    {
        if (float.IsFinite(Heel)) lastHeel = Math.Clamp(Heel, -1, 1);
        skeleton.LocalRotation[limb.Upper] = thigh;
        skeleton.LocalRotation[limb.Lower] = calf;
        skeleton.Update(limb.Path);
        var heelRotation = Maths.FromTo(toeToAnkle, toeToAnkle + Vector3.UnitY * (lastHeel * toeToAnkle.Length()));
        solver.PlaceFoot(limb, Vector3.Transform(toePosition + toeToAnkle.Rotated(heelRotation), skeleton.ModelToWorld),
            skeleton.ModelRotation * heelRotation * footRotation);
        skeleton.Update(toe);
        if (pinsToes)
        {
            skeleton.SetWorldRotation(toe, skeleton.ModelRotation * toeRotation);
            skeleton.Update(toe);
        }
        lastFoot = CurrentFoot();
    }

    FootPose CurrentFoot()
    {
        var toModel = skeleton.ModelRotation.Inverse();
        return new(Vector3.Transform(skeleton.Position[limb.End], skeleton.WorldToModel),
            Vector3.Transform(skeleton.Position[toe], skeleton.WorldToModel),
            toModel * skeleton.Rotation[limb.End], toModel * skeleton.Rotation[toe]);
    }

    static bool IsNear(in FootPose a, in FootPose b) =>
        (a.Ankle - b.Ankle).Length() < 1e-4f * (1 + a.Ankle.Length()) && (a.Toe - b.Toe).Length() < 1e-4f * (1 + a.Toe.Length())
        && Maths.Angle(a.Rotation, b.Rotation) < 0.05f && Maths.Angle(a.ToeRotation, b.ToeRotation) < 0.05f;
}
