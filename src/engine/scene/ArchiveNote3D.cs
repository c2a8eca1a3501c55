/*
 * Marks its object as a note node, and on unpacking takes the object's name and local transform
 * from the record.
 */
using Tovix3.Tools;

namespace Tovix3;

/// <summary>A note in the scene.</summary>
public sealed class ArchiveNote3D : ArchiveBase
{
    public ArchiveNote3D() => nodeType = NodeType.Note3D;

    public override ArchiveNode Archive() => Record();

    public override void Unpack(ArchiveNode nd)
    {
        base.Unpack(nd);
        Object.Name = nd.Name;
        ProtocalTools.SetLocalTransform(nd.Root, Transform);
    }
}
