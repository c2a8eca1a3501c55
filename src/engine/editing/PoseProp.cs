using VuVOD;

namespace Tovix3;

/// <summary>A snapshot of a prop that a pose attached to a figure, with its parent constraint.</summary>
sealed class PoseProp(ArchiveNode prop, ConstraintNode parentConstraint) : IEquatable<PoseProp>
{
    public ArchiveNode Prop => prop;
    public ConstraintNode Constraint => parentConstraint;

    /// <summary>Returns null if the prop no longer exists.</summary>
    public static PoseProp? Of(ArchiveConstraint constraint) =>
        Ring.Get.GetGoEntity(constraint.targetIndex)?.Get<ArchiveProp>()?.Archive() is { } prop
        && constraint.GetNodeInfo(ConstraintType.CstParent) is { } parentConstraint ? new(prop, parentConstraint.Clone()) : null;

    // The prop's transform is not compared, because the constraint derives it from the figure.
    public bool Equals(PoseProp? other) => other != null && prop.Id == other.Prop.Id && parentConstraint.Equals(other.Constraint);
    public override bool Equals(object? other) => Equals(other as PoseProp);
    public override int GetHashCode() => prop.Id.GetHashCode();
}
