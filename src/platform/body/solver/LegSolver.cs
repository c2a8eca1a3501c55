using System.Numerics;

namespace Tovix.Platform;

/// <summary>Raises and lowers the heel about the ball of the foot; thigh and calf carry the ankle.</summary>
public sealed class LegSolver
{
    readonly BodySolver solver;
    readonly Skeleton skeleton;
    readonly Limb limb;
    readonly int toe;
    readonly bool toeStays;
    bool enabled, used;

    // The foot as it stands without an offset, relative to the model object; Sole leads from the toe base to the ankle.
    Vector3 toePlace, sole;
    Quaternion toeRotation, footRotation, thigh, calf;

    // As the last solve left them.
    float lastHeel;
    Foot last;

    /// <summary>All relative to the model object.</summary>
    readonly record struct Foot(Vector3 Ankle, Vector3 Toe, Quaternion Rotation, Quaternion ToeRotation);

    internal LegSolver(BodySolver solver, Skeleton skeleton, Limb limb, int toe, bool toeStays) =>
        (this.solver, this.skeleton, this.limb, this.toe, this.toeStays) = (solver, skeleton, limb, toe, toeStays);

    /// <summary>-1 to 1; 0 is the foot as it was.</summary>
    public float Heel { get; set; }

    public bool Enabled
    {
        get => enabled;
        set
        {
            if (value && !enabled) Begin();
            enabled = value;
            solver.Count();
        }
    }

    void Begin()
    {
        solver.StoreLimb(limb);
        (thigh, calf) = (skeleton.LocalRotation[limb.Upper], skeleton.LocalRotation[limb.Lower]);
        var now = Now();
        if (used && Near(now, last)) return;   // nobody has moved the foot since, so its base still holds

        var leg = now.Ankle - now.Toe;
        var (length, heel) = (leg.Length(), lastHeel);
        var rise = length > 0 ? leg.Y / length : 0;
        sole = leg * (heel * rise + MathF.Sqrt(Math.Max(0, 1 - heel * heel * (1 - rise * rise)))) - Vector3.UnitY * (heel * length);
        (toePlace, toeRotation) = (now.Toe, now.ToeRotation);
        footRotation = Maths.FromTo(sole, leg).Back() * now.Rotation;
        used = true;
    }

    internal void Solve()
    {
        if (float.IsFinite(Heel)) lastHeel = Math.Clamp(Heel, -1, 1);
        (skeleton.LocalRotation[limb.Upper], skeleton.LocalRotation[limb.Lower]) = (thigh, calf);
        skeleton.Update(limb.Path);
        var turn = Maths.FromTo(sole, sole + Vector3.UnitY * (lastHeel * sole.Length()));
        solver.PlaceFoot(limb, Vector3.Transform(toePlace + sole.By(turn), skeleton.ModelToWorld), skeleton.ModelRotation * turn * footRotation);
        skeleton.Update(toe);
        if (toeStays)
        {
            skeleton.Turn(toe, skeleton.ModelRotation * toeRotation);
            skeleton.Update(toe);
        }
        last = Now();
    }

    Foot Now()
    {
        var toModel = skeleton.ModelRotation.Back();
        return new(Vector3.Transform(skeleton.Position[limb.End], skeleton.WorldToModel), Vector3.Transform(skeleton.Position[toe], skeleton.WorldToModel),
            toModel * skeleton.Rotation[limb.End], toModel * skeleton.Rotation[toe]);
    }

    static bool Near(in Foot a, in Foot b) =>
        (a.Ankle - b.Ankle).Length() < 1e-4f * (1 + a.Ankle.Length()) && (a.Toe - b.Toe).Length() < 1e-4f * (1 + a.Toe.Length())
        && Maths.Angle(a.Rotation, b.Rotation) < 0.05f && Maths.Angle(a.ToeRotation, b.ToeRotation) < 0.05f;
}
