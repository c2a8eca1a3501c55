namespace Tovix3;

/// <summary>Whatever can be written into a record of a scene and restored from it.</summary>
public interface IArchive
{
    /// <summary>All that the node is; null for nodes that leave no record.</summary>
    ArchiveNode? Archive();
    void Unpack(ArchiveNode nd);
    /// <summary>The short form that trees of the scene are made of.</summary>
    ArchiveNode Snapshot();
    NodeType GetNodeType();
    int GetIndex();
}
