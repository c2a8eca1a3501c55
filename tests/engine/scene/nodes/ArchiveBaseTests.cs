/*
 * Checks how scene nodes are placed, aligned, reset, copied and counted. Each test hands its body
 * to Run, changes the scene by messages or by direct calls on nodes, and lets Frames pass before
 * it reads the effect of a message through All. Expected places are world positions, so a node and
 * the model below it can be checked apart when a pivot moves. The nodes, the selection and the
 * Received list are shared within a test, so several tests clear Received just before the step
 * they measure.
 */
using System.Numerics;
using RuruzAdi;
using Tovix3;
using VuVOD;
using Xunit;

namespace Tovix.Tests;

public sealed class ArchiveBaseTests : SceneFileTest
{
    [Fact]
    public void New_props_are_placed_at_the_view_target_without_overlapping() => Run(() =>
    {
        CameraCom.Get.targetPos = new(5, 1, -3);
        // The second chair repeats both Id and Path, so a duplicate must become a node of its own:
        // five sends, five boxes.
        foreach (var name in new[] { "table", "chair", "chair", "windmill", "sword" })
            SendByPerson(Method.AddProp, new AddProp { Id = name, Path = "pro/" + name });
        Frames();
        var boxes = All<ArchiveProp>().Select(static p => TovixUtils.CalculateBounds(p.Transform)).ToArray();
        Assert.Equal(5, boxes.Length);
        // The first prop takes x and z from the view target but not its height: (5, 1, -3) gives
        // (5, 0, -3).
        Near(new(5, 0, -3), All<ArchiveProp>().First().Transform.Position);
        // Each box is compared only with those before it, which covers every pair once; for the
        // first box the slice is empty.
        for (var i = 0; i < boxes.Length; i++) Assert.DoesNotContain(boxes[..i], boxes[i].Intersects);

        AddProp("pro/chair");
        Send(Method.AddActor, new AddActor { Id = "mira", Path = "ch/movable/mira" });
        Frames();
        Assert.NotEqual(default, All<ArchiveActor>().Single().Transform.Position);
    });

    [Fact]
    public void Hosts_place_their_props_and_pictures_by_themselves() => Run(() =>
    {
        CameraCom.Get.targetPos = new(5, 1, -3);
        // The same message through Send instead of SendByPerson leaves the nodes at the origin,
        // even though they overlap there and the view target is elsewhere.
        foreach (var name in new[] { "table", "ball" }) Send(Method.AddProp, new AddProp { Id = name, Path = "pro/" + name });
        Send(Method.ModifyQuad, new ModifyQuad { IsNew = true, Is3D = true, Id = "picture", Path = "quad/picture", Tex = new() });
        Frames();
        Assert.Equal(2, All<ArchiveProp>().Count());
        Assert.All(All<ArchiveProp>().Concat<ArchiveBase>(All<ArchiveQuad>()), static node => Near(default, node.Transform.Position));
    });

    [Fact]
    public void Nodes_align_to_their_target_until_it_is_deleted() => Run(() =>
    {
        // The alignments after the deletion log this error, which has to be announced beforehand.
        LoggedErrors.Expect("There is no node");
        var chair = AddProp("pro/chair", new(1, 2, 3));
        var ball = AddProp("pro/ball", new(7, 8, 9));
        chair.tranInfo.AlignIndex = ball.index;
        // Only the y of the ball is taken over: (1, 2, 3) becomes (1, 8, 3).
        chair.AlignY();
        Near(new(1, 8, 3), chair.Transform.Position);
        Ring.Get.RemoveGoEntity(ball.index, destroy: true);
        chair.AlignX();
        chair.AlignZ();
        // With the ball gone, x stays 1 and z stays 3 instead of becoming 7 and 9, and the stale
        // index is set back to -1.
        Near(new(1, 8, 3), chair.Transform.Position);
        Assert.Equal(-1, chair.tranInfo.AlignIndex);
    });

