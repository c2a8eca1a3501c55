namespace Tovix3;

/// <summary>Ties an object to others.</summary>
public sealed class ArchiveConstraint : ArchiveBase
{
    public ArchiveConstraint() => nodeType = NodeType.Constraint;
}
