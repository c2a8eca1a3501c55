namespace Tovix3;

/// <summary>A point in space to which things can be bound.</summary>
public sealed class ArchiveLocator : ArchiveBase
{
    public ArchiveLocator() => nodeType = NodeType.Locator;
}