    [Fact]
    public void A_figure_that_was_dragged_away_from_its_node_aligns_where_it_is_seen() => Run(() =>
    {
        var ball = AddProp("pro/ball", new(7, 8, 9));
        ball.Transform.Euler = new(0, 30, 0);
        Send(Method.AddActor, new AddActor { Id = "mira", Path = "ch/movable/mira" });
        Frames();
        var figure = All<ArchiveActor>().Single();
        var model = figure.rig.Transform;
        // Offsets the model from its node, so that aligning by the node's own transform would give
        // a different result from aligning by the model.
        model.LocalPosition = new(1, 0, 2);
        model.LocalEuler = new(0, 90, 0);
        figure.tranInfo.AlignIndex = ball.index;
        figure.AlignX();
        figure.AlignRotate();
        Near(new(7, 0, model.Position.Z), model.Position);
        Near(new(0, 30, 0), model.Euler);
        // The other direction: a figure that serves as the target is also measured at its model,
        // so the ball takes the model's z and keeps its own x and y.
        ball.tranInfo.AlignIndex = figure.index;
        ball.AlignZ();
        Near(new(7, 8, model.Position.Z), ball.Transform.Position);
    });

    [Fact]
    public void Reset_returns_a_loaded_node_to_its_saved_placement() => Run(() =>
    {
        AddProp("pro/chair", new(1, 2, 3), "chair");
        Save(File());
        Load(File());
        // Looked up by name again, because the node to test is the one that came from the file and
        // holds the saved placement.
        var chair = Named("chair");
        chair.Transform.Position = new(9, 9, 9);
        chair.Transform.Euler = new(0, 90, 0);
        chair.ResetPos();
        chair.ResetAngle();
        Near(new(1, 2, 3), chair.Transform.Position);
        Near(default, chair.Transform.Euler);
    });

    [Fact]
    public void The_pivot_of_a_prop_moves_without_its_model() => Run(() =>
    {
        var chair = AddProp("pro/chair", new(1, 0, 0));
        var model = chair.Transform.Children[0];
        DragPivot(chair.Transform, Vector3.UnitX);
        // The node has moved but its child keeps its world position. ResetAxis then brings the
        // node back to the model, again without moving the model.
        Near(new(1, 0, 0), model.Position);
        chair.ResetAxis();
        Near(new(1, 0, 0), chair.Transform.Position);
        Near(new(1, 0, 0), model.Position);
    });

    [Fact]
    public void Copies_share_nothing_with_their_original() => Run(() =>
    {
        var chair = AddProp("pro/chair", new(1, 0, 0));
        var copy = AssetsCom.Get.CopyAsset(chair)!;
        // Changing the copy's lock would show on the original if both held the same tranInfo.
        copy.SetIsLock(true);
        Assert.False(chair.tranInfo.IsLock);
        Assert.NotEqual(chair.index, copy.index);
        Near(chair.Transform.Position, copy.Transform.Position);
    });

    [Theory]
    [InlineData("reload")]
    [InlineData("copy")]
    [InlineData("replace")]
    public void A_prop_with_an_edited_pivot_stays_in_place(string operation) => Run(() =>
    {
        var chair = AddProp("pro/chair", new(1, 0, 0));
        var gizmo = ModelSublineCom.Get;
        Select(chair);
        // Plays a pivot drag by hand: the flag must be on from the start callback to the progress
        // callback, with the transform changed between them.
        gizmo.isChangeAxis = true;
        gizmo.onStartOpt!(chair.Transform);
        chair.Transform.Position = new(2, 1, 0);
        chair.Transform.Euler = new(0, 40, 0);
        gizmo.onInOpt!(chair.Transform, Vector3.UnitX);
        gizmo.isChangeAxis = false;

        if (operation == "reload") SaveAndReload();
        if (operation == "copy") Send(Method.CopyObject, new CopyObject { OperType = CopyObject.Types.OperType.CopySelf });
        if (operation == "replace") Send(Method.ReplaceObject, new ReplaceObject { Id = "table", Path = "pro/table" });
        Frames(2);

        // Each operation leaves exactly one prop that is not the old object: the reloaded one, the
        // copy or the replacement.
        var result = All<ArchiveProp>().Single(p => p != chair).Transform;
        // The pivot is where it was dragged to, while the model is still at (1, 0, 0) and faces
        // +Z, so neither the shift nor the 40 degree turn reached it.
        Near(new(2, 1, 0), result.Position);
        Near(new(1, 0, 0), result.Children[0].Position);
        Near(Vector3.UnitZ, result.Children[0].Forward);
    });

