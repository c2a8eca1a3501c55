using System.Numerics;

namespace Tovix.Platform;

/// <summary>Rotates the object with the weighted mean rotation of its sources.</summary>
public sealed class RotationConstraint : Constraint
{
    [Template] public Axes Axes { get; set; } = Axes.All;
    /// <summary>Euler angles in degrees, relative to the mean rotation.</summary>
    [Template] public Vector3 Offset { get; set; }

    public override void KeepPlace() => Offset = Maths.ToEuler(Quaternion.Inverse(WeightedMean(SourceRotation)) * Transform.Rotation);
    protected override void Apply() => SetRotation(WeightedMean(SourceRotation) * Maths.FromEuler(Offset), Axes);

    static Quaternion SourceRotation(ConstraintSource source) => source.Target!.Rotation;
}
