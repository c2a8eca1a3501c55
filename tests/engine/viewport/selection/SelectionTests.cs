/*
 * Drives selection in the 3D view with taps, lassos and messages, and checks what ObjSelectCom
 * then holds, where the gizmo sits and what the host is told. Tests build cubes with Row or Cube,
 * aim at them through ScreenPosition, act, let frames run so that the action takes effect, and
 * compare Names. The selection, its mode and the selectable types are shared through singletons,
 * so the local Run puts mode and types back after a test. Tests that switch the view mode or the
 * gizmo's mode restore those themselves. Send speaks for the host and SendByPerson for a person,
 * and the two can have different results.
 */
using System.Numerics;
using Google.Protobuf;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using VuVOD;
using Xunit;
using static Tovix3.SetSelectionMode.Types;
using static Tovix3.SetSelectionType.Types;
using ChannelEdit = Tovix3.EditChannelBoxNode.Types.OperType;

namespace Tovix.Tests;

public sealed class SelectionTests : ViewTest
{
    /// <summary>
    /// Joins the names in the order of the selection, so a comparison checks the order too. The
    /// order matters because the gizmo sits on the last item. An empty selection gives an empty
    /// string.
    /// </summary>
    static string Names => string.Join(" ", ObjSelectCom.Get.Selected.Select(static s => s.transform.Object.Name));

    /// <summary>A cube of 40 cm that can be tapped.</summary>
    static ArchiveProp Cube(string name, Vector3 at, Transform? parent = null)
    {
        var item = new SceneObject(name);
        item.Transform.Position = at;
        var node = item.Add<ArchiveProp>();
        // Mesh and collider sit on a child that carries the scale, so the node itself keeps a
        // scale of 1. A test that scales the node multiplies the two: 0.08 on the node gives 0.08
        // * 0.4 = 0.032 m.
        var shape = new SceneObject("form", item.Transform);
        shape.Transform.LocalScale = new(0.4f);
        shape.Add<MeshRenderer>(static renderer =>
        {
            renderer.Mesh = Shapes.Cube();
            renderer.Materials = [new("Lit")];
        });
        shape.Add<BoxCollider>();
        AssetsCom.Get.CreateEntity(item, node, "test/cube", -1);
        if (parent != null) item.Transform.SetParent(parent);
        return node;
    }

    /// <summary>Creates three cubes in a row, seen from the front, with a on the left.</summary>
    static (ArchiveProp a, ArchiveProp b, ArchiveProp c) Row()
    {
        // The view looks along +Z from five metres away, which puts x = -1 on the left. Tests that
        // place something between the view and the cubes, or behind the view, rely on this -5.
        ViewTransform.Position = new(0, 0, -5);
        ViewTransform.Rotation = Quaternion.Identity;
        InputCom.Get.UpdateCameraAngleData();
        return (Cube("a", new(-1, 0, 0)), Cube("b", Vector3.Zero), Cube("c", new(1, 0, 0)));
    }

    /// <summary>
    /// Projects the node's position at the moment of the call and drops the depth. A test that
    /// moves a node must call it again, as an earlier result would still point to the old place.
    /// </summary>
    static Vector2 ScreenPosition(ArchiveBase node)
    {
        var at = ObjSelectCom.GetPosByScreen(node.Transform.Position);
        return new(at.X, at.Y);
    }

    /// <summary>
    /// Received is emptied after the frames have run, so that messages caused by the change of mode
    /// cannot satisfy a later check on what the host was told.
    /// </summary>
    static void SetMode(SelectionMode mode)
    {
        Send(Method.SetSelectionMode, new SetSelectionMode { Mode = mode });
        Frames();
        Received.Clear();
    }

    static void Click(Vector2 at)
    {
        Tap(at);
        Frames(30);   // wait out the double-tap interval
    }

    /// <summary>
    /// Hides the Run of ViewTest to add a cleanup that also happens when an assert throws. Without
    /// it a test that leaves Multi or Lasso mode, or a narrowed list of types, would change the
    /// result of the next one. Light is not in the restored list, and the test of select all counts
    /// on lights being left out.
    /// </summary>
    static new void Run(Action test) => ViewTest.Run(() =>
    {
        try { test(); }
        finally
        {
            SetMode(SelectionMode.Single);
            Send(Method.SetSelectionType, new SetSelectionType
            {
                SelTypes =
                {
                    SelectionType.Actor, SelectionType.Prop, SelectionType.Camera, SelectionType.Quad, SelectionType.Locator,
                    SelectionType.Effect, SelectionType.Path, SelectionType.Ctrl, SelectionType.Group, SelectionType.Note3D,
                },
            });
            Frames();
        }
    });

    /// <summary>
    /// The second selection replaces the figure in Single mode, so its rig must be released and
    /// ikCom becomes null. In Multi mode the figure stays selected next to the cube and ikCom must
    /// remain set.
    /// </summary>
    [Theory]
    [InlineData(SetSelectionMode.Types.SelectionMode.Single, false), InlineData(SetSelectionMode.Types.SelectionMode.Multi, true)]
    public void A_figure_keeps_its_handles_only_while_it_is_selected(SetSelectionMode.Types.SelectionMode mode, bool keeps) => Run(() =>
    {
        var figure = AssetsCom.Get.AddActorCheckLoad("mira", "ch/movable/mira")!.Get<ArchiveActor>()!;
        var cube = Cube("cube", new(2, 0, 0));
        Send(Method.SetSelectionMode, new SetSelectionMode { Mode = mode });
        Send(Method.SelectObject, new SelectObject { Object = figure.index });
        Frames();
        Assert.Same(figure.rig, OptModelIkCom.Get.ikCom);
        Send(Method.SelectObject, new SelectObject { Object = cube.index });
        Frames();
        Assert.Equal(keeps, OptModelIkCom.Get.ikCom != null);
    });

