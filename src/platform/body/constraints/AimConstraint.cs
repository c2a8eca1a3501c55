using System.Numerics;

namespace Tovix.Platform;

/// <summary>Points the object's +Z at the weighted mean position of its sources, with +Y up.</summary>
public sealed class AimConstraint : Constraint
{
    [Template] public Axes Axes { get; set; } = Axes.All;
    /// <summary>Euler angles in degrees, applied after aiming.</summary>
    [Template] public Vector3 Offset { get; set; }

    public override void KeepPlace() => Offset = Maths.ToEuler(Quaternion.Inverse(AimRotation()) * Transform.Rotation);
    protected override void Apply() => SetRotation(AimRotation() * Maths.FromEuler(Offset), Axes);

    Quaternion AimRotation() => Maths.Look(WeightedMean(SourcePosition) - Transform.Position, Vector3.UnitY);

    static Vector3 SourcePosition(ConstraintSource source) => source.Target!.Position;
}
