namespace Tovix3;

/// <summary>A curve that objects follow.</summary>
public sealed class ArchivePath : ArchiveBase
{
    public ArchivePath() => nodeType = NodeType.Path;
}
