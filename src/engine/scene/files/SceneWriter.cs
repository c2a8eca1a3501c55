using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// The records of a whole scene. Each node is written once: members of a group or set inside its record, with their place
/// in it, all others with their place in the scene. One that hangs on another node names it in <see cref="ArchiveNode.Object"/>.
/// </summary>
sealed class SceneWriter
{
    readonly Dictionary<ArchiveBase, ArchiveNode> written = [];

    public List<ArchiveNode> Records { get; } = [];

    /// <summary>Some node could not be written.</summary>
    public bool HasFailed { get; private set; }

    public SceneWriter(IEnumerable<ArchiveBase> nodes)
    {
        foreach (var node in nodes)
            if (node is not ArchiveScene { isFileRoot: true } && HomeOf(node) == null && Write(node, null) is { } record) Records.Add(record);
    }

    /// <summary>Puts a record that could not be restored back to where it was found.</summary>
    public void Keep(ArchiveNode record, ArchiveBase? home)
    {
        if (home != null && written.TryGetValue(home, out var outer)) outer.Nodes.Add(record);
        else Records.Add(record);
    }

    ArchiveNode? Write(ArchiveBase node, ArchiveBase? home)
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
        record.TranInfo = node.tranInfo.Clone();
        if (PlaceIn(node.Transform, home?.Transform) is { } place) node.SetPlace(record, place);
        record.Object = ParentOf(node, home)?.index ?? 0;
        Log.Info($"Save Nd [{record.Index}]: {record.Name}");
        if (node is INodeHolder holder)
            foreach (var member in holder.Members.Distinct())
                if (member.Alive() && HomeOf(member) == node && Write(member, node) is { } inner) record.Nodes.Add(inner);
        return record;
    }

    /// <summary>The group or set in whose record the node stands: the nearest one above it that counts it as a member.</summary>
    static ArchiveBase? HomeOf(ArchiveBase node)
    {
        for (var above = node.Transform.Parent; above != null; above = above.Parent)
            if (above.Get<ArchiveBase>() is INodeHolder holder && holder.Members.Contains(node)) return (ArchiveBase)holder;
        return null;
    }

    /// <summary>The node that this one hangs on, be it by a bone; null when it stands freely in its home.</summary>
    static ArchiveBase? ParentOf(ArchiveBase node, ArchiveBase? home)
    {
        for (var above = node.Transform.Parent; above != null; above = above.Parent)
            if (above.Get<ArchiveBase>() is { } parent) return parent == home || parent is ArchiveScene { isFileRoot: true } ? null : parent;
        return null;
    }

    /// <summary>Null when its own local place says it already: that one comes back without rounding.</summary>
    static NodeTransform? PlaceIn(Transform node, Transform? home)
    {
        if (node.Parent == home || home == null && node.Parent is { LocalToWorld.IsIdentity: true }) return null;
        if (home == null) return new Placement(node.Position, node.Rotation, node.WorldScale).ToRecord();
        var rotation = Quaternion.Normalize(Quaternion.Inverse(home.Rotation) * node.Rotation);
        return new Placement(home.ToLocal(node.Position), rotation, node.WorldScale / home.WorldScale).ToRecord();
    }
}
