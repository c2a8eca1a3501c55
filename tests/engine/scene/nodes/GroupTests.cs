using System.Numerics;
using Tovix.Platform;
using Tovix3;
using VuVOD;
using Xunit;

namespace Tovix.Tests;

public sealed class GroupTests : SceneFileTest
{
    static ArchiveGroup Group(params ArchiveBase[] members)
    {
        var group = Node<ArchiveGroup>(AssetsCom.Get.AddGroup());
        foreach (var member in members) group.AddToGroup(member);
        return group;
    }

    static ArchiveBase Point(float x, float y = 0, float z = 0)
    {
        var point = AssetsCom.Get.AddLocator()!;
        point.Transform.Position = new(x, y, z);
        return point.Get<ArchiveBase>()!;
    }

    static void Delete(ArchiveBase node)
    {
        Ring.Get.RemoveGoEntity(node.index, destroy: true);
        Frames();
    }

    [Fact]
    public void Groups_in_groups_end_where_a_file_could_no_longer_be_read() => Run(() =>
    {
        Send(Method.SelectObject, new SelectObject { Object = AddProp("pro/ball").index });
        for (var i = 0; i < 110; i++) Send(Method.EditGroup, new EditGroup());
        Frames();
        var made = All<ArchiveGroup>().Count();
        Assert.InRange(made, 30, 60);
        Save(File());
        Load(File());
        Assert.Equal(SceneSource.File, ArchiveCom.Get.lastLoad);
        Assert.Equal(made, All<ArchiveGroup>().Count());
    });

    [Fact]
    public void The_lowest_free_number_names_a_group() => Run(() =>
    {
        var groups = new[] { Group(), Group(), Group() };
        Assert.Equal(["组0", "组1", "组2"], groups.Select(static g => g.Object.Name));
        Delete(groups[1]);
        Assert.Equal("组1", Group().Object.Name);
    });

    [Fact]
    public void Deleting_a_group_takes_its_members_along_dissolving_it_does_not() => Run(() =>
    {
        var (inside, moved, free) = (Point(1), Point(2), Point(3));
        var deleted = Group(inside, moved);
        moved.Transform.SetParent(null);
        var dissolved = Group(free);
        dissolved.Transform.Position = new(5, 0, 0);
        dissolved.RemoveGroup();
        Delete(deleted);
        Assert.False(inside.Alive());
        Assert.Null(Ring.Get.GetGoEntity(inside.index));
        Assert.True(moved.Alive());
        Assert.True(free.Alive() && free.Transform.Parent == null);
        Near(new(8, 0, 0), free.Transform.Position);
    });

    [Fact]
    public void The_pivot_moves_alone_the_rest_aligns() => Run(() =>
    {
        var (a, b, dead) = (Point(0, 1), Point(2, 5), Point(9));
        var group = Group(a, b, dead);
        Delete(dead);
        group.ResetAxis();
        Near(new(1, 3, 0), group.Transform.Position);
        Near(new(2, 5, 0), b.Transform.Position);

        var handles = ModelSublineCom.Get;
        handles.isChangeAxis = true;
        handles.onStartOpt!(group.Transform);
        group.Transform.Position += Vector3.One;
        handles.onInOpt!(group.Transform, Vector3.One);
        handles.isChangeAxis = false;
        Near(new(2, 5, 0), b.Transform.Position);

        group.ResetAlignY();
        Near(new(2, 1, 0), b.Transform.Position);
    });

    [Fact]
    public void The_selection_becomes_a_group_where_it_stood() => Run(() =>
    {
        var place = Point(0, 4).Transform;
        var (chair, ball) = (AddProp("pro/chair", new(1, 0, 0)), AddProp("pro/ball", new(3, 0, 0)));
        chair.Transform.SetParent(place);
        ball.Transform.SetParent(place);
        ObjSelectCom.Get.ClearAndAddSelectEntity(chair.Transform, ObjType.Prop, startOpt: true);
        Send(Method.EditGroup, new EditGroup());
        Frames();
        var group = All<ArchiveGroup>().Single();
        Assert.Same(place, group.Transform.Parent);
        Assert.Equal([chair], group.members);
        Near(new(1, 0, 0), chair.Transform.Position);
        Assert.Equal(group.index, Ring.Get.GetGoEntity<SelectedTarget>()!.id);

        group.AddToGroup(ball);
        group.Transform.Position += Vector3.UnitX;
        var copy = GroupCom.Get.CopyGroup(group.index)!;
        Assert.Equal(group.Object.Name, copy.Object.Name);
        Assert.Equal([2, 4], copy.Get<ArchiveGroup>()!.members.Select(static m => MathF.Round(m.Transform.Position.X)));
        Assert.Equal(4, All<ArchiveProp>().Count());

        Send(Method.EditGroup, new EditGroup { OperType = EditGroup.Types.OperType.Remove });
        Frames();
        Assert.Same(place, chair.Transform.Parent);
        Assert.Single(All<ArchiveGroup>());
    });
}
