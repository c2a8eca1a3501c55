using System.Numerics;

namespace Tovix.Platform;

/// <summary>Turns as its sources do.</summary>
public sealed class RotationConstraint : Constraint
{
    [Template] public Axes Axes { get; set; } = Axes.All;
    /// <summary>Degrees, in the mean frame of the sources.</summary>
    [Template] public Vector3 Offset { get; set; }

    public override void KeepPlace() => Offset = Maths.ToEuler(Quaternion.Inverse(WeightedMean(SourceRotation)) * Transform.Rotation);
    protected override void Apply() => SetRotation(WeightedMean(SourceRotation) * Maths.FromEuler(Offset), Axes);

    static Quaternion SourceRotation(ConstraintSource source) => source.Target!.Rotation;
}
