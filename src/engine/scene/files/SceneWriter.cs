using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// Builds the records of a whole scene, one per node. Members of a group or scene set are nested in its record, with transforms relative to
/// it; all other nodes have world transforms. Any other parent is stored in <see cref="ArchiveNode.Object"/>.
/// </summary>
sealed class SceneWriter
{
    readonly Dictionary<ArchiveBase, ArchiveNode> written = [];

    public List<ArchiveNode> Records { get; } = [];

    /// <summary>True if at least one node could not be serialized.</summary>
    public bool HasFailed { get; private set; }

    public SceneWriter(IEnumerable<ArchiveBase> nodes)
    {
        foreach (var node in nodes)
            if (node is not ArchiveScene { isFileRoot: true } && ContainerOf(node) == null && Write(node, null) is { } record)
                Records.Add(record);
    }

    /// <summary>The records of all nodes below a container, with the references between them, to be nested in its record.</summary>
    public static List<ArchiveNode> WriteContents(ArchiveBase container) =>
        Write(container.Object.AllBelow<ArchiveBase>(hidden: true).Where(node => node != container), container).Records;

    /// <summary>Writes only these nodes. Parents have to come first, so that groups claim their members.</summary>
    public static SceneWriter Write(IEnumerable<ArchiveBase> nodes, ArchiveBase? container)
    {
        var writer = new SceneWriter([]);
        foreach (var node in nodes)
            if (!writer.written.ContainsKey(node) && writer.Write(node, container) is { } record) writer.Records.Add(record);
        return writer;
    }

    /// <summary>The record of a node, or null if it was not written.</summary>
    public ArchiveNode? Find(ArchiveBase node) => written.GetValueOrDefault(node);

    ArchiveNode? Write(ArchiveBase node, ArchiveBase? container)
    {
        ArchiveNode? record;
        try { record = node.ArchiveForFile(); }
        catch (Exception e)
        {
            Log.Error($"{node} could not be written", e);
            HasFailed = true;
            return null;
        }
        if (record == null) return null;
        written[node] = record;
        record.Index = node.index;
        if (RelativeTransform(node.Transform, container?.Transform) is { } transform) node.SetRecordTransform(record, transform);
        if (node.ParentNode is { } parent && parent != container)
        {
            record.Object = parent.index;
            record.ParentPath = TovixUtils.GetPathNameInParent(node.Transform.Parent!, parent.Transform);
        }
        if (node is not INodeHolder holder) return record;
        foreach (var member in holder.Members.Distinct())
            if (member.Alive() && ContainerOf(member) == node && Write(member, node) is { } memberRecord)
                record.Nodes.Add(memberRecord);
        record.Nodes.Add(ArchiveCom.Get.UnrestoredIn(node.index));
        return record;
    }

    /// <summary>The nearest ancestor group or scene set that lists the node as a member.</summary>
    static ArchiveBase? ContainerOf(ArchiveBase node)
    {
        for (var ancestor = node.Transform.Parent; ancestor != null; ancestor = ancestor.Parent)
            if (ancestor.Get<ArchiveBase>() is INodeHolder holder && holder.Members.Contains(node)) return (ArchiveBase)holder;
        return null;
    }

    /// <summary>
    /// The node's transform relative to its container. Null if that equals its local transform, which is then stored without rounding
    /// errors.
    /// </summary>
    static NodeTransform? RelativeTransform(Transform node, Transform? container)
    {
        if (node.Parent == container || container == null && node.Parent is { LocalToWorld.IsIdentity: true }) return null;
        if (container == null) return new Placement(node.Position, node.Rotation, node.WorldScale).ToRecord();
        var rotation = Quaternion.Normalize(Quaternion.Inverse(container.Rotation) * node.Rotation);
        return new Placement(container.ToLocal(node.Position), rotation, node.WorldScale / container.WorldScale).ToRecord();
    }
}
