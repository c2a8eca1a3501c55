namespace Tovix3;

/// <summary>Holds an object to a figure's bone.</summary>
public sealed class ArchiveAdsorb : ArchiveBase
{
    public ArchiveAdsorb() => nodeType = NodeType.Adsorb;
}
