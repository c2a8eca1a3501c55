using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;

namespace Tovix3;

/// <summary>
/// Prepares records for being restored: every node gets a new index, and whatever names a node by its old one follows.
/// </summary>
static class NodeNumbers
{
    const int Nobody = -1;

    /// <param name="isWhole">
    /// The records are a whole scene: a name that none of them bears means nobody. Otherwise it means a node that stands already.
    /// </param>
    public static void Renew(IReadOnlyList<ArchiveNode> records, Func<int> next, bool isWhole)
    {
        var now = new Dictionary<int, int>();
        Visit(records, record =>
        {
            var index = next();
            if (record.Index != 0) now.TryAdd(record.Index, index);
            record.Index = index;
        });
        Visit(records, record => Rename(record, old => old <= 0 ? old : now.TryGetValue(old, out var index) ? index : isWhole ? Nobody : old));
    }

    static void Rename(ArchiveNode record, Func<int, int> now)
    {
        record.Object = now(record.Object);
        if (record.TranInfo != null) record.TranInfo.AlignIndex = now(record.TranInfo.AlignIndex);
        switch (record.Type)
        {
            case NodeType.Constraint:
                Change<ConstraintInfo>(record, ties =>
                {
                    ties.TargetIndex = now(ties.TargetIndex);
                    foreach (var source in ties.Nodes.SelectMany(static n => n.Sliders)) source.CstIndex = now(source.CstIndex);
                });
                break;
            case NodeType.Adsorb:
                Change<AdsorbExt>(record, hold =>
                {
                    if (hold.Node == null) return;
                    hold.Node.TargetIndex = now(hold.Node.TargetIndex);
                    foreach (var info in hold.Node.Infos)
                        if (info.BoneInfo != null) info.BoneInfo.ActorIndex = now(info.BoneInfo.ActorIndex);
                });
                break;
        }
    }

    /// <summary>
    /// Numbers of cameras are names: "c_3". Each keeps its own; of several with the same one, the later ones get the lowest
    /// that no other wants.
    /// </summary>
    public static void SeparateCameras(IReadOnlyList<ArchiveNode> records)
    {
        var (wanted, taken, late) = (new HashSet<int>(), new HashSet<int>(), new List<ArchiveNode>());
        Visit(records, record =>
        {
            if (record.Type == NodeType.Camera && Ext<VirtualCameraExt>(record) is { } ext && !wanted.Add(ext.Node?.CameraIndex ?? 0)) late.Add(record);
        });
        taken.UnionWith(wanted);
        foreach (var record in late)
            Change<VirtualCameraExt>(record, ext =>
            {
                var free = 0;
                while (!taken.Add(free)) free++;
                (ext.Node ??= new()).CameraIndex = free;
            });
        Visit(records, static record =>
        {
            if (record.Type == NodeType.Camera && Ext<VirtualCameraExt>(record) is { } ext) record.Name = "c_" + (ext.Node?.CameraIndex ?? 0);
        });
    }

    /// <summary>
    /// Files used to hold members of groups twice, in the group and beside it. For each nested record without an index one
    /// equal record beside it goes, and leaves its index.
    /// </summary>
    public static void DropDoubles(IList<ArchiveNode> records)
    {
        if (!records.Any(static r => Below(r).Any(static n => n.Index == 0))) return;
        var dropped = new HashSet<ArchiveNode>(ReferenceEqualityComparer.Instance);   // records are equal by content otherwise
        var beside = records.ToLookup(Content);
        // Outer groups first: an inner one beside them goes as a whole, before it could claim its members.
        foreach (var holder in records.OrderByDescending(Height).ToArray())
            if (!dropped.Contains(holder))
                foreach (var nested in Below(holder))
                    if (beside[Content(nested)].FirstOrDefault(r => r != holder && !dropped.Contains(r)) is { } twin)
                    {
                        dropped.Add(twin);
                        nested.Index = twin.Index;
                    }
        for (var i = records.Count - 1; i >= 0; i--)
            if (dropped.Contains(records[i])) records.RemoveAt(i);

        static int Height(ArchiveNode record) => record.Nodes.Count == 0 ? 0 : 1 + record.Nodes.Max(Height);
    }

    /// <summary>All but the indexes.</summary>
    static ByteString Content(ArchiveNode record)
    {
        var plain = record.Clone();
        Visit([plain], static r => r.Index = 0);
        return plain.ToByteString();
    }

    static IEnumerable<ArchiveNode> Below(ArchiveNode record) => record.Nodes.SelectMany(static n => Below(n).Prepend(n));

    public static void Visit(IEnumerable<ArchiveNode> records, Action<ArchiveNode> visit)
    {
        foreach (var record in records)
        {
            visit(record);
            Visit(record.Nodes, visit);
        }
    }

    static void Change<T>(ArchiveNode record, Action<T> change) where T : class, IMessage<T>, new()
    {
        if (Ext<T>(record) is not { } ext) return;
        change(ext);
        record.Ext = Any.Pack(ext);
    }

    /// <summary>Null for a damaged one too: it costs its own node, which says so when it is restored, and no other.</summary>
    static T? Ext<T>(ArchiveNode record) where T : class, IMessage<T>, new()
    {
        try { return record.Ext != null && record.Ext.TryUnpack<T>(out var ext) ? ext : null; }
        catch (InvalidProtocolBufferException) { return null; }
    }
}
