/*
 * Marks its object as a path node; after the base class has unpacked, the record's name and local
 * transform are applied.
 */
using Tovix3.Tools;

namespace Tovix3;

/// <summary>A curve that objects follow.</summary>
public sealed class ArchivePath : ArchiveBase
{
    public ArchivePath() => nodeType = NodeType.Path;

    public override ArchiveNode Archive() => Record();

    public override void Unpack(ArchiveNode nd)
    {
        base.Unpack(nd);
        Object.Name = nd.Name;
        ProtocalTools.SetLocalTransform(nd.Root, Transform);
    }
}
