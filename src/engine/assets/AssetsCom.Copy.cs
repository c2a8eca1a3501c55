using VuVOD;

namespace Tovix3;

// Nodes made from other nodes.
public sealed partial class AssetsCom
{
    /// <summary>Stands exactly on the old one, with all its settings. Null for kinds of which there is one for each purpose.</summary>
    public ArchiveBase? CopyAsset(ArchiveBase old)
    {
        if (old.nodeType is not (NodeType.Actor or NodeType.Prop or NodeType.Scene or NodeType.Camera or NodeType.Light or NodeType.Group or NodeType.Quad)) return null;
        if (old.Archive() is not { } record || World.Com<ArchiveCom>().CreateArchiveNode(record)?.Get<ArchiveBase>() is not { } copy) return null;
        copy.Transform.SetParent(old.Transform.Parent, keepWorld: false);   // the record's place is one below that parent
        if (old.nodeType == NodeType.Group) copy.Object.Name = old.Object.Name;
        return copy;
    }
}
