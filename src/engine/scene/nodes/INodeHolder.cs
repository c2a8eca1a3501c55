namespace Tovix3;

/// <summary>A container node. The records of its members are nested in its own record.</summary>
interface INodeHolder
{
    /// <summary>The members in insertion order. Some may have been deleted or reparented since.</summary>
    List<ArchiveBase> Members { get; }
}
