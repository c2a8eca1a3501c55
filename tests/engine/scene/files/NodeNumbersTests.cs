/*
 * Checks how NodeNumbers rewrites the numbers in scene records, without building a scene. The
 * records are put together by Node and Chair, changed in place by one NodeNumbers method, and then
 * read back, with payloads unpacked from their Any again. Covered are new indexes with the
 * references that follow them, unique camera numbers, and the removal of group members that are
 * also listed at the top level.
 */
using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class NodeNumbersTests
{
    /// <summary>
    /// Without a payload Ext stays unset, since Any.Pack needs a message.
    /// </summary>
    static ArchiveNode Node(NodeType type, int index, IMessage? ext = null, params ArchiveNode[] nodes) =>
        new() { Type = type, Index = index, Ext = ext == null ? null : Any.Pack(ext), Nodes = { nodes } };

    [Fact]
    public void References_follow_the_new_indexes_and_newer_nodes_stay_newer()
    {
        var child = Node(NodeType.Prop, 3);
        child.Object = 7;
        child.TranInfo = new() { AlignIndex = 5 };
        var binding = new AdsorbInfo { BoneInfo = new() { ActorIndex = 7 } };
        var constraint = new ConstraintNode { Sliders = { new ConstraintSlider { CstIndex = 7 }, new ConstraintSlider { CstIndex = 42 } } };
        ArchiveNode[] records =
        [
            Node(NodeType.Adsorb, 9, new AdsorbExt { Node = new() { TargetIndex = 5, Infos = { binding } } }),
            Node(NodeType.Group, 2, null, Node(NodeType.Prop, 5), child),
            Node(NodeType.Constraint, 1, new ConstraintInfo { TargetIndex = 3, Nodes = { constraint } }),
            Node(NodeType.Actor, 7),
        ];
        var next = 100;
        // New numbers are handed out by ascending old index and not by place in the list: 1, 2, 3,
        // 5, 7 and 9 become 100 to 105.
        NodeNumbers.Renumber(records, () => next++, isSelfContained: true);

        Assert.Equal([105, 101, 100, 104], records.Select(static r => r.Index));
        Assert.Equal((104, 103), (child.Object, child.TranInfo.AlignIndex));
        var adsorb = records[0].Ext.Unpack<AdsorbExt>().Node;
        Assert.Equal((103, 104), (adsorb.TargetIndex, adsorb.Infos[0].BoneInfo.ActorIndex));
        var constraints = records[2].Ext.Unpack<ConstraintInfo>();
        Assert.Equal(102, constraints.TargetIndex);
        // The dangling reference to 42 is cleared, so that it cannot point at an unrelated new node.
        Assert.Equal([104, -1], constraints.Nodes[0].Sliders.Select(static s => s.CstIndex));
    }

    [Fact]
    public void Cameras_keep_their_numbers_and_never_share_one()
    {
        ArchiveNode[] records = [.. new[] { 0, 3, 3, 2, 0 }
            .Select(static n => Node(NodeType.Camera, 0, new VirtualCameraExt { Node = new() { CameraIndex = n } }))];
        // The first holder of a number keeps it. The second 3 becomes 1, the lowest number that no
        // record holds, as 2 belongs to a later record. The second 0 then becomes 4.
        NodeNumbers.MakeCameraNumbersUnique(records);
        Assert.Equal(["c_0", "c_3", "c_1", "c_2", "c_4"], records.Select(static r => r.Name));
        Assert.Equal([0, 3, 1, 2, 4], records.Select(static r => r.Ext.Unpack<VirtualCameraExt>().Node.CameraIndex));
    }

    static ArchiveNode Chair(int index, float x) =>
        new() { Type = NodeType.Prop, Name = "chair", Index = index, Root = new() { Position = new() { X = x } } };

    [Fact]
    public void Only_the_duplicates_of_group_members_are_removed_from_old_files()
    {
        // Two chairs are equal, and one of them is in the inner group. As in older files, members also appear at the top level.
        var inner = Node(NodeType.Group, 0, null, Chair(0, 1), Chair(0, 2));
        var topLevelCopy = inner.Clone();
        topLevelCopy.Index = 4;
        var records = new List<ArchiveNode> { Chair(1, 1), Chair(2, 1), Chair(3, 2), topLevelCopy, Node(NodeType.Group, 5, null, inner) };
        NodeNumbers.RemoveDuplicateMembers(records);

        // Each member removes one equal record: chairs 1 and 3 and the group copy 4 go. Chair 2
        // equals chair 1, but no member is left to match it, so it stays.
        Assert.Equal([2, 5], records.Select(static r => r.Index));
        // A member that had index 0 takes over the index of the record removed for it.
        Assert.Equal(4, records[1].Nodes[0].Index);
        Assert.Equal([1, 3], records[1].Nodes[0].Nodes.Select(static r => r.Index));
    }

    [Fact]
    public void Equal_nodes_in_current_files_are_kept()
    {
        // The member has an index of its own, 3, so the equal chair beside the group is a separate
        // node.
        var records = new List<ArchiveNode> { Chair(1, 1), Node(NodeType.Group, 2, null, Chair(3, 1)) };
        NodeNumbers.RemoveDuplicateMembers(records);
        Assert.Equal(2, records.Count);
    }
}
