/*
 * Checks which camera fills the view, and with what rectangle and render target, when the view
 * mode, the window size or the scene changes. Mode builds the request that a host would send, and
 * AssertShows compares the layer on screen with the camera's target. The view mode and the window
 * size outlast a test, so tests that change them put them back, mostly in a finally block. Further
 * tests cover the limits of render targets, the order of overlays and the running of animated
 * layers.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Xunit;
using static Tovix3.SetViewMode.Types;

namespace Tovix.Tests;

public sealed class ViewModeTests : ViewTest
{
    /// <summary>
    /// The rectangle goes along with each mode, but the tests expect it to count only for the
    /// camera mode; the default mode fills the window.
    /// </summary>
    static SetViewMode Mode(ViewMode mode, bool fades = false) => new()
    {
        Mode = mode,
        MixedStartPos = new() { X = 40, Y = 20 },
        MixedViewSize = new() { Width = 200, Height = 150 },
        PlayAnimation = fades,
    };

    /// <summary>
    /// The camera's texture must be the one on the layer, and the layer's node must match it in
    /// size, one unit for each pixel. A target left over from an earlier size fails here.
    /// </summary>
    static void AssertShows(Camera camera, Rect rect)
    {
        var view = LayerCom.Get.layers!.curView;
        Assert.Same(camera.Target, view.mainCameraLayer.Texture);
        Assert.Equal(new Vector3(rect.Min, 0), view.Node.Position);
        Assert.Equal(rect.Size, view.Node.Size);
        Assert.Equal(rect.Size, new(camera.Target!.Width, camera.Target.Height));
    }

    [Fact]
    public void The_working_camera_changes_with_the_view() => Run(() =>
    {
        AssertShows(LayerCom.Get.cameraDeputy, new(0, 0, 320, 200));
        try
        {
            // The answer repeats the request, and waiting for it ensures that the change has been
            // made before the checks.
            Assert.Equal(Mode(ViewMode.Camera), Ask(Method.SetViewMode, Mode(ViewMode.Camera)));
            Assert.Same(LayerCom.Get.cameraMain, LayerCom.Get.mainCamera);
            Assert.False(LayerCom.Get.cameraDeputy.IsOn);
            AssertShows(LayerCom.Get.cameraMain, new(40, 20, 200, 150));

            // A drag orbits the main camera, and picking uses the pixels of its render target.
            var before = ViewTransform.Position;
            Drag(Middle, Middle + new Vector2(50, 0));
            Assert.NotEqual(before, ViewTransform.Position);
            // The view starts at 40, 20 in the window, so the window point 160, 100 becomes 120,
            // 80 in the camera's picture.
            Assert.Equal(new(120, 80, 0), InputCom.Get.GetPosByCamera(new(160, 100, 0)));
        }
        finally { Ask(Method.SetViewMode, Mode(ViewMode.Default)); }
        Assert.Same(LayerCom.Get.cameraDeputy, LayerCom.Get.mainCamera);
        AssertShows(LayerCom.Get.cameraDeputy, new(0, 0, 320, 200));
    });

    [Fact]
    public void A_fade_delays_the_answer_and_goes_through_black() => Run(() =>
    {
        Send(Method.SetViewMode, Mode(ViewMode.Default, fades: true));
        // After 13 frames the front layer is nearly opaque and no answer has come. After 27 in all
        // the layer is off again and exactly one answer is there, so a host that waits for it does
        // not see the fade halfway.
        Frames(13);
        Assert.DoesNotContain(Received, c => c.Main == Method.SetViewMode);
        Assert.True(LayerCom.Get.frontLayer!.Color.W > 0.9f);
        Frames(14);
        Assert.Single(Received, c => c.Main == Method.SetViewMode);
        Assert.False(LayerCom.Get.frontLayer.Object.Active);
    });

    [Fact]
    public void Without_a_page_a_camera_fills_the_window() => Run(() =>
    {
        StartInterface();
        try
        {
            // The event carries a mode but no rectangle, so the camera has to take the window's
            // size and follow it when it changes.
            EventManager.Post(MODEL_EVENT.UPDATE_VIEWMODE, ViewMode.Camera);
            Frames(3);
            AssertShows(LayerCom.Get.cameraMain, new(0, 0, 320, 200));
            Screen.Resize(240, 260);
            Frames(3);
            AssertShows(LayerCom.Get.cameraMain, new(0, 0, 240, 260));
        }
        finally
        {
            EventManager.Post(MODEL_EVENT.UPDATE_VIEWMODE, ViewMode.Default);
            Frames(3);
            Screen.Resize(320, 200);
            Frames(3);
        }
    });

    [Fact]
    public void The_view_fills_the_window_whatever_its_size() => Run(() =>
    {
        try
        {
            Screen.Resize(240, 260);
            Frames(3);
            AssertShows(LayerCom.Get.cameraDeputy, new(0, 0, 240, 260));
        }
        finally
        {
            Screen.Resize(320, 200);
            Frames(3);
        }
        AssertShows(LayerCom.Get.cameraDeputy, new(0, 0, 320, 200));
    });

    [Fact]
    public void The_view_mode_survives_a_scene_load() => Run(() =>
    {
        try
        {
            Ask(Method.SetViewMode, Mode(ViewMode.Camera));
            // The load must replace the layers. If the old ones stayed, the last check would pass
            // without the mode having been applied anew.
            var old = LayerCom.Get.layers;
            Send(Method.LoadTovixScene, new LoadTovixScene { ArchiveUUID = "next" });
            WaitFor(Method.LoadTovixSceneFinished);
            Assert.NotSame(old, LayerCom.Get.layers);
            AssertShows(LayerCom.Get.cameraMain, new(40, 20, 200, 150));
        }
        finally { Ask(Method.SetViewMode, Mode(ViewMode.Default)); }
    });

    [Fact]
    public void Render_targets_are_recreated_only_when_the_size_changes() => Run(() =>
    {
        var resources = ResCom.Get;
        resources.CreateMainCameraRT(64, 32);
        var first = resources.GetMainCameraRT()!;
        resources.CreateMainCameraRT(64, 32);
        Assert.Same(first, resources.GetMainCameraRT());
        // The swapped sides have the same area of 2048 pixels, so comparing areas would not be
        // enough to notice the change.
        resources.CreateMainCameraRT(32, 64);
        Assert.True(first.Released);
        Assert.Same(resources.GetMainCameraRT(), LayerCom.Get.cameraMain.Target);
        // Releasing the target must also take it from the camera, which would otherwise go on
        // drawing into a released texture.
        resources.ReleaseRTMain();
        Assert.Null(LayerCom.Get.cameraMain.Target);
    });

    /// <summary>
    /// The second case asks for a shape of 100,000,000 to 1 but expects 16384, so the aspect ratio
    /// holds only up to that limit. The third has an ordinary size and must keep its shape at the
    /// small scale too.
    /// </summary>
    [Theory]
    [InlineData(100_000_000, 50_000_000, 2)]
    [InlineData(100_000_000, 1, 16384)]
    [InlineData(640, 320, 2)]
    public void Oversized_render_targets_are_scaled_down_with_their_aspect_ratio(int width, int height, float aspect) => Run(() =>
    {
        Quality.Fixed = Quality.Moving with { Scale = 0.05f };
        Ask(Method.SetViewMode, new SetViewMode
        {
            Mode = SetViewMode.Types.ViewMode.Camera,
            MixedStartPos = new(),
            MixedViewSize = new() { Width = width, Height = height },
        });
        // The target is kept here because the next two lines reset the mode and release it; its
        // width and height are read after that.
        var target = ResCom.Get.GetMainCameraRT()!;
        Ask(Method.SetViewMode, new SetViewMode());   // the view mode would outlast the test
        ResCom.Get.ReleaseRTMain();
        Assert.Equal(aspect, target.Width / (float)target.Height, 0.01f);
        // The product is taken as float, since a size near the requested one would overflow an
        // int.
        Assert.InRange((float)target.Width * target.Height, 1, 3840 * 2160);
    });

    [Fact]
    public void Overlays_are_drawn_in_order_over_scene_cameras_only() => Run(() => RestoringCallbacks(CameraCom.Get.glRenderDir, () =>
    {
        var cameras = CameraCom.Get;
        var drawn = new List<GLRenderLayer>();
        // Registered in the reverse of the expected drawing order, so that drawing in order of
        // registration would fail.
        GLRenderLayer[] layers = [GLRenderLayer.MODEL_SUBLINE, GLRenderLayer.BONE, GLRenderLayer.SCENE_LINE];
        foreach (var layer in layers) cameras.RegistGLRenderLayer(layer, camera =>
        {
            Assert.Same(LayerCom.Get.cameraDeputy, camera);
            drawn.Add(layer);
        });
        LayerCom.Get.cameraDeputy.Redraw();
        Frames(1);
        Assert.Equal([GLRenderLayer.SCENE_LINE, GLRenderLayer.BONE, GLRenderLayer.MODEL_SUBLINE], drawn);

        drawn.Clear();
        // Overlays are first switched off as a whole while still registered, then removed while
        // switched on. The list stays empty only if both ways work.
        InputCom.Get.isShowGL = false;
        LayerCom.Get.cameraDeputy.Redraw();
        Frames(1);
        InputCom.Get.isShowGL = true;
        foreach (var layer in layers) cameras.RemoveGLRenderLayer(layer);
        LayerCom.Get.cameraDeputy.Redraw();
        Frames(1);
        Assert.Empty(drawn);
    }));

    [Fact]
    public void Animated_layers_run_until_they_are_paused() => Run(() =>
    {
        LayerCom.Get.AddTest2DAnimate();
        var image = SceneObject.All<Test2DAnimator>().Single().Get<Image>()!;
        // Compares the texture itself, so ten frames must bring a different image for the layer to
        // count as moving.
        bool Moves()
        {
            var before = image.Texture;
            Frames(10);
            return image.Texture != before;
        }

        Frames();
        Assert.NotNull(image.Texture);
        Assert.False(Moves());
        SendControl(WorldlineCtrl.Types.CtrlType.Start);
        Assert.True(Moves());
        SendControl(WorldlineCtrl.Types.CtrlType.End);
        // End does not stop the layer; only Pause does.
        Assert.True(Moves());
        SendControl(WorldlineCtrl.Types.CtrlType.Pause);
        Assert.False(Moves());
        // The start arrives while the image is inactive and must still hold once it is active
        // again.
        image.Object.Active = false;
        SendControl(WorldlineCtrl.Types.CtrlType.Start);
        image.Object.Active = true;
        Assert.True(Moves());
        LayerCom.Get.ClearQuad();

        static void SendControl(WorldlineCtrl.Types.CtrlType type)
        {
            Send(Method.WorldlineCtrl, new WorldlineCtrl { Type = type });
            Frames();
        }
    });

    [Fact]
    public void Starting_the_animations_frees_the_figures_that_a_host_animates() => Run(() =>
    {
        // Both figures come from the same path and differ only in their id, so the id alone
        // decides whose rig stays enabled.
        foreach (var id in (string[])["mira", "animatetest"]) Send(Method.AddActor, new AddActor { Id = id, Path = "ch/movable/mira" });
        Send(Method.WorldlineCtrl, new WorldlineCtrl { Type = WorldlineCtrl.Types.CtrlType.Start });
        Frames();
        Assert.Equal([true, false], SceneObject.All<ArchiveActor>().Select(static actor => actor.rig.fik.Enabled));
    });
}
