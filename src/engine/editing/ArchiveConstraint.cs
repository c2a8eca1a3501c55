namespace Tovix3;

/// <summary>Ties an object to others.</summary>
public sealed class ArchiveConstraint : ArchiveBase
{
    public ArchiveConstraint() => nodeType = NodeType.Constraint;

    /// <summary>It drives that channel of its object.</summary>
    public bool GetFreeze(ChannelAxis channel) => false;
}