    /// <summary>
    /// The host's choice of an object is kept apart from the person's selection: a DelObject from
    /// the host removes what the host selected last, in whichever mode the person works.
    /// </summary>
    [Theory]
    [InlineData(SelectionMode.Single), InlineData(SelectionMode.Multi), InlineData(SelectionMode.Lasso), InlineData(SelectionMode.All)]
    public void What_a_host_does_with_an_object_leaves_alone_what_a_person_has_selected(SelectionMode mode) => Run(() =>
    {
        var (a, b, c) = Row();
        SendByPerson(Method.SetSelectionMode, new SetSelectionMode { Mode = mode });
        Frames();
        SelectByPerson();
        Send(Method.SelectObject, new SelectObject { Object = c.index });
        Send(Method.DelObject, new DelObject());
        Frames(2);
        Assert.Equal((true, true, false), (a.Alive(), b.Alive(), c.Alive()));

        // No object has the index 999, so the host has nothing selected. Its delete must then do
        // nothing, and must not fall back on a and b, which the person has selected.
        SelectByPerson();
        Send(Method.SelectObject, new SelectObject { Object = 999 });
        Send(Method.DelObject, new DelObject());
        Frames(2);
        Assert.Equal((true, true), (a.Alive(), b.Alive()));

        // The host's choice of b has to outlast a tap on empty space and a new selection by the
        // person. The delete that follows removes b, although a is the one selected on screen.
        Send(Method.SelectObject, new SelectObject { Object = b.index });
        Frames();
        Tap(new(2, 2));   // between two requests of the host
        SelectByPerson(a);
        Send(Method.DelObject, new DelObject());
        Frames(2);
        Assert.Equal((true, false), (a.Alive(), b.Alive()));

        // Writes to the selection directly, because a SelectObject through Send would count as a
        // choice of the host. Without arguments it selects a and b.
        void SelectByPerson(params ArchiveBase[] nodes)
        {
            ObjSelectCom.Get.ClearAndAddSelectEntitys(nodes.Length > 0 ? nodes : [a, b]);
            Frames();
        }
    });

    /// <summary>
    /// A tap with a finger may miss a thin object by a few pixels and still select it, even when
    /// the tap lands squarely on a broader object behind. The pole wins at 2.5 pixels from its
    /// axis, but at 5 pixels the cube behind it does. Where nothing is behind, 2.5 pixels still
    /// select the pole and 9 pixels select nothing.
    /// </summary>
    [Fact]
    public void A_thin_object_is_hit_from_a_few_pixels_away() => Run(() =>
    {
        var (a, b, _) = Row();
        // Moves a back by one metre, which makes room for the broad cube that is later put in
        // front of it.
        a.Transform.Position += new Vector3(0, 0, 1);
        var pole = Cube("pole", new(0, 0, -0.5f));
        pole.Transform.LocalScale = new(0.08f, 4, 0.08f);   // 3 cm wide
        TovixUtils.ChangeSelfAndChildLayer(pole.Transform, SceneLayers.Prop);
        TapWithFinger(ScreenPosition(b) + new Vector2(2.5f, 0));
        Assert.Equal("pole", Names);
        TapWithFinger(ScreenPosition(b) + new Vector2(5, 0));
        Assert.Equal("b", Names);
        TapWithFinger(ScreenPosition(pole) + new Vector2(2.5f, 20));   // above the cube behind it
        Assert.Equal("pole", Names);
        TapWithFinger(ScreenPosition(pole) + new Vector2(9, 20));
        Assert.Equal("", Names);

        // A broad object in front does not take the taps beside it.
        var front = Cube("front", a.Transform.Position + new Vector3(-0.2f, 0, -1));
        TovixUtils.ChangeSelfAndChildLayer(front.Transform, SceneLayers.Prop);
        // The cube stands left of the middle, so the view sees its right side, and the far edge of
        // that side is its outline. Two pixels to the right of it the tap hits a, and the front
        // cube must not claim it although it is as near as the pole was.
        var edge = ObjSelectCom.GetPosByScreen(front.Transform.Position + new Vector3(0.2f, 0, 0.2f));
        TapWithFinger(new(edge.X + 2, edge.Y));
        Assert.Equal("a", Names);

        static void TapWithFinger(Vector2 at)
        {
            InputCom.Get.UnSelectTargetObject();   // The gizmo would take the tap.
            Tap(at, finger: 1);
            Frames(30);
        }
    });

    /// <summary>
    /// A hidden object can still be selected by its index. The host deselects with -1, yet the
    /// message it gets back must carry the index of the object that was deselected.
    /// </summary>
    [Fact]
    public void The_host_is_told_that_a_hidden_object_is_selected_and_deselected() => Run(() =>
    {
        var hidden = Cube("hidden", Vector3.Zero);
        hidden.SetArchiveActive(false, isHideInDisplayLayer: false);
        Assert.Equal(hidden.index, Ask(Method.SelectObject, new SelectObject { Object = hidden.index }).Object);
        Send(Method.UnSelectObject, new UnSelectObject { Object = -1 });
        Assert.Equal(hidden.index, WaitFor<SelectObject>(Method.UnSelectObject).Object);
    });

