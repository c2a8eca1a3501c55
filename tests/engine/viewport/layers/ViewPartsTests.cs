/*
 * Checks the parts around the main view: the orientation cube, the mini view, and the alignment
 * that lets a light or camera be aimed by moving the view. Most tests send host messages, let
 * frames pass and compare transforms. An alignment begins with IsBegin set and ends with an empty
 * request; in between the aimed object follows the view, and afterwards the user's own view
 * returns. Undo is checked along the way, because aiming must become a step while the borrowed
 * viewpoints must not. The mini view's choice of camera outlives a scene, so tests that open it
 * mostly end with CloseMiniView.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Tovix3.Tools;
using VuVOD;
using Xunit;

namespace Tovix.Tests;

/// <summary>The orientation cube, the mini view, and aligning the view to an object.</summary>
public sealed class ViewPartsTests : ViewTest
{
    /// <summary>
    /// Looked up on each use, because loading a scene replaces the layers.
    /// </summary>
    static CameraAxisCube Cube => LayerCom.Get.layers!.axisCube;

    /// <summary>
    /// Finds a camera by its number. The result is null if there is none, in spite of the return
    /// type, and the test that deletes a camera relies on that.
    /// </summary>
    static ArchiveCamera Shot(int number)
    {
        ArchiveCamera? found = null;
        Ring.Get.Execute<ArchiveCamera>(c => { if (c.cameraIndex == number) found = c; });
        return found!;
    }

    [Fact]
    public void A_click_on_the_cube_turns_the_view_to_that_side() => Run(() =>
    {
        // Look from the front, top and left, so that three sides are visible.
        ViewTransform.Position = OrbitTarget + new Vector3(-3, 3, 4);
        ViewTransform.Rotation = Maths.Look(new(3, -3, -4), Vector3.UnitY);
        // The transform was set directly and not through input, so the input's angles and the
        // archived camera are brought up to date by hand before the click.
        InputCom.Get.UpdateCameraAngleData();
        CameraCom.Get.UpdateArchiveCameraPos();
        Frames(2);
        var distance = Vector3.Distance(ViewTransform.Position, OrbitTarget);
        var middle = new Vector2(Cube.Node.Centre.X, Cube.Node.Centre.Y);
        // A fifth of the height above the middle lies on the top face, so the view should end
        // straight above the target at its old distance.
        Tap(middle + new Vector2(0, Cube.Node.Size.Y * 0.2f));
        var last = ViewTransform.Position;
        var longest = 0f;
        for (var i = 0; i < 90; i++)
        {
            Frames(1);
            longest = Math.Max(longest, Vector3.Distance(last, ViewTransform.Position));
            last = ViewTransform.Position;
        }
        Near(OrbitTarget + Vector3.UnitY * distance, ViewTransform.Position);
        // The distance is the root of 34, about 5.83, so no frame may move the view by more than
        // about 1.46. The lower bound rules out a view that never moved.
        Assert.InRange(longest, 0.01f, distance / 4);   // animated, not a jump

        // A click inside the widget but outside the cube does nothing.
        Tap(middle + Cube.Node.Size * 0.48f);
        Frames(30);
        Near(last, ViewTransform.Position);
    });

    [Fact]
    public void The_host_places_the_cube() => Run(() =>
    {
        Send(Method.AxisCubeOperation, new AxisCubeOperation { Position = new() { X = 40, Y = 30 } });
        Frames(3);
        Assert.Equal(new(40, 30), Cube.Node.Anchored);
        var size = Cube.Node.Size;
        // A request with only a size must leave the position alone, as the one before it with only
        // a position left the size.
        Send(Method.AxisCubeOperation, new AxisCubeOperation { Size = new() { Width = 200, Height = 200 } });
        Frames(3);
        Assert.Equal(new(40, 30), Cube.Node.Anchored);
        Assert.Equal(size * 2, Cube.Node.Size);
    });

    [Fact]
    public void The_mini_view_follows_its_camera() => Run(() =>
    {
        // Announced before the request for camera 77 further down, which logs this error.
        LoggedErrors.Expect("There is no camera \"c_77\"");
        Send(Method.SetMiniView, new SetMiniView
        {
            Oper = SetMiniView.Types.OperType.Open,
            CameraIndex = 0,
            Position = new() { X = 150, Y = 90, Z = 120, W = 68 },
        });
        Frames(3);
        // The rectangle of the request goes to the frame around the mini view, with Z as its width
        // and W as its height.
        var frame = (RectNode)LayerCom.Get.layers!.miniView.Transform.Parent!;
        Assert.True(frame.Object.ActiveInScene);
        // The shift comes before the mask, so this picks out the single bit of the light layer,
        // which the mini camera must not draw.
        Assert.Equal(0u, LayerCom.Get.cameraMini.Mask >> SceneLayers.Light & 1);
        Assert.Equal((new Vector2(150, 90), new Vector2(120, 68)), (frame.Anchored, frame.Size));
        // Camera 0 is the free view, so the mini view has to move along with it.
        ViewTransform.Position += Vector3.UnitX;
        Frames();
        Near(ViewTransform.Position, LayerCom.Get.cameraMini.Transform.Position);

        // A shot camera is shown with its own field of view.
        var shot = Shot(1);
        shot.ViewTransform.Position = new(3, 2, 1);
        shot.cameraNode.Area = 40;
        Send(Method.SetMiniView, new SetMiniView
        {
            Oper = SetMiniView.Types.OperType.Camera,
            CameraIndex = 1,
            Position = new() { X = -1, Z = 100, W = 60 },
        });
        Frames(3);
        Near(new(3, 2, 1), LayerCom.Get.cameraMini.Transform.Position);
        Assert.Equal(TovixUtils.ToLerp(40, 1, 179), LayerCom.Get.cameraMini.FieldOfView, 0.01f);
        // An X of -1 keeps the frame where it was, while the new size of 100 by 60 still applies.
        Assert.Equal((new Vector2(150, 90), new Vector2(100, 60)), (frame.Anchored, frame.Size));

        // An unknown camera changes nothing, and closing the mini view keeps its camera.
        Send(Method.SetMiniView, new SetMiniView
        {
            Oper = SetMiniView.Types.OperType.Camera,
            CameraIndex = 77,
            Position = new() { X = 5, Z = 50, W = 50 },
        });
        Send(Method.SetMiniView, new SetMiniView { Oper = SetMiniView.Types.OperType.Close, CameraIndex = -1 });
        Frames(3);
        Assert.False(LayerCom.Get.cameraMini.Object.ActiveInScene);
        Assert.Equal((1, new Vector2(100, 60)), (LayerCom.Get.miniCameraIndex, frame.Size));
    });

    [Fact]
    public void The_mini_view_keeps_the_shape_of_the_picture_and_its_frame_outlasts_the_scene() => Run(() =>
    {
        var open = new SetMiniView { Oper = SetMiniView.Types.OperType.Open, Position = new() { X = 150, Y = 90, Z = 120, W = 60 } };
        Send(Method.SetMiniView, open);
        Frames(3);
        // The picture is scaled by the smaller of the two ratios to the frame of 120 by 60. For 40
        // by 10 these are 3 and 6, giving 120 by 30; for 20 by 80 they are 6 and 0.75, giving 15
        // by 60.
        foreach (var (width, height, fitted) in new[] { (50, 50, new Vector2(60, 60)), (40, 10, new(120, 30)), (20, 80, new(15, 60)) })
        {
            var texture = new Texture(new Pixels(width, height));
            LayerCom.Get.SetMiniCameraRT(texture);
            LayerCom.Get.ResizeMiniView();
            Near(fitted, LayerCom.Get.layers!.miniView.Node.Size);
            LayerCom.Get.SetMiniCameraRT(null);
        }
        Send(Method.LoadTovixScene, new LoadTovixScene());
        WaitFor(Method.LoadTovixSceneFinished);
        // Without a position in the request, the rectangle can only come from the frame that
        // outlasted the scene.
        open.Position = null;
        Send(Method.SetMiniView, open);
        Frames(3);
        Assert.Equal((new Vector2(150, 90), new Vector2(120, 60)), (LayerCom.Get.miniFrame.Anchored, LayerCom.Get.miniFrame.Size));
        CloseMiniView();
    });

    [Fact]
    public void The_mini_view_shows_its_cameras_own_background_and_effects() => Run(() =>
    {
        Send(Method.SetMiniView, new SetMiniView
        {
            Oper = SetMiniView.Types.OperType.Open,
            CameraIndex = 1,
            Position = new() { X = 150, Y = 90, Z = 120, W = 68 },
        });
        Edit(new() { OperType = EditCameraNode.Types.OperType.SetIsShowBg, OptBool = true });
        // Both ends of the gradient get the same red, so it does not matter which of them the
        // corner shows. 200 of 255 is about 0.78, above the 0.7 asked for.
        foreach (var end in (EditCameraNode.Types.OperType[])[
            EditCameraNode.Types.OperType.SetBgStartColor, EditCameraNode.Types.OperType.SetBgEndColor])
            Edit(new() { OperType = end, OptColor = new() { R = 200, A = 255 } });
        // Kept from before the effect, to show later that the main view was not touched by it.
        var view = Corner(LayerCom.Get.cameraDeputy);
        Assert.True(Corner(LayerCom.Get.cameraMini) is { X: > 0.7f, Y: < 0.1f, Z: < 0.1f });

        var colors = Shot(1).volumeProfile.Get<ColorAdjustments>();
        colors.Active = colors.Saturation.Override = true;
        // At -100 no colour is left, so red and green must be equal.
        colors.Saturation.Value = -100;
        // The profile is changed directly and not by a message, so the change has to be reported
        // before frames can show it.
        Tovix3.Native.EngineChangeCom.Get.Report();
        Frames(2);
        var grey = Corner(LayerCom.Get.cameraMini);
        Assert.Equal(grey.X, grey.Y, 0.02f);
        Assert.Equal(view, Corner(LayerCom.Get.cameraDeputy));
        Assert.NotEqual(grey, view);

        var drawn = Stages.Runs("scene");
        // A report without a real change must not cause the scene to be drawn again.
        Tovix3.Native.EngineChangeCom.Get.Report();
        Frames(2);
        Assert.Equal(drawn, Stages.Runs("scene"));   // the look is still the same
        CloseMiniView();

        static void Edit(EditCameraNode request)
        {
            request.CameraIndex = 1;
            Send(Method.EditCameraNode, request);
            Frames(2);
        }

        static Vector4 Corner(Camera camera) => camera.Target!.Read()[1, 1];
    });

    [Fact]
    public void The_mini_view_goes_over_to_the_free_view_when_its_camera_is_deleted() => Run(() =>
    {
        Send(Method.CreateCamera, new CreateCamera());
        Frames(2);
        Send(Method.SetMiniView, new SetMiniView { Oper = SetMiniView.Types.OperType.Open, CameraIndex = 2 });
        Frames(2);
        Near(Shot(2).Transform.Position, LayerCom.Get.cameraMini.Transform.Position);
        // The request names no object and so acts on the selection, which is the camera just
        // created.
        Send(Method.DelObject, new DelObject());
        Frames(3);
        Assert.Null(Shot(2));
        Assert.Equal(0, LayerCom.Get.miniCameraIndex);
        Near(ViewTransform.Position, LayerCom.Get.cameraMini.Transform.Position);
        CloseMiniView();
    });

    // The choice of the camera outlives the scene.
    static void CloseMiniView()
    {
        // The camera is chosen before closing, because closing with -1 keeps the last choice. The
        // next test thus starts from camera 1.
        Send(Method.SetMiniView, new SetMiniView { Oper = SetMiniView.Types.OperType.Camera, CameraIndex = 1 });
        Send(Method.SetMiniView, new SetMiniView { Oper = SetMiniView.Types.OperType.Close, CameraIndex = -1 });
        Frames(2);
    }

    [Fact]
    public void A_light_follows_the_view_that_is_aligned_to_it() => Run(() =>
    {
        // The light hangs under a group that is away from the origin, so confusing local and world
        // positions would show.
        var group = AssetsCom.Get.AddGroup()!.Transform;
        group.Position = new(1, 0, 0);
        var light = AssetsCom.Get.AddLight(TXLightType.Spot)!;
        light.Transform.Position = new(0, 2, -3);
        light.Transform.Rotation = Quaternion.Identity;
        light.Transform.SetParent(group);
        var position = ViewTransform.Position;
        var rotation = ViewTransform.Rotation;

        Send(Method.AlignViewToSelected, new AlignViewToSelected { IsBegin = true, Index = light.id });
        Frames(2);
        Near(new(0, 2, -3), ViewTransform.Position);
        Drag(Middle, Middle + new Vector2(60, 0));
        Frames(60);
        Near(ViewTransform.Position, light.Transform.Position);
        var aimed = ViewTransform.Forward;
        // The light began with no rotation, facing along Z, so the angle to Z tells how far the
        // drag has turned it.
        Assert.True(Maths.Angle(aimed, Vector3.UnitZ) > 3);
        // The bounds lie five units behind the view, so showing them would take a large turn.
        Framing.Reveal(Bounds.Around(ViewTransform.Position - 5 * aimed, Vector3.One));   // a new object must not aim the light
        Frames(60);
        Near(aimed, ViewTransform.Forward);

        // A host may save at any time. The file has the user's own view, and the light goes on following.
        var camera = ArchiveCom.Get.ArchiveAll(out _).Nodes.First(static node => node.Name == "c_0");
        // The view stands at the light at this moment, yet the saved free camera must have the
        // position from before the alignment.
        Near(position, ProtocalTools.StructToVector3(camera.Root.Position));
        Frames(2);
        Near(aimed, ViewTransform.Forward);

        Send(Method.AlignViewToSelected, new AlignViewToSelected());
        Frames(2);
        Near(position, ViewTransform.Position);
        Assert.True(Maths.Angle(rotation, ViewTransform.Rotation) < 0.1f);
        Near(aimed, light.Transform.Forward);
        Assert.Equal(group, light.Transform.Parent);
        Assert.True(ObjSelectCom.Get.IsSelect(light.Transform));
        OperStackCom.Get.UndoCamera();
        Frames(60);
        Near(position, ViewTransform.Position);   // The viewpoints of the light were not the user's.
        // Undo takes back the aiming only; the light itself must survive it.
        Undo();
        Near(new(0, 2, -3), light.Transform.Position);
        Assert.True(light.Alive());
    });

    [Fact]
    public void A_camera_that_is_aimed_while_the_view_already_looks_through_it_stays_aimed_until_undo() => Run(() =>
    {
        // The view already looks through this camera, so ending the alignment has no other view to
        // return to and must not turn the camera back.
        var camera = CameraCom.Get.Current!;
        var before = camera.ViewTransform.Forward;
        Send(Method.AlignViewToSelected, new AlignViewToSelected { IsBegin = true, Index = camera.index });
        Drag(Middle, Middle + new Vector2(60, 0));
        Frames(60);
        var aimed = camera.ViewTransform.Forward;
        Assert.True(Maths.Angle(before, aimed) > 3);
        Send(Method.AlignViewToSelected, new AlignViewToSelected());
        Frames(2);
        Near(aimed, camera.ViewTransform.Forward);
        Undo();
        Near(before, camera.ViewTransform.Forward);
    });

    [Fact]
    public void A_target_camera_is_selected_by_its_body_after_the_view_was_aligned_to_it() => Run(() =>
    {
        Send(Method.CreateCamera, new CreateCamera { IsTargetCamera = true });
        Frames(2);
        var camera = (ArchiveCamera)ArchiveCom.SelectedNode!;
        Send(Method.AlignViewToSelected, new AlignViewToSelected { IsBegin = true, Index = camera.index });
        Frames(2);
        Send(Method.AlignViewToSelected, new AlignViewToSelected());
        Frames(2);
        // A target camera has a body and a target as separate transforms; the selection must come
        // back to the body.
        Assert.True(ObjSelectCom.Get.IsSelect(camera.cameraTran));
    });

    [Fact]
    public void What_is_composed_through_a_target_camera_is_what_it_sees_afterwards() => Run(() =>
    {
        Send(Method.CreateCamera, new CreateCamera { IsTargetCamera = true });
        Frames(2);
        var camera = (ArchiveCamera)ArchiveCom.SelectedNode!;
        var (before, target) = (camera.cameraTran.Forward, camera.targetTran!.Position);
        var lens = LayerCom.Get.mainCamera.FieldOfView;
        // An area of 50 is halfway between 1 and 179 degrees, which gives the 90 checked below.
        camera.cameraNode.Area = 50;
        Send(Method.AlignViewToSelected, new AlignViewToSelected { IsBegin = true, Index = camera.index });
        Frames(2);
        Assert.Equal(90, LayerCom.Get.mainCamera.FieldOfView, 0.1f);
        Drag(Middle, Middle + new Vector2(60, 0));
        Frames(60);
        // Taken before the alignment ends, since the view then goes back to the user's own place.
        var composed = ViewTransform.LocalToWorld;
        Send(Method.AlignViewToSelected, new AlignViewToSelected());
        Frames(5);
        Assert.Equal(lens, LayerCom.Get.mainCamera.FieldOfView);
        Near(composed.Translation, camera.cameraTran.Position);
        // Transforming the Z axis gives the direction of the composed view; it is normalized in
        // case the matrix holds a scale.
        Near(Vector3.Normalize(Vector3.TransformNormal(Vector3.UnitZ, composed)), camera.cameraTran.Forward);
        Assert.True(Maths.Angle(before, camera.cameraTran.Forward) > 3);
        Undo();
        Near(before, camera.cameraTran.Forward);
        // The direction of such a camera depends on its target, so undo has to restore both.
        Near(target, camera.targetTran!.Position);
    });

    [Fact]
    public void A_sky_that_is_changed_while_the_view_is_aligned_to_a_light_stays() => Run(() =>
    {
        var light = AssetsCom.Get.AddLight(TXLightType.Spot)!;
        var position = ViewTransform.Position;
        Send(Method.AlignViewToSelected, new AlignViewToSelected { IsBegin = true, Index = light.id });
        Frames(2);
        var camera = CameraCom.Get.Current!;
        Send(Method.EditCameraNode, new EditCameraNode
        {
            CameraIndex = camera.cameraIndex,
            OperType = EditCameraNode.Types.OperType.SetIsShowHdr,
            OptBool = false,
        });
        Send(Method.AlignViewToSelected, new AlignViewToSelected());
        Frames(2);
        Near(position, ViewTransform.Position);
        Assert.False(camera.cameraNode.IsShowHdr);
        // One undo is enough to bring the sky back, so ending the alignment must not have put a
        // step of its own on top.
        Undo();
        Assert.True(camera.cameraNode.IsShowHdr);
    });

    [Fact]
    public void Each_time_that_a_light_is_aimed_through_the_view_is_a_step_and_so_is_its_colour() => Run(() =>
    {
        Send(Method.CreateLight, new CreateLight { LType = TXLightType.Spot });
        Frames(2);
        var light = (ArchiveLight)ArchiveCom.SelectedNode!;
        var before = light.Transform.Position;
        var white = light.GetLightData().Color;
        Send(Method.AlignViewToSelected, new AlignViewToSelected { IsBegin = true, Index = light.index });
        Aim();
        var first = light.Transform.Rotation;
        // A request that comes between the two aims. The undo checks below expect each aim as a
        // step of its own.
        Send(Method.GetProjectInfo);
        Aim();
        var node = light.GetLightData();
        node.Color = new() { R = 255, A = 255 };
        Send(Method.EditLightNode, new EditLightNode { Node = node });
        Frames(2);
        var second = light.Transform.Rotation;

        // The steps are now creation, first aim, second aim and colour. The first undo takes the
        // colour and the second the second aim, which redo brings back. Two more undos then leave
        // the light as it was created.
        Undo();
        Assert.Equal(white, light.GetLightData().Color);
        AssertAimed(second);
        Undo();
        AssertAimed(first);
        OperStackCom.Get.Redo();
        Frames(5);
        AssertAimed(second);
        Undo();
        Undo();
        Near(before, light.Transform.Position);
        // With both aims undone, ending the alignment must neither move the light again nor remove
        // it.
        Send(Method.AlignViewToSelected, new AlignViewToSelected());
        Frames(2);
        Near(before, light.Transform.Position);
        Assert.True(light.Alive());

        void AssertAimed(Quaternion rotation)
        {
            Assert.InRange(Maths.Angle(rotation, light.Transform.Rotation), 0, 0.1f);
            // The view has to follow undo and redo as well, or its old direction would aim the
            // light again.
            Assert.InRange(Maths.Angle(rotation, ViewTransform.Rotation), 0, 0.1f);
        }

        void Aim()
        {
            Drag(Middle, Middle + new Vector2(60, 0));
            Frames(60);
        }
    });

    [Fact]
    public void Undo_of_a_light_that_the_view_is_aligned_to_returns_to_the_view_of_the_user() => Run(() =>
    {
        var view = ViewTransform.Position;
        Send(Method.CreateLight, new CreateLight { LType = TXLightType.Spot });
        Frames(2);
        Send(Method.AlignViewToSelected, new AlignViewToSelected { IsBegin = true, Index = ArchiveCom.SelectedNode!.index });
        Frames(2);
        // Creating the light is the step taken back here. The aligned object disappears, so the
        // alignment has to end without a request.
        Undo();
        Frames(2);
        Assert.False(CameraCom.Get.IsAlignViewing);
        Near(view, ViewTransform.Position);
    });

    /// <summary>
    /// Each case starts at camera 0 or 1 and leaves either by a mode or by choosing a camera, never
    /// both. c_2 is the new camera itself, so one round switches to the very camera that is being
    /// aimed.
    /// </summary>
    [Theory]
    [InlineData(1, SetViewMode.Types.ViewMode.Default, null)]
    [InlineData(1, SetViewMode.Types.ViewMode.Manga, null)]
    [InlineData(1, null, "c_2")]
    [InlineData(1, null, "c_0")]
    [InlineData(0, SetViewMode.Types.ViewMode.Camera, null)]
    [InlineData(0, null, "c_2")]
    public void Choosing_another_view_leaves_what_followed_the_view_where_it_was_aimed(
        int from, SetViewMode.Types.ViewMode? mode, string? camera) => Run(() =>
    {
        Send(Method.CreateCamera, new CreateCamera());
        Frames(2);
        var shot = ArchiveCom.SelectedNode!;
        var light = AssetsCom.Get.AddLight(TXLightType.Spot)!.Get<ArchiveBase>()!;
        foreach (var aimed in (ReadOnlySpan<ArchiveBase>)[light, shot])
        {
            // The mode is set before the camera, and the frames after both let the view arrive
            // before its home is noted.
            Show(from == 0 ? SetViewMode.Types.ViewMode.Default : SetViewMode.Types.ViewMode.Camera);
            Send(Method.SetCamera, new SetCamera { Id = $"c_{from}" });
            Frames(2);
            var home = ViewTransform.Position;
            Send(Method.AlignViewToSelected, new AlignViewToSelected { IsBegin = true, Index = aimed.index });
            Frames(2);
            Drag(Middle, Middle + new Vector2(60, 0));
            Frames(60);
            // Noted before leaving, because afterwards the view shows something else.
            var place = ViewTransform.LocalToWorld;

            if (mode is { } other) Show(other);
            if (camera != null) Send(Method.SetCamera, new SetCamera { Id = camera });
            Frames(5);
            Assert.False(CameraCom.Get.IsAlignViewing);
            Near(place.Translation, aimed.Transform.Position);
            Near(Vector3.TransformNormal(Vector3.UnitZ, place), aimed.Transform.Forward);
            // The camera that lent its view must be back at its place, although the aimed object
            // keeps the new one.
            Near(home, Shot(from).Transform.Position);
        }
        Show(SetViewMode.Types.ViewMode.Default);
        Frames(2);

        static void Show(SetViewMode.Types.ViewMode mode) => Send(Method.SetViewMode, new SetViewMode
        {
            Mode = mode,
            MixedStartPos = new(),
            MixedViewSize = new() { Width = 320, Height = 200 },
        });
    });

    [Fact]
    public void What_is_composed_through_a_camera_whose_target_hangs_on_something_stays() => Run(() =>
    {
        Send(Method.CreateCamera, new CreateCamera { IsTargetCamera = true });
        Frames(2);
        var camera = (ArchiveCamera)ArchiveCom.SelectedNode!;
        // The target is now held by a constraint, so aiming cannot move it; the camera has to keep
        // the composed view without that.
        Hang(camera.targetTran!);
        var target = camera.targetTran!.Position;
        var before = camera.cameraTran.Position;

        var tips = Align(camera, () =>
        {
            Drag(Middle, Middle + new Vector2(60, 0));
            Frames(60);
            Wheel(2);
            Frames(60);
        });
        var composed = ViewTransform.LocalToWorld;
        // The drag and the wheel together may show only one tip.
        Assert.Contains("始终朝向", Assert.Single(tips));
        // Makes sure that the view really moved, as the checks below would also hold for a camera
        // left alone.
        Assert.True(Vector3.Distance(before, composed.Translation) > 0.3f);
        Send(Method.AlignViewToSelected, new AlignViewToSelected());
        Frames(5);
        Near(target, camera.targetTran!.Position);
        Near(composed.Translation, camera.cameraTran.Position);
        Near(Vector3.TransformNormal(Vector3.UnitZ, composed), camera.cameraTran.Forward);
    });

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_camera_that_is_locked_or_hangs_on_something_stays_and_so_does_the_view_through_it(bool isLocked) => Run(() =>
    {
        Send(Method.CreateCamera, new CreateCamera());
        Frames(2);
        var camera = (ArchiveCamera)ArchiveCom.SelectedNode!;
        if (isLocked) camera.SetIsLock(true);
        else Hang(camera.Transform);
        var place = camera.Transform.LocalToWorld;
        Assert.Single(Align(camera, LookAround));
        // A turn to a fixed side does not pass through the drag, so it is tried separately and
        // must not move the view either.
        CameraCom.Get.Current!.Get<Tovix3.TxCamera.VirtualCamera>()!.SetCameraAngle(ShortcutViewType.LeftView, CameraCom.Get.Current);
        Frames(60);
        Near(place.Translation, ViewTransform.Position);
        Send(Method.AlignViewToSelected, new AlignViewToSelected());
        Frames(2);
        AssertStays();

        // The second half looks through the camera directly, without an alignment, and tries each
        // way of moving it: drag, wheel, look-at and shortcut.
        Send(Method.SetViewMode, new SetViewMode
        {
            Mode = SetViewMode.Types.ViewMode.Camera,
            MixedStartPos = new(),
            MixedViewSize = new() { Width = 320, Height = 200 },
        });
        Send(Method.SetCamera, new SetCamera { Id = camera.Object.Name });
        Frames(2);
        Assert.Single(TipsOf(LookAround));
        Wheel(3);
        Frames(60);
        AssertStays();
        InputCom.Get.DoLookAt(new(5, 1, 5), Quaternion.Identity, new(5, 1, 8));
        Frames(60);
        AssertStays();
        SendByPerson(Method.SetCameraShortcutViewType,
            new SetCameraShortcutViewType { SType = ShortcutViewType.LeftView, TargetIndex = camera.cameraIndex });
        Frames(60);
        AssertStays();
        Near(place.Translation, ViewTransform.Position);

        camera.SetIsLock(false);
        if (isLocked) LookAround();
        // Once unlocked, the camera must turn with the drag, which shows that the lock had held
        // it. The hanging one gets no drag here and so must still face the same way.
        Assert.Equal(isLocked, Maths.Angle(Vector3.TransformNormal(Vector3.UnitZ, place), camera.Transform.Forward) > 3);
        Send(Method.SetViewMode, new SetViewMode());
        Frames(2);

        static void LookAround()
        {
            Drag(Middle, Middle + new Vector2(60, 0));
            Frames(60);
        }

        void AssertStays()
        {
            Near(place.Translation, camera.Transform.Position);
            Near(Vector3.TransformNormal(Vector3.UnitZ, place), camera.Transform.Forward);
        }
    });

    /// <summary>
    /// Ties the object to a new group with a parent constraint at a value of 100. The transform
    /// must belong to an archived object, whose index finds the constraint.
    /// </summary>
    static void Hang(Transform held)
    {
        var carrier = AssetsCom.Get.AddGroup()!;
        ConstraintCom.Get.GetArchiveConstraint(held.Get<ArchiveBase>()!.index)!.UpdateInfo(ConstraintType.CstParent, new()
        {
            IsOn = true,
            CstType = ConstraintType.CstParent,
            Sliders = { new ConstraintSlider { Value = 100, CstIndex = carrier.id } },
        });
        Frames(2);
    }

    /// <summary>
    /// Returns the tips shown while aligned and leaves the alignment open, so that the caller can
    /// look at the view before ending it.
    /// </summary>
    static List<string> Align(ArchiveCamera camera, Action lookAround) => TipsOf(() =>
    {
        Send(Method.AlignViewToSelected, new AlignViewToSelected { IsBegin = true, Index = camera.index });
        Frames(2);
        lookAround();
    });

    static List<string> TipsOf(Action action)
    {
        var tips = new List<string>();
        // The listener is disposed when the method returns, so tips count only if they appear
        // during the action; the action therefore has to run its own frames.
        using var listener = EventManager.AddEventListener(UIEvent.SHOW_TIPS, (tip, _) => tips.Add(tip));
        action();
        return tips;
    }
}
