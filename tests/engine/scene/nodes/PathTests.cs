/*
 * Checks the curve of a path, its editing commands and its storage. Points holds the nodes with
 * two handles between neighbours: the outgoing handle of the first and the incoming one of the
 * second. Two nodes therefore give 4 points and three give 7. Draw builds such a path directly,
 * while SendOperation edits it by command and lets frames pass so that the result can be read.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class PathTests : SceneFileTest
{
    /// <summary>
    /// Called without positions, this leaves a path that exists in the scene but has no points.
    /// </summary>
    static ArchivePath Draw(params ReadOnlySpan<Vector3> positions)
    {
        var path = Node<ArchivePath>(AssetsCom.Get.AddPath());
        foreach (var position in positions) path.AddPoint(position);
        return path;
    }

    static void SendOperation(ArchivePath path, OperPath.Types.OperType operation)
    {
        Send(Method.OperPath, new OperPath { OperType = operation, Index = path.index });
        Frames();
    }

    static void AssertNear(IEnumerable<Vector3> expected, IEnumerable<Vector3> actual)
    {
        // Zip stops at the shorter sequence, so missing or extra points show up only in the count
        // below.
        foreach (var (a, b) in expected.Zip(actual)) Near(a, b);
        Assert.Equal(expected.Count(), actual.Count());
    }

    /// <summary>
    /// The sequence is evaluated anew on each pass, so it follows later changes of the path. Use
    /// ToArray where the values of a certain moment are needed.
    /// </summary>
    static IEnumerable<Vector3> PointPositions(ArchivePath path) => path.Points.Select(static p => p.Position);

    [Fact]
    public void The_curve_goes_smoothly_through_its_nodes() => Run(() =>
    {
        var path = Draw(default, new(3, 0, 0));
        // The outgoing handle lies a third of the way to the new node, at x = 1. The incoming
        // handle of the new node coincides with the node itself.
        AssertNear([default, new(1, 0, 0), new(3, 0, 0), new(3, 0, 0)], PointPositions(path));
        // A single segment is drawn with 100 steps, which makes 101 line points.
        Assert.Equal(101, path.Get<LineRenderer>()!.Points.Length);

        // The last node's outgoing handle is selected, and dragging it mirrors the incoming one.
        var handle = ObjSelectCom.Get.GetLastTranInfo()!.transform;
        handle.Position = new(3, 0, -1);
        Frames();
        // The handle was dragged 1 unit to negative Z from the node at (3, 0, 0), so its
        // counterpart lies 1 unit to positive Z.
        Near(new(3, 0, 1), path.Points[2].Position);
        path.AddPoint(new(3, 0, 3));
        Near(new(3, 0, -1), path.Points[4].Position);
        // With two segments, 0.5 is the node between them and 1 is the end of the path.
        Near(new(3, 0, 0), path.GetPoint(0.5f));
        Near(new(3, 0, 3), path.GetPoint(1));

        path.Transform.Position += Vector3.UnitX;
        Frames();
        // The line is drawn in world coordinates, so its end moves with the path from x = 3 to x =
        // 4. The nearest point to a ray straight down onto that end has to move as well.
        Near(new(4, 0, 3), path.Get<LineRenderer>()!.Points[^1]);
        Near(new(4, 0, 3), path.GetLineNearPos(new(new(4, 5, 3), -Vector3.UnitY)));
    });

    [Fact]
    public void Rollback_removes_segments_until_the_path_is_empty() => Run(() =>
    {
        var path = Draw(default, new(3, 0, 0), new(3, 0, 3));
        SendOperation(path, OperPath.Types.OperType.Rollback);
        // One rollback takes away the last node with its two handles, from 7 points to 4. The next
        // one leaves nothing, because a single remaining node would be no segment.
        AssertNear([default, new(1, 0, 0), new(3, 0, 0), new(3, 0, 0)], PointPositions(path));
        SendOperation(path, OperPath.Types.OperType.Rollback);
        Assert.Empty(path.Points);
        // Rolling back an empty path must do nothing, and points can still be added afterwards. A
        // lone first node is not removed by a rollback.
        SendOperation(path, OperPath.Types.OperType.Rollback);
        path.AddPoint(new(1, 0, 0));
        SendOperation(path, OperPath.Types.OperType.Rollback);
        Assert.Single(path.Points);
        SendOperation(path, OperPath.Types.OperType.AddFinish);
        Assert.Empty(All<ArchivePath>());   // nobody could see or select it
    });

    [Fact]
    public void A_path_survives_save_and_load() => Run(() =>
    {
        var path = Draw(default, new(3, 0, 0), new(3, 0, 3));
        path.AddFinish();
        path.Transform.Position = new(0, 1, 0);
        path.Object.Name = "round the house";
        path.Transform.Euler = new(0, 30, 0);
        // The positions are copied after moving and turning the path, so the comparison covers its
        // transform too, and before loading replaces the scene.
        var positions = PointPositions(path).ToArray();
        Draw();   // nothing to see, and nothing to save
        Save(File());
        Load(File());
        var loaded = (ArchivePath)Named("round the house");
        AssertNear(positions, PointPositions(loaded));
        Near(positions[^1], loaded.Get<LineRenderer>()!.Points[^1]);
        Assert.False(loaded.EditEnable);
        Assert.Same(loaded, Assert.Single(All<ArchivePath>()));

        // The loaded path has a collider.
        var point = loaded.GetPoint(0.3f);
        // The ray starts 1 unit above a place on the curve and goes straight down, so it hits only
        // if the collider follows the curve.
        Assert.True(Physics.Ray(new(point + Vector3.UnitY, -Vector3.UnitY), out var hit) && hit.Object == loaded.Object);
    });

    [Fact]
    public void A_path_without_points_in_the_file_is_loaded_empty() => Run(() =>
    {
        Save(File());
        var scene = Read(File());
        // The node has a type, a name and a borrowed root but no path data. Loading must accept
        // that and still create the path.
        scene.Nodes.Add(new ArchiveNode { Type = NodeType.Path, Name = "round the house", Root = scene.Nodes[0].Root });
        Write(File(), scene);
        Load(File());
        Assert.Empty(((ArchivePath)Named("round the house")).Points);
    });
}