    [Fact]
    public void A_tap_selects_an_object_and_a_tap_on_empty_space_deselects_it() => Run(() =>
    {
        var (a, b, _) = Row();
        Click(ScreenPosition(a));
        Click(ScreenPosition(b));
        Assert.Equal("b", Names);
        Assert.True(ModelSublineCom.Get.IsTargetObj(b.Transform));
        Assert.Equal(b.index, Ring.Get.GetGoEntity<SelectedTarget>()!.id);
        Assert.Contains(Received, static c => c.Main == Method.OnSelectChangeBy3D);

        // The step from a to b may already have reported a deselection. Clearing here makes sure
        // that the message found below belongs to the tap on empty space.
        Received.Clear();
        Click(new(160, 20));
        Assert.Equal("", Names);
        Assert.True(ModelSublineCom.Get.IsTargetObj(null));
        Assert.Equal(b.index, WaitFor<SelectObject>(Method.UnSelectObject).Object);
    });

    /// <summary>
    /// The camera's body is put in the line of sight to the middle cube, so a click there reaches
    /// the camera first. It must pass on to the cube when the view does not draw the camera's layer
    /// or when cameras are not a selectable type; in the third case the camera takes it.
    /// </summary>
    [Theory]
    [InlineData(true, false, "b"), InlineData(false, true, "b"), InlineData(false, false, "camera")]
    public void What_is_hidden_or_cannot_be_selected_lets_clicks_through(bool isHidden, bool isExcluded, string selected) => Run(() =>
    {
        var (_, cube, _) = Row();
        Send(Method.CreateCamera, new CreateCamera { IsTargetCamera = true });
        Frames();
        var symbol = SceneObject.All<ArchiveCamera>().Last().cameraTran;
        // Halfway between the view at z = -5 and the cube at z = 0.
        symbol.Position = new(0, 0, -2.5f);
        symbol.Rotation = Quaternion.Identity;
        SetMode(SelectionMode.Single);
        var mask = LayerCom.Get.mainCamera.Mask;
        if (isHidden) LayerCom.Get.mainCamera.Mask &= ~(1u << SceneLayers.Camera);
        if (isExcluded) Send(Method.SetSelectionType, new SetSelectionType { SelTypes = { SelectionType.Prop } });
        Frames();
        Click(ScreenPosition(cube));
        // Put back before the assert, since a failing assert would skip the lines after it and
        // leave the camera layer undrawn.
        LayerCom.Get.mainCamera.Mask = mask;
        Assert.Equal(selected, Names);
    });

    /// <summary>
    /// The second tap on the same body tells the modes apart: Single keeps it selected, Multi takes
    /// it out again. The tap aims at cameraTran, the body, and not at the node's own transform.
    /// </summary>
    [Theory]
    [InlineData(SelectionMode.Single, "camera", "camera"), InlineData(SelectionMode.Multi, "camera", "")]
    public void A_tap_on_a_target_camera_selects_or_toggles_its_body(SelectionMode mode, string first, string second) => Run(() =>
    {
        Row();
        Send(Method.CreateCamera, new CreateCamera { IsTargetCamera = true });
        Frames();
        var camera = SceneObject.All<ArchiveCamera>().Last();
        camera.cameraTran.Position = new(0, 1, 0);
        SetMode(mode);
        Frames();
        var at = ObjSelectCom.GetPosByScreen(camera.cameraTran.Position);
        Click(new(at.X, at.Y));
        Assert.Equal(first, Names);
        ModelSublineCom.Get.SetTarget(null, null, updatePos: true);   // it covers the camera
        Click(new(at.X, at.Y));
        Assert.Equal(second, Names);
    });

    [Fact]
    public void Taps_toggle_objects_in_multi_selection() => Run(() =>
    {
        var (a, b, c) = Row();
        SetMode(SelectionMode.Multi);
        Click(ScreenPosition(a));
        Click(ScreenPosition(b));
        Click(ScreenPosition(c));
        Assert.Equal("a b c", Names);
        Click(ScreenPosition(c) - new Vector2(9, 9));   // next to the gizmo, which is now on this cube
        Assert.Equal("a b", Names);
        // With c gone the gizmo goes to b, the last item that remains.
        Assert.True(ModelSublineCom.Get.IsTargetObj(b.Transform));

        // Adding an item that is already selected does not list it twice but moves it to the end,
        // so "a b" becomes "b a" and a is now last.
        ObjSelectCom.Get.AddSelect(a.Transform, ObjType.Prop);
        Assert.Equal("b a", Names);
    });

    /// <summary>
    /// The moves run from (2, 2) to (312, 192) and so enclose the whole row. If the cancel were
    /// handled like a lift, the cubes would be selected.
    /// </summary>
    [Fact]
    public void A_lasso_that_is_interrupted_selects_nothing() => Run(() =>
    {
        Row();
        SetMode(SelectionMode.Lasso);
        Press(new(2, 2));
        for (var i = 1; i <= 10; i++) Move(new(2 + 31 * i, 2 + 19 * i));
        Assert.True(LayerCom.Get.selectBoxRect!.Object.ActiveInScene);
        Input.Send(new() { Kind = InputKind.Cancel });
        Frames(5);
        Assert.Equal("", Names);
        // Both the rectangle and the startLasso flag have to be reset, otherwise the interrupted
        // lasso would live on into the next press.
        Assert.False(LayerCom.Get.selectBoxRect.Object.ActiveInScene || ObjSelectCom.Get.startLasso);
    });

