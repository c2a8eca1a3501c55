/*
 * Sends the engine the messages and pointer events that a host or user would, and checks where its
 * cameras end up. A typical test sets up a scene, sends a request, runs a number of frames and
 * compares positions, directions or pixels; the frames matter because turns of the free view are
 * animated. Camera 0 goes with the free view, while camera 1 is a shot camera that can be aimed
 * without disturbing it. The tests at the end render the view instead, and compare pictures with
 * and without the range lines of a selected camera or light.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using VuVOD;
using Xunit;
using static Tovix3.UpdateBoxShow.Types;

namespace Tovix.Tests;

public sealed class FramingTests : FigureTest
{
    /// <summary>
    /// Reads the live transform at each use, so a test that wants to compare must store the
    /// Position before it runs more frames.
    /// </summary>
    static Transform ViewTransform => LayerCom.Get.mainCamera.Transform;
    /// <summary>
    /// Single throws when no camera, or more than one, has the index, so a wrong scene fails here
    /// and not in a later comparison.
    /// </summary>
    static ArchiveCamera Camera(int index) => All<ArchiveCamera>().Single(c => c.cameraIndex == index);

    /// <summary>
    /// The default of 34 frames lets a turn of the free view finish. Tests that want to catch the
    /// view in the middle of its turn pass fewer.
    /// </summary>
    static void SetStandardView(ShortcutViewType view, int camera = 0, int frames = 34)
    {
        Send(Method.SetCameraShortcutViewType, new SetCameraShortcutViewType { SType = view, TargetIndex = camera });
        Frames(frames);
    }

    /// <summary>
    /// From leads from the target to the camera, so the camera looks along its negative: LeftView
    /// stands at -X and looks along +X.
    /// </summary>
    static readonly (ShortcutViewType View, Vector3 From)[] StandardViews =
    [
        (ShortcutViewType.FrontView, Vector3.UnitZ),
        (ShortcutViewType.BackView, -Vector3.UnitZ),
        (ShortcutViewType.TopView, Vector3.UnitY),
        (ShortcutViewType.BottomView, -Vector3.UnitY),
        (ShortcutViewType.LeftView, -Vector3.UnitX),
        (ShortcutViewType.RightView, Vector3.UnitX),
    ];

    [Fact]
    public void Every_standard_view_is_reached_from_every_other() => Run(() =>
    {
        // Target and distance are read once, before the first turn. If a turn shifted the target
        // or changed the distance a little, the error would add up and fail a later comparison.
        var target = CameraCom.Get.targetPos;
        var distance = Vector3.Distance(ViewTransform.Position, target);
        // Visit every pair of views in both directions.
        for (var i = 0; i < StandardViews.Length; i++)
        {
            // For i = 0 the order is 0, 1, 0, 2, 0 and so on up to 5, 0. Each pair is thus passed
            // there and back, which makes 6 + 2 * 15 = 36 turns in all.
            AssertReaches(i);
            for (var j = i + 1; j < StandardViews.Length; j++)
            {
                AssertReaches(j);
                AssertReaches(i);
            }
        }

        void AssertReaches(int i)
        {
            var (view, from) = StandardViews[i];
            SetStandardView(view, frames: 34);
            Near(target + from * distance, ViewTransform.Position);
            Assert.True(Maths.Angle(ViewTransform.Forward, -from) < 0.1f, $"{view}");
            // Camera 0 in the scene data has to follow the view, not just the camera that renders
            // it.
            Near(ViewTransform.Position, Camera(0).Transform.Position);
        }
    });

    [Fact]
    public void The_turn_to_a_standard_view_is_animated_and_a_touch_interrupts_it() => Run(() =>
    {
        SetStandardView(ShortcutViewType.FrontView);
        var start = ViewTransform.Position;
        // One frame only, so that the view is caught at the start of its turn by 180 degrees.
        SetStandardView(ShortcutViewType.BackView, frames: 1);
        // The angle is measured around the target. A jump would give 180 and a turn that has not
        // begun 0, while 30 to 40 shows an animated first step.
        var angle = Maths.Angle(start - CameraCom.Get.targetPos, ViewTransform.Position - CameraCom.Get.targetPos);
        Assert.InRange(angle, 30, 40);
        Input.Send(new() { Kind = InputKind.Down, Position = new(160, 100) });
        // A few frames pass before the position is stored, so that the press has taken effect. The
        // ten frames after it would show a turn that goes on under the finger.
        Frames(3);
        var held = ViewTransform.Position;
        Frames(10);
        Assert.Equal(held, ViewTransform.Position);
        Input.Send(new() { Kind = InputKind.Up, Position = new(160, 100) });
        Frames(30);
    });

    /// <summary>
    /// The wheel interrupts the turn after 1 to 12 frames, because a roll that exists only in the
    /// middle of the turn would be missed by a single moment.
    /// </summary>
    [Theory]
    [InlineData(ShortcutViewType.BackView), InlineData(ShortcutViewType.LeftView), InlineData(ShortcutViewType.TopView)]
    public void Whoever_interrupts_the_turn_to_a_standard_view_finds_a_level_horizon(ShortcutViewType view) => Run(() =>
    {
        for (var frames = 1; frames <= 12; frames++)
        {
            // Each round starts from the same oblique view, so that the rounds do not depend on
            // where the one before has ended.
            CameraCom.Get.AlignViewToTran2(Maths.Look(new(0.1f, -0.5f, -1), Vector3.UnitY), new(0, 2, 2));
            SetStandardView(view, frames: frames);
            Input.Send(new() { Kind = InputKind.Wheel, Position = new(160, 100), Wheel = Vector2.UnitY });
            Frames(30);
            // A right vector without height means no roll. The up vector may be horizontal, as it
            // is when the view looks straight down, hence the small negative limit.
            Assert.Equal(0, ViewTransform.Right.Y, 0.001f);
            Assert.True(ViewTransform.Up.Y > -0.001f, $"upside down after {frames} frames");
        }
    });

    [Theory]
    [InlineData(ShortcutViewType.TopView), InlineData(ShortcutViewType.BottomView)]
    public void A_short_drag_does_not_turn_a_view_from_the_top_or_bottom_upside_down(ShortcutViewType view) => Run(() =>
    {
        // The first counts catch the turn at different stages, and 34 is a finished one. Both drag
        // directions are needed, as only one of them leads across the pole.
        foreach (var frames in new[] { 6, 10, 20, 34 })
            foreach (var pixels in new[] { -12, 12 })
            {
                CameraCom.Get.AlignViewToTran2(Maths.Look(new(0.1f, -0.5f, -1), Vector3.UnitY), new(0, 2, 2));
                SetStandardView(view, frames: frames);
                DragDown(pixels);
                Assert.True(ViewTransform.Up.Y > -0.001f, $"upside down after {frames} frames and {pixels} pixels");
            }

        // A long one goes over the top.
        CameraCom.Get.AlignViewToTran2(Maths.Look(new(0, -1, -1), Vector3.UnitY), new(0, 2, 2));
        // The view starts 45 degrees below the horizon, so this drag is long enough to pass the
        // vertical, and the up vector then points downwards. It shows that the short drags above
        // are not simply blocked.
        DragDown(60);
        Assert.True(ViewTransform.Up.Y < -0.1f);

        // A positive count lowers the pixel's Y: 60 leads from (160, 100) to (160, 40). Press,
        // move and release come in separate frames, and the 40 frames at the end let the view come
        // to rest before the caller looks at it.
        static void DragDown(int pixels)
        {
            var start = new Vector2(160, 100);
            var end = start - new Vector2(0, pixels);
            Input.Send(new() { Kind = InputKind.Down, Position = start });
            Frames(1);
            Input.Send(new() { Kind = InputKind.Move, Position = end });
            Frames(1);
            Input.Send(new() { Kind = InputKind.Up, Position = end });
            Frames(40);
        }
    });

    /// <summary>
    /// A single frame has to be enough here, unlike for the free view, which needs many. The free
    /// view must also stay where it is.
    /// </summary>
    [Fact]
    public void A_camera_that_is_not_current_is_turned_immediately() => Run(() =>
    {
        var view = ViewTransform.Position;
        // The distance to the camera's own target tPos is taken before the turn, since the turn
        // has to keep it.
        var distance = Vector3.Distance(Camera(1).Transform.Position, Camera(1).tPos);
        SetStandardView(ShortcutViewType.LeftView, camera: 1, frames: 1);
        Near(Camera(1).tPos - Vector3.UnitX * distance, Camera(1).Transform.Position);
        Near(view, ViewTransform.Position);
    });

    [Fact]
    public void A_host_aims_the_shot_camera_in_use_and_leaves_the_free_view_alone() => Run(() =>
    {
        var figure = AddActor(at: new(5, 0, 0));
        Frames(40);   // the view has turned to the figure
        var view = ViewTransform.Position;
        Send(Method.SetCamera, new SetCamera { Id = "c_1" });
        Frames();
        Send(Method.UpdateBoxShow, new UpdateBoxShow { SType = ShowType.All, CName = "c_1" });
        Frames(2);
        // The request names camera 1, so the free view stored above must not change, while
        // cameraMain has to show what camera 1 sees.
        SetStandardView(ShortcutViewType.FrontView, camera: 1);
        Near(view, ViewTransform.Position);
        var shot = LayerCom.Get.cameraMain.Transform;
        Near(Camera(1).Transform.Position, shot.Position);
        Near(-Vector3.UnitZ, shot.Forward);
        // Seen from the front, a camera aimed at the figure shares its X of 5. The tolerance of
        // 0.2 leaves room for a bounding box that is not quite centred.
        Assert.Equal(figure.Transform.Position.X, shot.Position.X, 0.2f);

        // Without a camera index the request goes to camera 0 and turns the free view, even though
        // a shot camera is in use.
        SetStandardView(ShortcutViewType.LeftView);
        Near(Vector3.UnitX, ViewTransform.Forward);
    });

    [Theory]
    [InlineData(0), InlineData(1)]
    public void A_framed_object_is_fully_visible_and_not_too_small(int camera) => Run(() =>
    {
        var chair = AddProp("pro/chair", new(12, 0, 5));
        ObjSelectCom.Get.ClearAndAddSelectEntitys([chair]);
        // An empty name addresses the free view, and c_1 the shot camera.
        Send(Method.UpdateBoxShow, new UpdateBoxShow { SType = ShowType.Select, CName = camera == 0 ? "" : "c_1" });
        Frames(60);
        LookThrough(camera);

        var renderCamera = camera == 0 ? LayerCom.Get.cameraDeputy : LayerCom.Get.cameraMain;
        // A camera that has no target yet borrows the deputy's before its pixel size is read.
        renderCamera.Target ??= LayerCom.Get.cameraDeputy.Target;
        var box = TovixUtils.CalculateBounds(chair.Transform);
        Near(box.Center, CameraCom.Get.targetPos);
        // Four of the eight corners are enough: the lowest and highest corner, and the two that
        // lie above and below them. They cover the full height at two opposite edges of the box.
        var corners = new[] { box.Min, box.Max, box.Min with { Y = box.Max.Y }, box.Max with { Y = box.Min.Y } }
            .Select(renderCamera.ToPixel).ToArray();
        Assert.All(corners, p =>
            Assert.True(p.Z > 0 && p.X > 0 && p.Y > 0 && p.X < renderCamera.SizePx.X && p.Y < renderCamera.SizePx.Y, $"{p}"));
        // In a picture 200 pixels high the chair has to take up between 40 and 200 of them.
        Assert.InRange(corners.Max(static p => p.Y) - corners.Min(static p => p.Y), renderCamera.SizePx.Y * 0.2f, renderCamera.SizePx.Y);
    });

    [Fact]
    public void Framing_an_object_again_does_not_turn_the_view() => Run(() =>
    {
        ObjSelectCom.Get.ClearAndAddSelectEntitys([AddProp("pro/chair", new(2, 0, 1))]);
        // CoveredPixels is static, so it is put back in the finally block even if an assertion
        // fails. The substitute reports one covered strip at a single side, which makes the
        // picture's free area lopsided.
        var original = Framing.CoveredPixels;
        Framing.CoveredPixels = static () => [new(0, 0, 100, 200)];
        try
        {
            var framed = Frame();
            // Compares the whole viewpoint for exact equality. An offset for the covered strip
            // that was applied anew to the last result would show up in the second framing.
            Assert.Equal(framed, Frame());
        }
        finally { Framing.CoveredPixels = original; }

        static Viewpoint Frame()
        {
            Send(Method.UpdateBoxShow, new UpdateBoxShow { SType = ShowType.Select });
            Frames(60);
            return CameraCom.Get.View;
        }
    });

    [Theory, InlineData(0), InlineData(1)]
    public void A_face_is_framed_from_its_front_and_the_whole_figure_not_from_above(int camera) => Run(() =>
    {
        var figure = AddActor();
        // Turned by 150 degrees, the figure shows whether the camera looks for the face or merely
        // keeps its own direction.
        figure.Transform.Rotation = Maths.AngleAxis(150, Vector3.UnitY);
        Frames(2);
        Send(Method.UpdateBoxShow, new UpdateBoxShow { SType = ShowType.Face, CName = "c_" + camera });
        Frames(60);
        // The camera looks against the figure's forward direction, so its negated forward has to
        // lie within 15 degrees of the figure's.
        Assert.InRange(Maths.Angle(figure.Transform.Forward, -Camera(camera).Transform.Forward), 0, 15);
        // Its arms are stretched out, and must not count.
        var head = figure.Object.Below<FKComponet>()!.GetHeadBounds().Center;
        if (camera == 0) Assert.True(Framing.IsInPicture(Bounds.Around(head, new(0.25f))));
        Send(Method.UpdateBoxShow, new UpdateBoxShow { SType = ShowType.All, CName = "c_" + camera });
        Frames(60);
        // The limit of 0.5 equals a pitch of 30 degrees up or down, since sin 30 = 0.5.
        Assert.InRange(Camera(camera).Transform.Forward.Y, -0.5f, 0.5f);
    });

    [Theory, InlineData(true, 3), InlineData(false, 0)]
    public void A_person_frames_the_face_of_the_selected_figure_and_a_host_the_one_in_view(bool isPerson, float x) => Run(() =>
    {
        AddActor();
        // The selected figure stands at X = 3, and the view looks at the other one at X = 0. The X
        // of the target therefore tells which of them was framed.
        Select(AddActor(at: new(3, 0, 0)));
        CameraCom.Get.View = Viewpoint.Looking(new(0, 1.5f, 4), Maths.AngleAxis(180, Vector3.UnitY), metres: 4);
        var request = new UpdateBoxShow { SType = ShowType.Face };
        if (isPerson) SendByPerson(Method.UpdateBoxShow, request);
        else Send(Method.UpdateBoxShow, request);
        Frames(60);
        Assert.Equal(x, CameraCom.Get.targetPos.X, 0.1f);
    });

    [Fact]
    public void View_undo_returns_in_one_step_to_the_view_that_framing_a_face_has_replaced() => Run(() =>
    {
        AddActor().Transform.Rotation = Maths.AngleAxis(150, Vector3.UnitY);
        Frames(40);   // the view has turned to the figure
        var before = ViewTransform.Position;
        Send(Method.UpdateBoxShow, new UpdateBoxShow { SType = ShowType.Face, CName = "c_0" });
        Frames(60);
        // Makes sure that framing has moved the view at all, as otherwise the undo would have
        // nothing to prove.
        Assert.True(Vector3.Distance(before, ViewTransform.Position) > 1);
        OperStackCom.Get.UndoCamera();
        Frames(60);
        Near(before, ViewTransform.Position);
    });

    [Theory, InlineData(false, ShowType.Select, "选中"), InlineData(true, ShowType.All, "目标相机")]
    public void The_user_is_told_why_nothing_is_framed(bool isTargetCamera, ShowType what, string reason) => Run(() =>
    {
        // The chair keeps the scene from being empty, so the reason must lie in the missing
        // selection or in the mode of the camera.
        AddProp("pro/chair");
        Camera(1).SwitchCameraMode(isTargetCamera);
        var tips = new List<string>();
        using var listener = EventManager.AddEventListener(UIEvent.SHOW_TIPS, (tip, _) => tips.Add(tip));
        Send(Method.UpdateBoxShow, new UpdateBoxShow { SType = what, CName = "c_1" });
        Frames();
        // Single also demands that the user gets exactly one tip and not a series of them.
        Assert.Contains(reason, Assert.Single(tips));
    });

    [Fact]
    public void Framing_everything_ignores_cameras() => Run(() =>
    {
        var chair = AddProp("pro/chair");
        Send(Method.UpdateBoxShow, new UpdateBoxShow { SType = ShowType.All });
        Frames(60);
        // The centre of the chair alone is expected. Cameras that counted as content would enlarge
        // the bounds and shift it.
        Near(TovixUtils.CalculateBounds(chair.Transform).Center, CameraCom.Get.targetPos);
        Assert.InRange(Vector3.Distance(ViewTransform.Position, chair.Transform.Position), 1, 8);
    });

    [Fact]
    public void Framing_an_empty_scene_leaves_the_view() => Run(() =>
    {
        var before = ViewTransform.Position;
        Send(Method.UpdateBoxShow, new UpdateBoxShow { SType = ShowType.Auto });
        Frames(60);
        Near(before, ViewTransform.Position);
    });

    [Fact]
    public void A_node_without_geometry_is_framed_by_its_position() => Run(() =>
    {
        var group = Node<ArchiveGroup>(AssetsCom.Get.AddGroup());
        group.Transform.Position = new(0, 4, 0);
        // A group without children has no bounds, so its position has to serve as the target. The
        // lower limit of the distance below keeps the camera from ending up inside that point.
        ObjSelectCom.Get.UpdateBoxSelect(ShowType.SceneObject, "", group.index);
        Frames(60);
        Near(new(0, 4, 0), CameraCom.Get.targetPos);
        Assert.InRange(Vector3.Distance(ViewTransform.Position, new(0, 4, 0)), 0.1f, 2);
    });

    [Fact]
    public void Repeated_copies_form_an_evenly_spaced_row() => Run(() =>
    {
        var chair = AddProp("pro/chair", new(1, 0, 0));
        var selection = ObjSelectCom.Get;
        selection.ClearAndAddSelectEntitys([chair]);
        Copy();
        // The first copy lies on its source, as there is no step to repeat yet. Moving it by 2
        // along Z sets the step, and the next two copies land at 4 and 6.
        Near(new(1, 0, 0), Newest.Position);
        Newest.Position = new(1, 0, 2);
        Copy();
        Copy();
        Assert.Equal([0f, 2, 4, 6], All<ArchiveProp>().Select(static p => MathF.Round(p.Transform.Position.Z, 3)));

        selection.ClearOldSelect();   // as a tap does
        Copy();
        // With the selection cleared the last chair is still copied, but the step is forgotten, so
        // the copy stays at Z = 6 instead of 8.
        Near(new(1, 0, 6), Newest.Position);

        // Two lights share an id but do not continue each other's row.
        selection.ClearAndAddSelectEntitys([All<ArchiveLight>().Single()]);
        Copy();
        var second = Node<ArchiveLight>(AssetsCom.Get.AddLight(TXLightType.Point));
        second.Transform.Position = new(0, 9, 0);
        selection.ClearAndAddSelectEntitys([second]);
        Copy();
        Near(new(0, 9, 0), selection.GetLastTranInfo()!.transform.Position);

    });

    /// <summary>
    /// Relies on All returning the props in the order in which they were added.
    /// </summary>
    static Transform Newest => All<ArchiveProp>().Last().Transform;

    static void Copy()
    {
        Send(Method.CopyObject, new CopyObject { OperType = Tovix3.CopyObject.Types.OperType.CopySelf });
        Frames();
    }

    [Fact]
    public void Selected_cameras_and_lights_show_their_range() => Run(() =>
    {
        // Camera frustums are drawn green, and light ranges orange.
        ViewTransform.Position = new(0, 4, 14);
        ViewTransform.LookAt(new(-2, 3, 5));
        // No green may be there beforehand, as green pixels of another origin would blur the
        // counts below.
        Assert.Equal(0, CountColours().Green);
        ObjSelectCom.Get.ClearAndAddSelectEntitys([Camera(1)]);
        var green = CountColours().Green;
        Camera(1).cameraNode.IsShowRangeSubline = false;
        // Only the range lines are switched off between the two counts while the camera stays
        // selected, so the difference is theirs alone.
        Assert.InRange(green - CountColours().Green, 50, 5000);

        foreach (var kind in (TXLightType[])[TXLightType.Point, TXLightType.Spot, TXLightType.Directional])
        {
            var light = Node<ArchiveLight>(AssetsCom.Get.AddLight(kind));
            light.Transform.Position = new(-2, 3, 5);
            light.Transform.Euler = new(90, 0, 0);
            light.Get<Light>()!.Range = 2;
            SelectWithoutGizmo(light);
            var withRange = CountColours().Orange;
            light.isShowRangeSubline = false;
            Assert.True(withRange > CountColours().Orange + 20, $"{kind}: {withRange}");
            // The light is removed so that the next kind is counted without it.
            Ring.Get.RemoveGoEntity(light.index, destroy: true);
        }
    });

    [Theory]
    [InlineData(TXLightType.Spot), InlineData(TXLightType.Point)]
    public void The_range_of_a_light_is_drawn_as_lines(TXLightType kind) => Run(() =>
    {
        ViewTransform.Position = new(0, 4, 14);
        ViewTransform.LookAt(new(0, 4, 0));
        var light = Node<ArchiveLight>(AssetsCom.Get.AddLight(kind));
        light.Transform.Position = new(0.3f, 7, 5);
        light.Transform.Euler = new(90, 0, 0);
        SelectWithoutGizmo(light);
        var withRange = RenderView();
        light.isShowRangeSubline = false;
        var without = RenderView();
        var changed = 0;
        for (var y = 0; y < without.Height; y++)
            for (var x = 0; x < without.Width; x++)
                if (Vector4.Distance(withRange[x, y], without[x, y]) > 0.01f) changed++;
        // The upper limit rules out a filled shape: of 64,000 pixels, 64 to 5,120 may change.
        Assert.InRange(changed / (float)(without.Width * without.Height), 0.001f, 0.08f);
    });

    // Selects the node without the gizmo, which has the same colours.
    static void SelectWithoutGizmo(ArchiveBase node)
    {
        // The selection must come first, because it brings up the gizmo that the next line takes
        // away.
        ObjSelectCom.Get.ClearAndAddSelectEntitys([node]);
        ModelSublineCom.Get.SetTarget(null, null, updatePos: true);
    }

    /// <summary>
    /// Gizmo and quality are settled before the redraw, so that two pictures differ by what the
    /// test has changed. The frame after Redraw does the rendering, and only then can the target be
    /// read.
    /// </summary>
    static Pixels RenderView()
    {
        ModelSublineCom.Get.SetTarget(null, null, updatePos: true);   // the gizmo's Y arrow is green too
        Quality.Fixed = Quality.Still;
        LayerCom.Get.cameraDeputy.Redraw();
        Frames();
        return LayerCom.Get.cameraDeputy.Target!.Read();
    }

    /// <summary>
    /// Counts by the distance between channels, so grey and white pixels fall out: (0.2, 0.9, 0.2)
    /// is green and (1, 0.6, 0.1) orange. The orange test does not look at the green channel, so a
    /// pure red would count too.
    /// </summary>
    static (int Green, int Orange) CountColours()
    {
        var green = 0;
        var orange = 0;
        var picture = RenderView();
        for (var y = 0; y < picture.Height; y++)
            for (var x = 0; x < picture.Width; x++)
            {
                var c = picture[x, y];
                if (c.Y > c.X + 0.2f && c.Y > c.Z + 0.2f) green++;
                if (c.X > 0.75f && c.X - c.Z > 0.35f) orange++;
            }
        return (green, orange);
    }
}
