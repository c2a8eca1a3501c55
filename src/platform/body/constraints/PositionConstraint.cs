using System.Numerics;

namespace Tovix.Platform;

/// <summary>Keeps the object at a world-space offset from the weighted mean position of its sources.</summary>
public sealed class PositionConstraint : Constraint
{
    [Template] public Axes Axes { get; set; } = Axes.All;
    /// <summary>Null if it is measured when the sources first move the object.</summary>
    [Template] public Vector3? Offset { get; set; } = Vector3.Zero;

    Vector3 CurrentOffset => Transform.Position - WeightedMean(SourcePosition);

    public override void KeepPlace() => Offset = CanMove ? CurrentOffset : null;

    protected override bool MovesObject => true;

    protected override void Apply()
    {
        Offset ??= CurrentOffset;
        SetPosition(WeightedMean(SourcePosition) + Offset.Value, Axes);
    }

    static Vector3 SourcePosition(ConstraintSource source) => source.Target!.Position;
}