    [Theory]
    [InlineData(SetViewMode.Types.ViewMode.Default), InlineData(SetViewMode.Types.ViewMode.Camera)]
    public void A_lasso_selects_the_visible_objects_inside_it_in_any_view_mode(SetViewMode.Types.ViewMode mode) => Run(() =>
    {
        // Run does not restore the view mode, so this test does it itself, even after a failed
        // assert.
        try
        {
            Ask(Method.SetViewMode, new SetViewMode
            {
                Mode = mode,
                MixedStartPos = new() { X = 40, Y = 20 },
                MixedViewSize = new() { Width = 200, Height = 150 },
            });
            var (a, b, _) = Row();
            // Neither of these may show up in the result: one cube is behind the view, and the
            // other is between a and b, inside the lasso, but hidden.
            Cube("behind", new(-0.5f, 0, -10));
            Cube("hidden", new(-0.5f, 0, 0)).SetArchiveActive(false, isHideInDisplayLayer: false);
            // Taps and the lasso must agree on where an object is on screen.
            Click(ScreenPosition(a));
            Assert.Equal("a", Names);

            SetMode(SelectionMode.Lasso);
            // The two cubes are at the same height on screen, so a lasso from centre to centre
            // would have no height and both would lie on its border, which counts as outside. The
            // margin widens it by 12 pixels at each end, hence the 24 in the check of its width
            // below.
            var margin = new Vector2(12, 12);
            Press(ScreenPosition(b) + margin);
            for (var i = 1; i <= 10; i++) Move(Vector2.Lerp(ScreenPosition(b) + margin, ScreenPosition(a) - margin, i / 10f));
            Assert.True(LayerCom.Get.selectBoxRect!.Object.ActiveInScene);
            Assert.Equal(Vector2.Abs(ScreenPosition(a) - ScreenPosition(b)).X + 24, LayerCom.Get.selectBoxRect.Size.X, 0.5f);
            Lift(ScreenPosition(a) - margin);
            Assert.Equal("a b", Names);
            Assert.False(LayerCom.Get.selectBoxRect.Object.ActiveInScene);
            Assert.Contains(Received, static c => c.Main == Method.OnSelectChangeBy3D);

            // A lasso over empty space replaces the selection with nothing instead of leaving the
            // old one.
            Drag(new(160, 20), new(170, 30));
            Assert.Equal("", Names);
        }
        finally { Ask(Method.SetViewMode, new SetViewMode()); }
    });

    /// <summary>
    /// A target camera has a node transform and a body, cameraTran, in different places. A small
    /// lasso of 16 by 16 pixels around the node finds nothing, while the same lasso around the body
    /// finds the camera.
    /// </summary>
    [Fact]
    public void A_lasso_finds_a_target_camera_by_its_body() => Run(() =>
    {
        Send(Method.CreateCamera, new CreateCamera { IsTargetCamera = true });
        Frames();
        var camera = SceneObject.All<ArchiveCamera>().Last();
        camera.cameraTran.Position = new(0, 1.5f, 0);
        SetMode(SelectionMode.Lasso);
        Frames();
        Assert.Equal("", NamesIn(camera.Transform));
        Assert.Equal("camera", NamesIn(camera.cameraTran));

        string NamesIn(Transform place)
        {
            var at = ObjSelectCom.GetPosByScreen(place.Position).AsVector2();
            Drag(at - new Vector2(8, 8), at + new Vector2(8, 8));
            return Names;
        }
    });

    /// <summary>
    /// The corners may come in either order, as a lasso can be drawn in any direction; the second
    /// assert swaps left and right. A point on the edge, such as (0, 5) or (10, 10), is outside,
    /// and so a rectangle without width contains nothing, not even a point on its own line.
    /// </summary>
    [Theory]
    [InlineData(5, 5, true), InlineData(0, 5, false), InlineData(10, 10, false), InlineData(11, 5, false)]
    public void The_border_of_a_lasso_is_outside(float x, float y, bool isIn)
    {
        Assert.Equal(isIn, ObjSelectCom.IsInRect(0, 0, 10, 10, x, y));
        Assert.Equal(isIn, ObjSelectCom.IsInRect(10, 0, 0, 10, x, y));
        Assert.False(ObjSelectCom.IsInRect(x, 0, x, 10, x, 5));
    }

    [Fact]
    public void Select_all_selects_only_what_is_visible_and_of_a_selectable_type() => Run(() =>
    {
        Row();
        var hidden = Cube("hidden", Vector3.Zero);
        // Not hidden itself, but its parent is, and that must be enough to leave it out.
        Cube("inside", Vector3.Zero, hidden.Transform);
        hidden.SetArchiveActive(false, isHideInDisplayLayer: false);
        AssetsCom.Get.AddPath();   // without points; undo would not show it again
        Send(Method.SelectAllObj);
        Frames();
        Assert.Equal("a b c c_1", Names);   // neither lights nor the current camera
        // Makes c_1 the current camera. It then drops out of the result, and the free view must
        // not take its place.
        Send(Method.SetCamera, new SetCamera { Id = "c_1" });
        Send(Method.SelectAllObj);
        Frames();
        Assert.Equal("a b c", Names);   // nor the free view, which the user does not see as an object

        // Narrowing the types also removes what is already selected and no longer allowed, before
        // any new selection is made.
        Send(Method.SetSelectionType, new SetSelectionType { SelTypes = { SelectionType.Light } });
        Frames();
        Assert.Equal("", Names);
        Send(Method.SelectAllObj);
        Frames();
        Assert.Equal([ObjType.Light], ObjSelectCom.Get.Selected.Select(static s => s.objType));
        Assert.False(ObjSelectCom.Get.CanSelectObjType(ObjType.Prop));
        Assert.False(ObjSelectCom.Get.CanSelectObjType(ObjType.IK));
    });

