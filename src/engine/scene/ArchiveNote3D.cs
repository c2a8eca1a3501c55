namespace Tovix3;

/// <summary>A note in the scene.</summary>
public sealed class ArchiveNote3D : ArchiveBase
{
    public ArchiveNote3D() => nodeType = NodeType.Note3D;
}
