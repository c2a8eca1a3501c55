using System.Numerics;

namespace Tovix.Platform;

/// <summary>Keeps the object at a world-space offset from the weighted mean position of its sources.</summary>
public sealed class PositionConstraint : Constraint
{
    [Template] public Axes Axes { get; set; } = Axes.All;
    [Template] public Vector3 Offset { get; set; }

    public override void KeepPlace() => Offset = Transform.Position - WeightedMean(SourcePosition);
    protected override void Apply() => SetPosition(WeightedMean(SourcePosition) + Offset, Axes);

    static Vector3 SourcePosition(ConstraintSource source) => source.Target!.Position;
}
