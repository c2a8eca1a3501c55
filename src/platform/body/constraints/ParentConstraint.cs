using System.Numerics;

namespace Tovix.Platform;

/// <summary>Moves and rotates the object as if it were a child of its sources, each with its own offset.</summary>
public sealed class ParentConstraint : Constraint
{
    [Template] public Axes PositionAxes { get; set; } = Axes.All;
    [Template] public Axes RotationAxes { get; set; } = Axes.All;

    public override void KeepPlace()
    {
        foreach (var source in Sources) KeepPlace(source);
    }

    /// <summary>Recomputes the offset for one source, after the user has moved the object by hand.</summary>
    public void KeepPlace(ConstraintSource source)
    {
        if (!Life.Alive(source.Target)) return;
        source.Offset = source.Target.ToLocal(Transform.Position);
        source.RotationOffset = Maths.ToEuler(Quaternion.Inverse(source.Target.Rotation) * Transform.Rotation);
    }

    protected override void Apply()
    {
        SetPosition(WeightedMean(SourcePosition), PositionAxes);
        SetRotation(WeightedMean(SourceRotation), RotationAxes);
    }

    static Vector3 SourcePosition(ConstraintSource source) => source.Target!.ToWorld(source.Offset);
    static Quaternion SourceRotation(ConstraintSource source) => source.Target!.Rotation * Maths.FromEuler(source.RotationOffset);
}