    [Fact]
    public void Copies_and_self_made_nodes_send_the_new_project_counts_once() => Run(() =>
    {
        var chair = AddProp("pro/chair");
        Select(chair);
        var copySelection = new CopyObject { OperType = CopyObject.Types.OperType.CopySelf };
        Assert.Equal(2, CountsAfter(() => Send(Method.CopyObject, copySelection)).Prop);
        Assert.Equal(2, CountsAfter(() => Send(Method.CopyLight, new CopyLight())).Light);
        Assert.Equal(3, CountsAfter(() => Send(Method.CopyCamera, new CopyCamera { CameraIndex = 1 })).Camera);
        Assert.Equal(3, CountsAfter(() => AssetsCom.Get.LoadDiyArchiveNode(chair.Archive())).Prop);

        static GetProjectInfo CountsAfter(Action action)
        {
            // Drops the messages of earlier steps. Assert.Single below then fails on a missing
            // report as well as on a second one.
            Received.Clear();
            action();
            Frames(2);
            return Assert.Single(Received, static c => c.Main == Method.GetProjectInfo).Details.Unpack<GetProjectInfo>();
        }
    });

    // The mode is single by default, in which only "select all" selects several.
    [Fact]
    public void A_copy_after_select_all_copies_everything() => Run(() =>
    {
        AddProp("pro/chair", Vector3.UnitX);
        AddProp("pro/ball");
        Send(Method.SelectAllObj);
        Send(Method.CopyObject, new CopyObject { OperType = CopyObject.Types.OperType.CopySelf });
        Frames(2);
        // Sorted, because the order of originals and copies is not part of the check. The cameras
        // stay at two: select all does not lead to copies of them.
        Assert.Equal(["ball", "ball", "chair", "chair"], All<ArchiveProp>().Select(static p => p.id).Order());
        Assert.Equal(2, All<ArchiveCamera>().Count());
    });

    [Fact]
    public void Each_copy_sends_a_report() => Run(() =>
    {
        ObjSelectCom.Get.ClearAndAddSelectEntitys([AddProp("pro/chair"), AddProp("pro/ball")]);
        // Cleared after the props are added, so that only reports caused by the copying count: two
        // copies, two reports.
        Received.Clear();
        Send(Method.CopyObject, new CopyObject { OperType = CopyObject.Types.OperType.CopySelf });
        Frames(2);
        Assert.Equal(2, Received.Count(static c => c.Main == Method.GetProjectInfo));
    });

    [Theory]
    [InlineData("pro/windmill", 1), InlineData("pro/chair", 0)]
    public void Only_an_animated_node_joins_the_timeline_and_only_once(string path, int expected) => Run(() =>
    {
        var node = AddProp(path);
        var scans = 0;
        node.Listen(AnimateEvent.SCAN_SCENE_ANIMATION, () => scans++);
        // The second call must neither raise the event again nor add another AnimationCtrl; a
        // windmill ends with one of each, a chair with none.
        node.CheckAnimation();
        node.CheckAnimation();
        Assert.Equal(expected, scans);
        Assert.Equal(expected, node.Object.AllBelow<AnimationCtrl>().Count);
    });
}
