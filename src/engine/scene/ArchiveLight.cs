namespace Tovix3;

/// <summary>A light.</summary>
public sealed class ArchiveLight : ArchiveBase
{
    public ArchiveLight() => nodeType = NodeType.Light;

    public void Init(TXLightType t) { }
}
