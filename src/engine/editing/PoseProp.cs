using VuVOD;

namespace Tovix3;

/// <summary>A prop that a pose gave a figure to hold, and how it is held.</summary>
sealed class PoseProp(ArchiveNode prop, ConstraintNode tie) : IEquatable<PoseProp>
{
    public ArchiveNode Prop => prop;
    public ConstraintNode Tie => tie;

    /// <summary>Null when the prop is gone.</summary>
    public static PoseProp? Of(ArchiveConstraint constraint) =>
        Ring.Get.GetGoEntity(constraint.targetIndex)?.Get<ArchiveProp>()?.Archive() is { } prop && constraint.GetNodeInfo(ConstraintType.CstParent) is { } tie ? new(prop, tie.Clone()) : null;

    // Where it is follows from the figure.
    public bool Equals(PoseProp? other) => other != null && prop.Id == other.Prop.Id && tie.Equals(other.Tie);
    public override bool Equals(object? other) => Equals(other as PoseProp);
    public override int GetHashCode() => prop.Id.GetHashCode();
}
