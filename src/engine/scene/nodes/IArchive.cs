namespace Tovix3;

/// <summary>An object that can be serialized to a scene record and restored from it.</summary>
public interface IArchive
{
    /// <summary>The node's full record, or null if the node is not saved.</summary>
    ArchiveNode? Archive();
    void Unpack(ArchiveNode nd);
    /// <summary>The node's short record, as used in scene trees.</summary>
    ArchiveNode Snapshot();
    NodeType GetNodeType();
    int GetIndex();
}
