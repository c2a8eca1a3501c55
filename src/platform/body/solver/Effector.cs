using System.Numerics;

namespace Tovix.Platform;

/// <summary>The points of the body that can be given an IK goal.</summary>
public enum End { Body, LeftShoulder, RightShoulder, LeftThigh, RightThigh, LeftHand, RightHand, LeftFoot, RightFoot, Pelvis }

/// <summary>
/// Pulls one point of the body toward a goal. A hand or foot that has a weight but no goal is pinned at the pose it had when the
/// solver last stored the body.
/// </summary>
public sealed class Effector
{
    readonly BodySolver solver;
    readonly bool isLimbEnd;
    float positionWeight;
    float rotationWeight;
    Limb? limb;

    // In model space.
    internal Vector3 StoredPosition;
    internal Quaternion StoredRotation = Quaternion.Identity;

    internal Effector(BodySolver solver, End end, Limb? limb)
    {
        this.solver = solver;
        this.limb = limb;
        isLimbEnd = end is >= End.LeftHand and <= End.RightFoot;
    }

    /// <summary>The arm of a hand or shoulder effector, or the leg of a foot or thigh effector.</summary>
    public Limb Limb => limb ?? throw new InvalidOperationException("Body and Pelvis belong to no limb");

    public float PositionWeight { get => positionWeight; set => SetWeights(value, rotationWeight); }
    public float RotationWeight { get => rotationWeight; set => SetWeights(positionWeight, value); }
    public bool HasGoal { get; private set; }
    public Vector3 Position { get; private set; }
    public Quaternion Rotation { get; private set; } = Quaternion.Identity;

    /// <summary>Sets both weights, from 0 to 1. When the effector becomes active, the solver stores the current pose.</summary>
    public void SetWeights(float position, float rotation)
    {
        position = Clamp01(position);
        rotation = Clamp01(rotation);
        if (positionWeight == 0 && rotationWeight == 0 && position + rotation > 0) solver.Store();
        positionWeight = position;
        rotationWeight = rotation;
        solver.RefreshDrivenState();
        static float Clamp01(float weight) => weight > 0 ? Math.Min(weight, 1) : 0;
    }

    /// <summary>
    /// Sets the goal in world space. It lasts until the next call or <see cref="ClearGoal"/>. Non-finite goals are ignored.
    /// </summary>
    public void SetGoal(Vector3 position, Quaternion rotation)
    {
        if (!Maths.IsFinite(position) || !Maths.IsFinite(rotation) || rotation.LengthSquared() < 1e-6f) return;
        Position = position;
        Rotation = Quaternion.Normalize(rotation);
        HasGoal = true;
        solver.RefreshDrivenState();
    }

    public void ClearGoal()
    {
        HasGoal = false;
        solver.RefreshDrivenState();
    }

    /// <summary>The goal's position in the solver's world.</summary>
    internal Vector3 Goal => solver.Reflect(Position);
    internal bool HasWeight => positionWeight > 0 || rotationWeight > 0;
    internal bool Driven => HasWeight && (isLimbEnd || HasGoal);
    internal float GoalPositionWeight => HasGoal ? positionWeight : 0;
    internal float GoalRotationWeight => HasGoal ? rotationWeight : 0;
}
