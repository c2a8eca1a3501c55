/*
 * Runs two views inside a live engine. One test shows the axes view twice and then loads a scene,
 * calling AssertReadable after each step to count the app and gizmo camera instances and to
 * inspect the rendered pixels. The other calls the main view's handlers directly and compares
 * orbit mode, pipeline and drawing features around each call.
 */
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Xunit;
using Zarn;

namespace Tovix.Tests;

public class ToolkitViewTests : EngineTest
{
    [Fact]
    public void The_axes_view_stays_readable_when_shown_again_and_after_a_scene_load() => Run(() =>
    {
        Assert.Null(ZarnApp.Get);
        var view = BaseView.CreateView<GizView>()!;
        try
        {
            view.OnShow();
            var first = AssertReadable(view);
            view.OnShow();
            AssertReadable(view);
            // The second show renders into a new texture, so the one returned by the first check
            // must have been released by now.
            Assert.True(first.Released);
            Send(Method.LoadTovixScene, new LoadTovixScene { ArchiveUUID = "other" });
            WaitFor(Method.LoadTovixSceneFinished);
            AssertReadable(view);
        }
        finally { view.Dispose(); }
    });

    static RenderTexture AssertReadable(GizView view)
    {
        Frames(4);
        Assert.Same(LayerManager.app, Assert.Single(SceneObject.All<ZarnApp>()));
        Assert.Same(LayerCom.Get.cameraDeputy, Assert.Single(SceneObject.All<ZarnSceneGizmoCamera>()).SceneCamera);
        var texture = (RenderTexture)view.Transform.Child("picture")!.Get<Image>()!.Texture!;
        var pixels = texture.Read();
        Assert.Equal((600, 1200, 0), (pixels.Width, pixels.Height, pixels[5, 5].W));
        // Column 300 is the middle of the 600 pixel width. Between 200 and 500 of its 1200 rows
        // must be mostly opaque, which rules out both an empty and a completely filled picture.
        var coveredRows = Enumerable.Range(0, pixels.Height).Count(y => pixels[300, y].W > 0.5f);
        Assert.InRange(coveredRows, 200, 500);
        return texture;
    }

    [Fact]
    public void The_main_view_switches_the_orbit_mode_and_the_pipeline_and_hides_itself() => Run(() =>
    {
        var real = Drawing.Pipeline;
        var view = Lab.Open("main-view").Object.Below<MainUIView>()!;
        Frames(10);
        view.ChangeOrbit();
        Assert.Equal(("FPS", false), (view.orbitText!.Text, ZarnFocusCamera.Get!.isOrbit));
        view.ChangeOrbit();
        Assert.Equal(("环绕", true), (view.orbitText.Text, ZarnFocusCamera.Get.isOrbit));

        view.OnToon();
        var toonFeatures = Drawing.Features;
        view.OnReal();
        // Except keeps what the real pipeline has and the toon pipeline lacks, and that must be
        // the ground shadow alone.
        Assert.IsType<GroundShadow>(Assert.Single(Drawing.Features.Except(toonFeatures)));
        Assert.Same(real, Drawing.Pipeline);

        view.Change2D();
        Assert.False(view.Object.Active);
        EventManager.Post(UIEvent.SHOW_MAIN_UI_VIEW, true);
        Assert.True(view.Object.Active);
    });
}
