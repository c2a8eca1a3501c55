using System.Numerics;

namespace Tovix.Platform;

/// <summary>Moves and rotates the object as if it were a child of its sources, each with its own offset.</summary>
public sealed class ParentConstraint : Constraint
{
    const float RoundingMetres = 1e-5f;
    const float RoundingDegrees = 1e-3f;

    [Template] public Axes PositionAxes { get; set; } = Axes.All;
    [Template] public Axes RotationAxes { get; set; } = Axes.All;

    /// <summary>
    /// The point of the object that stays where it is on a source that is scaled, in the object's local space: a spear must not slide out
    /// of the hand.
    /// </summary>
    [Template] public Vector3 Anchor { get; set; }

    public override void KeepPlace()
    {
        foreach (var source in Sources) KeepPlace(source);
    }

    /// <summary>
    /// Recomputes the offset for one source, after the user has moved the object by hand. If it was not moved, the offset stays exactly the
    /// same.
    /// </summary>
    public void KeepPlace(ConstraintSource source)
    {
        if (!Life.Alive(source.Target)) return;
        var offset = source.Target.ToLocal(Transform.Position);
        if (Vector3.Distance(source.Offset, offset) > RoundingMetres) source.Offset = offset;
        var rotation = Quaternion.Inverse(source.Target.Rotation) * Transform.Rotation;
        if (Maths.Angle(Maths.FromEuler(source.RotationOffset), rotation) > RoundingDegrees)
            source.RotationOffset = Maths.ToEuler(rotation);
    }

    protected override bool MovesObject => true;

    protected override void Apply()
    {
        SetPosition(WeightedMean(SourcePosition), PositionAxes);
        SetRotation(WeightedMean(SourceRotation), RotationAxes);
    }

    /// <summary>The offset that would put the object where it is now, since its source or the object itself has been scaled.</summary>
    public Vector3 CurrentOffset(ConstraintSource source)
    {
        if (source.AnchorPlace == null || !Life.Alive(source.Target)) return source.Offset;
        var offset = source.Target.ToLocal(SourcePosition(source));
        return Vector3.Distance(source.Offset, offset) > RoundingMetres ? offset : source.Offset;
    }

    Vector3 SourcePosition(ConstraintSource source)
    {
        var position = source.Target!.ToWorld(source.Offset);
        if (Anchor == Vector3.Zero) return position;
        var anchor = Vector3.Transform(Anchor * Transform.WorldScale, SourceRotation(source));
        source.AnchorPlace ??= source.Target.ToLocal(position + anchor);
        return source.Target.ToWorld(source.AnchorPlace.Value) - anchor;
    }

    static Quaternion SourceRotation(ConstraintSource source) => source.Target!.Rotation * Maths.FromEuler(source.RotationOffset);
}
