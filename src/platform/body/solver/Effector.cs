using System.Numerics;

namespace Tovix.Platform;

/// <summary>The places of a body that can be given a goal.</summary>
public enum End { Body, LeftShoulder, RightShoulder, LeftThigh, RightThigh, LeftHand, RightHand, LeftFoot, RightFoot, Pelvis }

/// <summary>
/// Pulls one place of the body to a goal. A hand or foot with a weight but no goal holds the pose it had
/// when the solver last stored the body.
/// </summary>
public sealed class Effector
{
    readonly BodySolver solver;
    readonly bool holds;
    float positionWeight, rotationWeight;
    Limb? limb;

    internal Vector3 HeldPosition;                                // both relative to the model object
    internal Quaternion HeldRotation = Quaternion.Identity;

    internal Effector(BodySolver solver, End end, Limb? limb)
    {
        (this.solver, this.limb) = (solver, limb);
        holds = end is >= End.LeftHand and <= End.RightFoot;
    }

    /// <summary>The arm of a hand or shoulder, the leg of a foot or thigh.</summary>
    public Limb Limb => limb ?? throw new InvalidOperationException("Body and Pelvis belong to no limb");

    public float PositionWeight { get => positionWeight; set => Weigh(value, rotationWeight); }
    public float RotationWeight { get => rotationWeight; set => Weigh(positionWeight, value); }
    public bool HasGoal { get; private set; }
    public Vector3 Position { get; private set; }
    public Quaternion Rotation { get; private set; } = Quaternion.Identity;

    /// <summary>0 to 1 each. When both leave 0, the body is stored as it stands.</summary>
    public void Weigh(float position, float rotation)
    {
        (position, rotation) = (Share(position), Share(rotation));
        if (positionWeight == 0 && rotationWeight == 0 && position + rotation > 0) solver.Store();
        (positionWeight, rotationWeight) = (position, rotation);
        solver.Count();
        static float Share(float weight) => weight > 0 ? Math.Min(weight, 1) : 0;
    }

    /// <summary>In the world; kept until the next one or <see cref="Release"/>. One that is not finite leaves the last.</summary>
    public void Goal(Vector3 position, Quaternion rotation)
    {
        if (!Maths.IsFinite(position) || !Maths.IsFinite(rotation) || rotation.LengthSquared() < 1e-6f) return;
        (Position, Rotation, HasGoal) = (position, Quaternion.Normalize(rotation), true);
        solver.Count();
    }

    public void Release()
    {
        HasGoal = false;
        solver.Count();
    }

    internal bool Weighs => positionWeight > 0 || rotationWeight > 0;
    internal bool Driven => Weighs && (holds || HasGoal);
    internal float PositionPull => HasGoal ? positionWeight : 0;
    internal float RotationPull => HasGoal ? rotationWeight : 0;
}
