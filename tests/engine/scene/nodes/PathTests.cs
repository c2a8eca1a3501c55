using System.Numerics;
using Tovix.Platform;
using Tovix3;
using VuVOD;
using Xunit;

namespace Tovix.Tests;

public sealed class PathTests : SceneFileTest
{
    static ArchivePath Draw(params ReadOnlySpan<Vector3> places)
    {
        var path = Node<ArchivePath>(AssetsCom.Get.AddPath());
        foreach (var place in places) path.AddPoint(place);
        return path;
    }

    static void Oper(ArchivePath path, OperPath.Types.OperType what)
    {
        Send(Method.OperPath, new OperPath { OperType = what, Index = path.index });
        Frames();
    }

    static void Same(IEnumerable<Vector3> expected, IEnumerable<Vector3> actual)
    {
        foreach (var (a, b) in expected.Zip(actual)) Near(a, b);
        Assert.Equal(expected.Count(), actual.Count());
    }

    static IEnumerable<Vector3> Places(ArchivePath path) => path.Points.Select(static p => p.Position);

    [Fact]
    public void The_curve_goes_smoothly_through_its_nodes() => Run(() =>
    {
        var path = Draw(default, new(3, 0, 0));
        Same([default, new(1, 0, 0), new(3, 0, 0), new(3, 0, 0)], Places(path));
        Assert.Equal(101, path.Get<LineRenderer>()!.Points.Length);

        // The handle beyond the last node is selected: dragging it turns the curve there.
        var handle = ObjSelectCom.Get.GetLastTranInfo()!.transform;
        handle.Position = new(3, 0, -1);
        Frames();
        Near(new(3, 0, 1), path.Points[2].Position);
        path.AddPoint(new(3, 0, 3));
        Near(new(3, 0, -1), path.Points[4].Position);
        Near(new(3, 0, 0), path.GetPoint(0.5f));
        Near(new(3, 0, 3), path.GetPoint(1));

        path.Transform.Position += Vector3.UnitX;
        Frames();
        Near(new(4, 0, 3), path.Get<LineRenderer>()!.Points[^1]);
        Near(new(4, 0, 3), path.GetLineNearPos(new(new(4, 5, 3), -Vector3.UnitY)));
    });

    [Fact]
    public void Rolling_back_ends_with_an_empty_path() => Run(() =>
    {
        var path = Draw(default, new(3, 0, 0), new(3, 0, 3));
        Oper(path, OperPath.Types.OperType.Rollback);
        Same([default, new(1, 0, 0), new(3, 0, 0), new(3, 0, 0)], Places(path));
        Oper(path, OperPath.Types.OperType.Rollback);
        Assert.Empty(path.Points);
        Oper(path, OperPath.Types.OperType.Rollback);
        path.AddPoint(new(1, 0, 0));
        Oper(path, OperPath.Types.OperType.Rollback);
        Assert.Single(path.Points);
    });

    [Fact]
    public void A_drawn_path_comes_back_with_its_points() => Run(() =>
    {
        var path = Draw(default, new(3, 0, 0), new(3, 0, 3));
        path.AddFinish();
        path.Transform.Position = new(0, 1, 0);
        (path.Object.Name, path.Transform.Euler) = ("round the house", new(0, 30, 0));
        var places = Places(path).ToArray();
        var empty = Draw();
        Save(File());
        Load(File());
        var loaded = (ArchivePath)Named("round the house");
        Same(places, Places(loaded));
        Near(places[^1], loaded.Get<LineRenderer>()!.Points[^1]);
        Assert.False(loaded.EditEnable);
        Assert.Empty(((ArchivePath)Named("Path")).Points);

        // It can be tapped, from the side too.
        var at = loaded.GetPoint(0.3f);
        Assert.True(Physics.Ray(new(at + Vector3.UnitY, -Vector3.UnitY), out var hit) && hit.Object == loaded.Object);
    });
}

public sealed class PathTapTests : ViewTest
{
    [Fact]
    public void Taps_on_the_ground_draw_and_those_on_the_sky_do_not() => Run(() =>
    {
        Send(Method.OperPath, new OperPath());
        Frames();
        var path = Ring.Get.GetGoEntityCom<ArchivePath>()!;
        Send(Method.OperPath, new OperPath { OperType = OperPath.Types.OperType.AddPoint, Index = path.index });
        Frames();
        Tap(Middle with { Y = 195 });
        Assert.Empty(path.Points);
        Tap(Middle);
        Frames(30);
        Tap(Middle - new Vector2(40, 20));
        Frames(30);
        Assert.Equal(4, path.Points.Count);
        Assert.All(path.Points, static p => Assert.Equal(0, p.Position.Y, 3));
        Send(Method.OperPath, new OperPath { OperType = OperPath.Types.OperType.AddFinish, Index = path.index });
        Frames();
        Tap(Middle);
        Frames(30);
        Assert.Equal(4, path.Points.Count);
    });
}
