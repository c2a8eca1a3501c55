using System.Numerics;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>An empty object under which other nodes stand, to be moved and kept as one.</summary>
public sealed class ArchiveGroup : ArchiveBase, INodeHolder, IPivot
{
    const string NamePrefix = "组";
    static readonly IdIndexDic indexDic = new();

    readonly List<Vector3> curPos = [], curAngle = [];

    public List<ArchiveBase> members { get; } = [];
    public int groupIndex { get; private set; }

    IReadOnlyList<ArchiveBase> INodeHolder.Members => members;

    public ArchiveGroup() => nodeType = NodeType.Group;

    protected override void Created()
    {
        groupIndex = indexDic.GetId();
        Object.Name = NamePrefix + groupIndex;
    }

    // Groups are made in another order than the one in which they once came: none may swap its number with another.
    void TakeNumber(string name)
    {
        if (!name.StartsWith(NamePrefix) || !int.TryParse(name[NamePrefix.Length..], out var number) || number < 0) return;
        if (Ring.Get.GetGoEntities<ArchiveGroup>().Exists(e => e.Get<ArchiveGroup>()!.groupIndex == number)) return;
        indexDic.RemoveId(groupIndex);
        indexDic.AddId(groupIndex = number);
        Object.Name = NamePrefix + number;
    }

    public override ArchiveNode Archive()
    {
        var record = ArchiveForFile();
        foreach (var member in Living)
            if (member.Archive() is { } inner) record.Nodes.Add(inner);
        return record;
    }

    internal override ArchiveNode ArchiveForFile() => Record(new GroupExt());

    public override void Unpack(ArchiveNode nd)
    {
        base.Unpack(nd);
        TakeNumber(nd.Name);
        Log.Info($"读取到组 : {nd.Name} ==> {Object.Name}");
        Tools.ProtocalTools.SetLocalTransform(nd.Root, Transform);
        foreach (var record in nd.Nodes)
            if (ArchiveCom.Get.CreateArchiveNode(record, this)?.Get<ArchiveBase>() is { } member) AddToGroup(member);
    }

    /// <summary>It stays where it is.</summary>
    public void AddToGroup(ArchiveBase ab)
    {
        ab.Transform.SetParent(Transform);
        members.Add(ab);
    }

    /// <summary>The members that still stand in the group go to its parent; then the group is gone.</summary>
    public void RemoveGroup()
    {
        foreach (var member in Inside) member.Transform.SetParent(Transform.Parent);
        Ring.Get.RemoveGoEntity(index, destroy: true);
    }

    protected override void Destroyed()
    {
        indexDic.RemoveId(groupIndex);
        if (Scenes.Loading) return;   // everything goes, and the ring with it
        // They go with their parent: only the ring has to know. None of them counts as alive any more.
        foreach (var child in Transform.Children)
            if (child.Get<GoEntity>() is { } entity && members.Exists(m => m.Object == child.Object)) Ring.Get.RemoveGoEntity(entity, destroy: false);
    }

    /// <summary>Of all nodes that stand directly in the group, in their order.</summary>
    public ArchiveBase[] GetGroupMembers() =>
        [.. Transform.Children.Select(static child => child.Object.Get<ArchiveBase>()).OfType<ArchiveBase>().Where(static n => n.Alive())];

    // Members deleted on their own stay in the list.
    IEnumerable<ArchiveBase> Living => members.Where(static m => m.Alive());

    ArchiveBase[] Inside => [.. Living.Where(m => m.Transform.Parent == Transform)];

    public void CaptureContents()
    {
        curPos.Clear();
        curAngle.Clear();
        foreach (var member in Living)
        {
            curPos.Add(member.Transform.Position);
            curAngle.Add(member.Transform.Euler);
        }
    }

    public void RestoreContents()
    {
        foreach (var (i, member) in Living.Index().Take(curPos.Count))
            (member.Transform.Position, member.Transform.Euler) = (curPos[i], curAngle[i]);
    }

    public override void ResetAxis() => ResetAlignCenter();

    /// <summary>The pivot goes to the middle of the members.</summary>
    public void ResetAlignCenter()
    {
        CaptureContents();
        Transform.Position = Mean(curPos);
        Transform.Euler = Mean(curAngle);
        RestoreContents();

        static Vector3 Mean(List<Vector3> values) => values.Aggregate(Vector3.Zero, static (sum, v) => sum + v) / Math.Max(values.Count, 1);
    }

    // All members go to the first one's coordinate.
    public void ResetAlignX() => AlignMembers(static (at, first) => at with { X = first.X });
    public void ResetAlignY() => AlignMembers(static (at, first) => at with { Y = first.Y });
    public void ResetAlignZ() => AlignMembers(static (at, first) => at with { Z = first.Z });

    void AlignMembers(Func<Vector3, Vector3, Vector3> align)
    {
        if (Living.FirstOrDefault() is not { } leader) return;
        var first = leader.Transform.Position;
        foreach (var member in Living) member.Transform.Position = align(member.Transform.Position, first);
    }
}