    /// <summary>
    /// Select all normally ends with c_1, which would then get the gizmo. When that camera cannot
    /// be seen, a visible object has to come last instead, so the expected order is "a b c_1 c".
    /// The view is at z = -5: at -9 the camera is behind it, and at -4.999 it is one millimetre
    /// ahead.
    /// </summary>
    [Theory]
    [InlineData(-9), InlineData(-4.999f)]   // behind the view, and at its viewpoint
    public void Select_all_attaches_the_gizmo_to_a_visible_object(float cameraZ) => Run(() =>
    {
        var (_, _, c) = Row();
        Ring.Get.Execute<ArchiveCamera>(camera => { if (camera.cameraIndex == 1) camera.Transform.Position = new(0, 0, cameraZ); });
        Send(Method.SelectAllObj);
        Frames();
        Assert.Equal("a b c_1 c", Names);
        Assert.True(ModelSublineCom.Get.IsTargetObj(c.Transform));
    });

    // A search through the selection for each added item takes many seconds here; without one it is a few milliseconds.
    [Fact]
    public void Selecting_many_objects_takes_linear_time() => Run(() =>
    {
        var parent = new SceneObject("parent").Transform;
        var items = Enumerable.Range(0, 50_000).Select(_ => new ObjTranInfo(new SceneObject("item", parent).Transform, ObjType.Prop));
        // The query is lazy, so without the array the 50,000 objects would be created inside the
        // measured time, and created anew on a second pass.
        var infos = items.ToArray();
        var before = Environment.CpuUsage.TotalTime;   // a clock would go on while other programs have the processor
        ObjSelectCom.Get.AddSelectEntitys(infos);
        // The lookups are part of the measured time, so a slow IsSelect fails the test as well as
        // a slow add.
        Assert.True(infos.All(static info => ObjSelectCom.Get.IsSelect(info.transform)));
        Assert.InRange((Environment.CpuUsage.TotalTime - before).TotalSeconds, 0, 2);
    });

    /// <summary>
    /// The order decides. With a selected first, adding its child b is refused and returns null;
    /// with b selected first, the parent is still accepted and b stays in the list.
    /// </summary>
    [Fact]
    public void A_child_of_a_selected_parent_is_not_added() => Run(() =>
    {
        var (a, b, _) = Row();
        b.Transform.SetParent(a.Transform);
        SetMode(SelectionMode.Multi);
        ObjSelectCom.Get.AddSelect(a.Transform, ObjType.Prop);
        Assert.Null(ObjSelectCom.Get.AddSelect(b.Transform, ObjType.Prop));
        Assert.Equal("a", Names);

        ObjSelectCom.Get.ClearSelectEntitys();
        ObjSelectCom.Get.AddSelect(b.Transform, ObjType.Prop);
        ObjSelectCom.Get.AddSelect(a.Transform, ObjType.Prop);
        Assert.Equal("b a", Names);
    });

    /// <summary>
    /// The group is selected together with its members a and b, which already follow it as
    /// children. An edit must reach them once: a turn of the group by 30 degrees leaves them at 30,
    /// where a second application would give 60. The cube c is outside the group and has to be
    /// turned by the edit itself.
    /// </summary>
    [Theory]
    [InlineData("drag"), InlineData("number"), InlineData("reset")]
    public void An_edit_of_a_group_and_its_members_counts_once(string edit) => Run(() =>
    {
        var (a, b, c) = Row();
        ObjSelectCom.Get.ClearAndAddSelectEntitys([a, b]);
        Send(Method.EditGroup, new EditGroup());
        Frames();
        var group = a.ParentNode!;
        // Gives the reset something to undo; a and b turn with the group, while c stays at 0.
        if (edit == "reset") group.Transform.Rotation = Maths.FromEuler(new(0, 30, 0));
        SetMode(SelectionMode.Lasso);
        // Covers nearly the whole view and thereby selects members, group and camera alike. The
        // group comes last and so holds the gizmo.
        Drag(new(2, 2), new(318, 198));
        Assert.Equal($"a b c c_1 {group.Object.Name}", Names);

        ModelSublineCom.Get.SetOptType(SublineOptMode.Rotate, isNotice: false);
        Frames();
        if (edit == "drag")
        {
            group.Transform.Euler = new(0, 30, 0);
            ReportGizmoStep(group);
        }
        else if (edit == "number")
            Send(Method.EditChannelBoxNode,
                new EditChannelBoxNode { OperType = ChannelEdit.SetCurValue, CAxis = ChannelAxis.RotateY, OptValue = 30 });
        else Send(Method.EditCurSelectNodes, new EditCurSelectNodes { OperType = EditCurSelectNodes.Types.OperType.ResetAll });
        Frames();
        ModelSublineCom.Get.SetOptType(SublineOptMode.Move, isNotice: false);
        var turned = edit == "reset" ? 0 : 30;
        Assert.Equal([turned, turned, turned, turned], new[] { a, b, c, group }.Select(static node => MathF.Round(node.Transform.Euler.Y)));
    });

