using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;

namespace Tovix3;

/// <summary>Prepares records for restoring: assigns new node indexes and updates all references to the old ones.</summary>
static class NodeNumbers
{
    const int NoNode = -1;

    /// <summary>
    /// Gives every record a new index and remaps the references between the records. Newer nodes keep the higher indexes.
    /// </summary>
    /// <param name="isSelfContained">
    /// If true, references to nodes outside the records are cleared. If false, they are kept and refer to existing nodes.
    /// </param>
    public static void Renumber(IReadOnlyList<ArchiveNode> records, Func<int> next, bool isSelfContained)
    {
        var newIndexes = new Dictionary<int, int>();
        var all = new List<ArchiveNode>();
        Visit(records, all.Add);
        foreach (var record in all.OrderBy(static record => record.Index))
        {
            var index = next();
            if (record.Index != 0) newIndexes.TryAdd(record.Index, index);
            record.Index = index;
        }
        Visit(records, record => RemapReferences(record, Map));

        int Map(int old) => old <= 0 ? old : newIndexes.GetValueOrDefault(old, isSelfContained ? NoNode : old);
    }

    static void RemapReferences(ArchiveNode record, Func<int, int> map)
    {
        record.Object = map(record.Object);
        if (record.TranInfo != null) record.TranInfo.AlignIndex = map(record.TranInfo.AlignIndex);
        switch (record.Type)
        {
            case NodeType.Camera:
                EditExt<VirtualCameraExt>(record, camera => camera.TargetIndex = map(camera.TargetIndex));
                break;
            case NodeType.Constraint:
                EditExt<ConstraintInfo>(record, constraints =>
                {
                    constraints.TargetIndex = map(constraints.TargetIndex);
                    foreach (var source in constraints.Nodes.SelectMany(static n => n.Sliders)) source.CstIndex = map(source.CstIndex);
                });
                break;
            case NodeType.Adsorb:
                EditExt<AdsorbExt>(record, adsorb =>
                {
                    adsorb.FormerParent = map(adsorb.FormerParent);
                    if (adsorb.Node == null) return;
                    adsorb.Node.TargetIndex = map(adsorb.Node.TargetIndex);
                    foreach (var info in adsorb.Node.Infos)
                        if (info.BoneInfo != null) info.BoneInfo.ActorIndex = map(info.BoneInfo.ActorIndex);
                });
                break;
        }
    }

    /// <summary>
    /// A camera's number is part of its name, as in "c_3", so cameras keep their numbers. Later duplicates get the lowest number that no
    /// other record uses.
    /// </summary>
    public static void MakeCameraNumbersUnique(IReadOnlyList<ArchiveNode> records)
    {
        var numbers = new IdIndexDic();
        var duplicates = new List<ArchiveNode>();
        Visit(records, record =>
        {
            if (record.Type == NodeType.Camera && Ext<VirtualCameraExt>(record) is { } ext && !numbers.TryAddId(ext.Node?.CameraIndex ?? 0))
                duplicates.Add(record);
        });
        foreach (var record in duplicates)
            EditExt<VirtualCameraExt>(record, ext => (ext.Node ??= new()).CameraIndex = numbers.GetId());
        Visit(records, static record =>
        {
            if (record.Type == NodeType.Camera && Ext<VirtualCameraExt>(record) is { } ext)
                record.Name = "c_" + (ext.Node?.CameraIndex ?? 0);
        });
    }

    /// <summary>
    /// Older files store each group member twice: nested in the group without an index, and again at the top level. For each nested record
    /// this removes one equal top-level record and takes over its index.
    /// </summary>
    public static void RemoveDuplicateMembers(IList<ArchiveNode> records)
    {
        if (!records.Any(static r => Descendants(r).Any(static n => n.Index == 0))) return;
        var dropped = new HashSet<ArchiveNode>(ReferenceEqualityComparer.Instance);   // messages compare by value by default
        var topLevel = records.ToLookup(Content);
        // Outer groups come first, so that the top-level duplicate of an inner group is removed before it can claim any members.
        foreach (var container in records.OrderByDescending(Height).ToArray())
            if (!dropped.Contains(container))
                foreach (var nested in Descendants(container))
                    if (topLevel[Content(nested)].FirstOrDefault(r => r != container && !dropped.Contains(r)) is { } duplicate)
                    {
                        dropped.Add(duplicate);
                        nested.Index = duplicate.Index;
                    }
        for (var i = records.Count - 1; i >= 0; i--)
            if (dropped.Contains(records[i])) records.RemoveAt(i);

        static int Height(ArchiveNode record) => record.Nodes.Count == 0 ? 0 : 1 + record.Nodes.Max(Height);
    }

    /// <summary>The serialized record without its indexes, for comparison.</summary>
    static ByteString Content(ArchiveNode record)
    {
        var copy = record.Clone();
        Visit([copy], static r => r.Index = 0);
        return copy.ToByteString();
    }

    static IEnumerable<ArchiveNode> Descendants(ArchiveNode record) => record.Nodes.SelectMany(static n => Descendants(n).Prepend(n));

    public static void Visit(IEnumerable<ArchiveNode> records, Action<ArchiveNode> visit)
    {
        foreach (var record in records)
        {
            visit(record);
            Visit(record.Nodes, visit);
        }
    }

    static void EditExt<T>(ArchiveNode record, Action<T> edit) where T : class, IMessage<T>, new()
    {
        if (Ext<T>(record) is not { } ext) return;
        edit(ext);
        record.Ext = Any.Pack(ext);
    }

    /// <summary>Returns null for a missing or damaged extension. The error is reported later, when that one node is restored.</summary>
    static T? Ext<T>(ArchiveNode record) where T : class, IMessage<T>, new()
    {
        try { return record.Ext != null && record.Ext.TryUnpack<T>(out var ext) ? ext : null; }
        catch (InvalidProtocolBufferException) { return null; }
    }
}
