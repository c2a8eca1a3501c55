using System.Numerics;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>An empty object that parents other nodes so that they are moved, copied and saved together.</summary>
public sealed class ArchiveGroup() : ArchiveBase(NodeType.Group, "组"), INodeHolder, IPivot
{
    const string NamePrefix = "组";
    static readonly IdIndexDic indexDic = new();

    public List<ArchiveBase> members { get; } = [];
    public int groupIndex { get; private set; }

    List<ArchiveBase> INodeHolder.Members => members;

    protected override void Created()
    {
        groupIndex = indexDic.GetId();
        Object.Name = NamePrefix + groupIndex;
    }

    // Groups are restored in a different order than they were created, so each reclaims the number in its saved name.
    void ReclaimNumber(string name)
    {
        if (!name.StartsWith(NamePrefix) || !int.TryParse(name[NamePrefix.Length..], out var number) || number < 0) return;
        if (!indexDic.TryAddId(number)) return;
        indexDic.RemoveId(groupIndex);
        groupIndex = number;
    }

    public override ArchiveNode Archive()
    {
        var record = ArchiveForFile();
        foreach (var member in Contents)
            if (member.Archive() is { } memberRecord) record.Nodes.Add(memberRecord);
        return record;
    }

    internal override ArchiveNode ArchiveForFile() => Record(new GroupExt());

    public override void Unpack(ArchiveNode nd)
    {
        base.Unpack(nd);
        ReclaimNumber(nd.Name);
        Object.Name = NamePrefix + groupIndex;
        foreach (var record in nd.Nodes)
            if (ArchiveCom.Get.CreateArchiveNode(record, this)?.Get<ArchiveBase>() is { } member) AddToGroup(member);
    }

    /// <summary>Adds a member, keeping its world placement.</summary>
    public void AddToGroup(ArchiveBase ab)
    {
        ab.Transform.SetParent(Transform);
        members.Add(ab);
    }

    /// <summary>Dissolves the group: the nodes in it move to its parent. A constraint on the group itself ends with it.</summary>
    public void RemoveGroup()
    {
        tranInfo.IsLockInDisplayLayer = false;
        SetIsLock(false);
        foreach (var node in GetGroupMembers())
            if (node is not ArchiveConstraint constraint || constraint.targetIndex != index) node.Transform.SetParent(Transform.Parent);
        ArchiveCom.Get.DeleteDissolved(this);
    }

    protected override void Destroyed()
    {
        indexDic.RemoveId(groupIndex);
        if (Scenes.Loading) return;   // the whole ring is being discarded
        // The members were destroyed with their parent, so Alive() is false for them and only their entities need removing.
        foreach (var child in Transform.Children)
            if (child.Get<GoEntity>() is { } entity && members.Exists(m => m.Object == child.Object))
                Ring.Get.RemoveGoEntity(entity, destroy: false);
    }

    /// <summary>The nodes that are direct children of the group, in hierarchy order.</summary>
    public ArchiveBase[] GetGroupMembers() =>
        [.. Transform.Children.Select(static child => child.Object.Get<ArchiveBase>()).OfType<ArchiveBase>().Where(static n => n.Alive())];

    // Not the member list: copying, binding and regrouping move nodes into and out of the group without changing that.
    IEnumerable<ArchiveBase> Contents => GetGroupMembers().Where(static node => node is not (ArchiveConstraint or ArchiveAdsorb));

    IEnumerable<Transform> IPivot.Contents => Contents.Select(static node => node.Transform);

    public override void ResetAxis() => ResetAlignCenter();

    /// <summary>Moves the pivot to the average position and rotation of the members.</summary>
    public void ResetAlignCenter()
    {
        var contents = ((IPivot)this).Contents.ToArray();
        var kept = new KeptPlaces(contents);
        Transform.Position = Mean(static item => item.Position);
        Transform.Euler = Mean(static item => item.Euler);
        kept.Restore();

        Vector3 Mean(Func<Transform, Vector3> valueOf) =>
            contents.Aggregate(Vector3.Zero, (sum, item) => sum + valueOf(item)) / Math.Max(contents.Length, 1);
    }

    // These give all members the first member's coordinate on one axis.
    public void ResetAlignX() => AlignMembers(axis: 0);
    public void ResetAlignY() => AlignMembers(axis: 1);
    public void ResetAlignZ() => AlignMembers(axis: 2);

    void AlignMembers(int axis)
    {
        var contents = Contents.ToArray();
        foreach (var member in contents) member.AlignWith(contents[0], axis);
    }
}