    /// <summary>
    /// If the operation were applied to each selected item, AlignX would bring a and b to the same
    /// x, and BindParent would take them out of their group. Applied to the group alone, it keeps
    /// both parents and the distance of one metre between a and b.
    /// </summary>
    [Theory]
    [InlineData(EditCurSelectNodes.Types.OperType.AlignX), InlineData(EditCurSelectNodes.Types.OperType.BindParent)]
    public void A_group_that_is_selected_with_its_members_stays_together(EditCurSelectNodes.Types.OperType operation) => Run(() =>
    {
        var (a, b, target) = Row();
        ObjSelectCom.Get.ClearAndAddSelectEntitys([a, b]);
        Send(Method.EditGroup, new EditGroup());
        Frames();
        var group = a.ParentNode!;
        ObjSelectCom.Get.ClearAndAddSelectEntitys([a, b, group]);
        foreach (var step in (EditCurSelectNodes.Types.OperType[])[EditCurSelectNodes.Types.OperType.BindAlign, operation])
            Send(Method.EditCurSelectNodes, new EditCurSelectNodes { OperType = step, OptValue = target.index });
        Frames();
        Assert.Equal([group, group], [a.ParentNode, b.ParentNode]);
        Near(Vector3.UnitX, b.Transform.Position - a.Transform.Position);
    });

    /// <summary>
    /// The type passed to AddSelect decides, not the kind of node, so plain cubes can stand for the
    /// figure and its handle. Adding the IK item removes the Actor and leaves the Prop.
    /// </summary>
    [Fact]
    public void Selecting_an_IK_handle_deselects_the_figure() => Run(() =>
    {
        var (a, b, c) = Row();
        ObjSelectCom.Get.AddSelect(a.Transform, ObjType.Actor);
        ObjSelectCom.Get.AddSelect(c.Transform, ObjType.Prop);
        ObjSelectCom.Get.AddSelect(b.Transform, ObjType.IK);
        Assert.Equal("c b", Names);
    });

    /// <summary>
    /// Raises the callback through which the gizmo reports a drag. The caller must have changed the
    /// dragged transform beforehand, because the others are then moved by the change found on it;
    /// the frames give the selection time to do so.
    /// </summary>
    static void ReportGizmoStep(ArchiveBase dragged)
    {
        ModelSublineCom.Get.onInOpt!(dragged.Transform, default);
        Frames();
    }

    [Theory]
    [InlineData(TransformSpace.Global), InlineData(TransformSpace.Local)]
    public void Selected_objects_move_together(TransformSpace space) => Run(() =>
    {
        var (a, b, c) = Row();
        a.Transform.Euler = new(0, 90, 0);
        SetSpace(space);
        try
        {
            ObjSelectCom.Get.ClearAndAddSelectEntitys([a, b, c]);
            // The dragged cube is not turned, so its step is (0, 0, 2) in both spaces. In global
            // space a goes from (-1, 0, 0) to (-1, 0, 2). In local space its forward axis points
            // along +X after the turn by 90 degrees, so it ends at (1, 0, 0).
            c.Transform.Position += new Vector3(0, 0, 2);
            ReportGizmoStep(c);
            // In local space each item moves along its own axes; in global space all move alike.
            Near(new(space == TransformSpace.Local ? 1 : -1, 0, space == TransformSpace.Local ? 0 : 2), a);
            Near(new(0, 0, 2), b);

            ModelSublineCom.Get.SetOptType(SublineOptMode.Rotate, isNotice: false);
            Frames();
            // The turn of c is added to what the others have: a goes from 90 to 120 degrees and b
            // from 0 to 30.
            c.Transform.Euler = new(0, 30, 0);
            ReportGizmoStep(c);
            Assert.Equal(120, a.Transform.Euler.Y, 0.01f);
            Assert.Equal(30, b.Transform.Euler.Y, 0.01f);

            // Switching back to move mode does not apply the earlier translation again.
            var rest = a.Transform.Position;
            ModelSublineCom.Get.SetOptType(SublineOptMode.Move, isNotice: false);
            Frames(3);
            Near(rest, a);

            // Values that are written while stopOpt is set are kept.
            ObjSelectCom.Get.stopOpt = true;
            b.Transform.Position = new(0, 5, 0);
            Frames();
            ObjSelectCom.Get.stopOpt = false;
            Frames();
            Near(new(0, 5, 0), b);
        }
        finally
        {
            ObjSelectCom.Get.stopOpt = false;
            ModelSublineCom.Get.SetOptType(SublineOptMode.Move, isNotice: false);
            SetSpace(TransformSpace.Global);
        }

        // The space is set for moving and for rotating separately, so both need a message.
        static void SetSpace(TransformSpace space)
        {
            foreach (var mode in (SublineOptMode[])[SublineOptMode.Move, SublineOptMode.Rotate])
                Send(Method.SetSublineTransformSpace,
                    new SetSublineTransformSpace { Mode = mode, Space = (SetSublineTransformSpace.Types.TransformSpace)space });
            Frames();
        }

        static void Near(Vector3 expected, ArchiveBase node) =>
            Assert.True(Vector3.Distance(expected, node.Transform.Position) < 1e-4f, $"{node.Transform.Position}");
    });

