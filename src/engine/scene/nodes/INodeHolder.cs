namespace Tovix3;

/// <summary>A node with members of its own, whose records stand inside its record.</summary>
interface INodeHolder
{
    /// <summary>In the order in which they came; some may be gone, or stand elsewhere by now.</summary>
    IReadOnlyList<ArchiveBase> Members { get; }
}