    /// <summary>
    /// The drag of (2, 1, 0) would take the limited cube from the origin to (2, 1, 0). Its upper
    /// limit of 0.5 holds x back while y moves freely, and the locked cube does not move at all.
    /// </summary>
    [Fact]
    public void Objects_that_are_dragged_along_keep_their_locks_and_limits() => Run(() =>
    {
        var (locked, limited, dragged) = Row();
        // The channel edits act on the selection, so the cube is selected alone while it gets its
        // limit; otherwise the others would be limited too.
        ObjSelectCom.Get.ClearAndAddSelectEntitys([limited]);
        foreach (var operation in (ChannelEdit[])[ChannelEdit.SetLimitMaxValue, ChannelEdit.SetIsLimitMax])
            Send(Method.EditChannelBoxNode, new EditChannelBoxNode { OperType = operation, OptValue = 0.5f, OptBool = true });
        Frames();
        locked.SetIsLock(true);
        ObjSelectCom.Get.ClearAndAddSelectEntitys([locked, limited, dragged]);
        dragged.Transform.Position += new Vector3(2, 1, 0);
        ReportGizmoStep(dragged);
        Assert.Equal(new(-1, 0, 0), locked.Transform.Position);
        Assert.Equal(new(0.5f, 1, 0), limited.Transform.Position);
    });

    [Fact]
    public void The_gizmo_moves_to_the_previous_item_when_the_last_is_destroyed() => Run(() =>
    {
        var (a, b, c) = Row();
        ObjSelectCom.Get.ClearAndAddSelectEntitys([a, b, c]);
        Ring.Get.RemoveGoEntity(c.index, destroy: true);
        Frames(2);
        Assert.Equal("a b", Names);
        Assert.True(ModelSublineCom.Get.IsTargetObj(b.Transform));
        // The gizmo jumps by one metre from c to b. That jump must not be taken for a drag, which
        // would move the remaining items along.
        Assert.Equal(new(-1, 0, 0), a.Transform.Position);
    });

    /// <summary>
    /// The list is sorted in place so that a child comes before its parent, at any depth: hand,
    /// then arm, then root. The unrelated bone has no required place, so the check leaves it out.
    /// </summary>
    [Fact]
    public void Bones_are_driven_children_first()
    {
        var root = new SceneObject("root").Transform;
        var arm = new SceneObject("arm", root).Transform;
        var hand = new SceneObject("hand", arm).Transform;
        var other = new SceneObject("other").Transform;
        List<Transform> bones = [root, other, arm, hand];
        ObjSelectCom.ChildrenFirst(bones);
        Assert.True(bones.IndexOf(hand) < bones.IndexOf(arm) && bones.IndexOf(arm) < bones.IndexOf(root), string.Join(" ", bones));
    }

    [Fact]
    public void Deleting_everything_keeps_the_two_built_in_cameras() => Run(() =>
    {
        var (a, b, _) = Row();
        b.Transform.SetParent(a.Transform);
        // Put a built-in camera below a node that will be deleted.
        CameraCom.Get.SetVirtualCamera("c_0");
        var shot = Ring.Get.GetGoEntityList<ArchiveCamera>().Select(static e => e.Get<ArchiveCamera>()!)
            .Single(static c => c.cameraIndex == 1);
        shot.Transform.SetParent(a.Transform);
        Send(Method.CreateCamera, new CreateCamera { IsTargetCamera = true });
        Frames();
        Send(Method.SelectAllObj);
        Send(Method.DelObject, new DelObject());
        Frames(2);

        Assert.Equal("c_0 c_1", string.Join(" ", Ring.Get.GetGoEntityList<ArchiveCamera>().Select(static e => e.Object.Name).Order()));
        Assert.Empty(Ring.Get.GetGoEntities<ArchiveProp>());
        Assert.Empty(Ring.Get.GetGoEntities<ArchiveLocator>());
        Assert.Equal("", Names);
        // The entity was removed through the ring.
        Assert.DoesNotContain(Log.Recent, static line => line.Text.StartsWith("c_2 Destroy !!!"));
    });

    /// <summary>
    /// A person's delete spares the locked cube, and so does a host's when it sets KeepLocked; a
    /// host's plain delete removes all three. One tip is shown when something was spared and none
    /// otherwise, so the same number serves for the cubes left and for the tips.
    /// </summary>
    [Theory]
    [InlineData(true, false, 1), InlineData(false, true, 1), InlineData(false, false, 0)]
    public void Only_a_host_deletes_locked_objects(bool isPerson, bool keepLocked, int remaining) => Run(() =>
    {
        var (a, b, c) = Row();
        b.SetIsLock(true);
        ObjSelectCom.Get.ClearAndAddSelectEntitys([a, b, c]);
        var tips = new List<string>();
        using var listener = EventManager.AddEventListener(UIEvent.SHOW_TIPS, (tip, _) => tips.Add(tip));
        Action<Method, IMessage> send = isPerson ? SendByPerson : Send;
        send(Method.DelObject, new DelObject { KeepLocked = keepLocked });
        Frames(2);
        Assert.Equal((remaining, remaining > 0), (Ring.Get.GetGoEntities<ArchiveProp>().Count(), b.Alive()));
        Assert.Equal(remaining, tips.Count);
    });

    /// <summary>
    /// Two groups are nested, and the locked inner one is not selected itself. Deleting the outer
    /// group must lift the inner one to the top level with its members and their positions intact,
    /// and undo must bring back the outer group as its parent.
    /// </summary>
    [Fact]
    public void A_locked_object_stays_when_the_user_deletes_its_group() => Run(() =>
    {
        var (_, b, c) = Row();
        ObjSelectCom.Get.ClearAndAddSelectEntitys([b, c]);
        Send(Method.EditGroup, new EditGroup { OperType = EditGroup.Types.OperType.CreateBySelect });
        Frames(2);
        var inner = b.ParentNode!;
        inner.SetIsLock(true);
        ObjSelectCom.Get.ClearAndAddSelectEntitys([inner]);
        Send(Method.EditGroup, new EditGroup { OperType = EditGroup.Types.OperType.CreateBySelect });
        Frames(2);
        ObjSelectCom.Get.ClearAndAddSelectEntitys([inner.ParentNode!]);
        SendByPerson(Method.DelObject);
        Frames(2);
        Assert.Single(Ring.Get.GetGoEntities<ArchiveGroup>());
        Assert.Equal((null, inner, inner), (inner.ParentNode, b.ParentNode, c.ParentNode));
        Assert.Equal(new(1, 0, 0), c.Transform.Position);
        Undo();
        Assert.Equal(2, Ring.Get.GetGoEntities<ArchiveGroup>().Count);
        Assert.NotNull(inner.ParentNode);
    });

    /// <summary>
    /// The lock of a group also protects its members, both when everything is deleted and when a
    /// member is selected alone.
    /// </summary>
    [Fact]
    public void What_is_in_a_locked_group_stays_when_the_user_deletes_everything_or_a_member() => Run(() =>
    {
        var (a, b, c) = Row();
        ObjSelectCom.Get.ClearAndAddSelectEntitys([b, c]);
        Send(Method.EditGroup, new EditGroup { OperType = EditGroup.Types.OperType.CreateBySelect });
        Frames(2);
        var group = b.ParentNode!;
        group.SetIsLock(true);
        Send(Method.SelectAllObj);
        SendByPerson(Method.DelObject);
        Frames(2);
        Assert.False(a.Alive());
        ObjSelectCom.Get.ClearAndAddSelectEntitys([b]);
        SendByPerson(Method.DelObject);
        Frames(2);
        Assert.True(b.Alive() && c.Alive());
        Assert.Equal((group, group), (b.ParentNode, c.ParentNode));
        // After the refused delete b is still selected, so the same request succeeds as soon as
        // the group is unlocked.
        group.SetIsLock(false);
        SendByPerson(Method.DelObject);
        Frames(2);
        Assert.False(b.Alive());
    });

    /// <summary>
    /// Three cubes are deleted and two of them are hidden, but the tip counts one. It leaves out a,
    /// which was selected directly, and counts c, which went with its group.
    /// </summary>
    [Fact]
    public void The_user_is_told_of_hidden_objects_that_are_deleted_with_their_group() => Run(() =>
    {
        var (a, b, c) = Row();
        ObjSelectCom.Get.ClearAndAddSelectEntitys([b, c]);
        Send(Method.EditGroup, new EditGroup { OperType = EditGroup.Types.OperType.CreateBySelect });
        Frames(2);
        foreach (var hidden in (ArchiveBase[])[a, c]) hidden.SetArchiveActive(false, isHideInDisplayLayer: false);
        ObjSelectCom.Get.ClearAndAddSelectEntitys([a, b.ParentNode!]);   // whoever selects a hidden object knows of it
        var tips = new List<string>();
        using var listener = EventManager.AddEventListener(UIEvent.SHOW_TIPS, (tip, _) => tips.Add(tip));
        SendByPerson(Method.DelObject);
        Frames(2);
        Assert.Empty(Ring.Get.GetGoEntities<ArchiveProp>());
        Assert.Contains("隐藏的 1 个对象", Assert.Single(tips));
    });

    /// <summary>
    /// The target is a node of its own. Deleting it must leave the camera alive and turn it into
    /// one without a target.
    /// </summary>
    [Fact]
    public void The_target_of_a_camera_can_be_deleted_alone() => Run(() =>
    {
        Send(Method.CreateCamera, new CreateCamera { IsTargetCamera = true });
        Frames();
        var camera = Ring.Get.GetGoEntityList<ArchiveCamera>()[^1].Get<ArchiveCamera>()!;
        ObjSelectCom.Get.ClearAndAddSelectEntitys([camera.targetTran!.Get<ArchiveBase>()!]);
        Send(Method.DelObject, new DelObject());
        Frames(2);
        Assert.False(camera.isTargetCamera);
        Assert.True(camera.Alive());
        Assert.Empty(Ring.Get.GetGoEntities<ArchiveLocator>());
        Assert.Equal("", Names);
    });

    /// <summary>
    /// The selection names the source when copying and the destination when pasting, so it has to
    /// change between the two messages. Position and rotation must both arrive unchanged.
    /// </summary>
    [Fact]
    public void A_transform_is_copied_and_pasted_between_objects() => Run(() =>
    {
        var (a, b, _) = Row();
        a.Transform.Euler = new(0, 45, 0);
        ObjSelectCom.Get.ClearAndAddSelectEntitys([a]);
        Send(Method.CopyObject, new CopyObject { OperType = Tovix3.CopyObject.Types.OperType.CopyProperty });
        Frames();
        ObjSelectCom.Get.ClearAndAddSelectEntitys([b]);
        Send(Method.CopyObject, new CopyObject { OperType = Tovix3.CopyObject.Types.OperType.PasteProperty });
        Frames();
        Assert.Equal((a.Transform.Position, a.Transform.Rotation), (b.Transform.Position, b.Transform.Rotation));
    });
}
