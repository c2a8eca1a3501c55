/*
 * Checks how the window is put together from scene cameras, interface cameras, menus and guides,
 * and that it is redrawn when something changes. Each test sets up cameras and canvases, lets
 * Stage.Frames draw, and reads single pixels of the window or of a render target. Two tests fix
 * the static Quality.Fixed and reset it in a finally block, since it would otherwise carry over
 * into later tests. The last test takes random steps from a fixed seed, so that a failure can be
 * repeated.
 */
using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public class WindowTests
{
    [Fact]
    public void The_window_layers_scene_then_UI_cameras_then_menus() => Stage.Run(() =>
    {
        Vector4 Read(int x, int y) => Drawing.ReadWindow()[x, y];
        var red = new Vector4(1, 0, 0, 1);
        var green = new Vector4(0, 1, 0, 1);
        var blue = new Vector4(0, 0, 1, 1);
        Quality.Fixed = Quality.Still;
        try
        {
            var scene = new SceneObject("scene").Add<Camera>(c => c.Background = red);
            Stage.Frames();
            Assert.Equal(red, Read(10, 10));

            var view = new SceneObject("view").Add<Camera>(c => c.Interface = true);
            void Fill(string name, Camera? camera, float width, Vector4 color) =>
                ((RectNode)Canvas.Make(name, c => c.Camera = camera).Transform).New("face").Fix(width, 200).Add<Image>(i =>
                    i.Color = color);
            // The menus are created first and given no camera, yet must end up on top, so the
            // layering cannot come from the order of creation.
            Fill("menus", null, 50, blue);
            Fill("pages", view, 100, green);
            Stage.Frames(2);
            // The strips are 50 and 100 pixels wide and start at the left: column 25 lies under
            // both, 75 only under the green one, and 150 under neither.
            Assert.Equal([blue, green, red], new[] { 25, 75, 150 }.Select(x => Read(x, 100)));

            // With a render target, the UI camera draws only its own canvases into it and leaves empty areas transparent.
            var target = RenderTexture.Take(Stage.Width, Stage.Height, Format.Byte);
            Stages.Reset();
            view.Target = target;
            Stage.Frames(20);
            // Nothing changes after the first of these 20 frames, so the window may be composed
            // only once.
            Assert.Equal(1, Stages.Runs("window"));
            // Column 75 is red again because the green canvas now goes to the target and no longer
            // to the window.
            Assert.Equal([blue, red, red], new[] { 25, 75, 150 }.Select(x => Read(x, 100)));
            view.Background = default;
            Stage.Frames();
            var shot = target.Read();
            Assert.Equal([green, green, Vector4.Zero], new[] { 25, 75, 150 }.Select(x => shot[x, 100]));
            target.Release();
        }
        finally { Quality.Fixed = null; }
    });

    [Fact]
    public void A_viewport_camera_draws_its_guides_over_its_part_of_the_window() => Stage.Run(() =>
    {
        var red = new Vector4(1, 0, 0, 1);
        var green = new Vector4(0, 1, 0, 1);
        new SceneObject("scene").Add<Camera>(c => c.Background = red);
        var inset = new SceneObject("inset").Add<Camera>();
        inset.Viewport = new(0.5f, 0.5f, 0.5f, 0.5f);
        // A transparent background lets the red scene show through wherever the guides draw
        // nothing.
        inset.Background = default;
        inset.Hooks = false;
        var color = green;
        inset.Guides += _ =>
        {
            Immediate.Use(new("Custom/Lines"));
            Immediate.Begin(Primitive.Quads);
            Immediate.Color(color);
            foreach (var (x, y) in new[] { (0, 0), (0, 1), (1, 1), (1, 0) }) Immediate.Vertex(new(x, y, 5));
            Immediate.End();
        };
        Stage.Frames();

        var inside = inset.ToPixel(new(0.5f, 0.5f, 5));
        // The viewport is the upper right quarter, columns 160 to 320 and rows 100 to 200, so a
        // point straight ahead lands in its middle, with its depth as the third value.
        Assert.Equal(new(240, 150, 5), inset.ToPixel(new(0, 0, 5)));
        Assert.True(Vector3.Distance(new(0.5f, 0.5f, 5), inset.ToWorld(inside.AsVector2(), 5)) < 1e-4f);
        var window = Drawing.ReadWindow();
        // The second pixel is inside the viewport but left of and below the square, and the third
        // is near the viewport's corner.
        Assert.Equal([green, red, red], [window[(int)inside.X, (int)inside.Y], window[230, 140], window[165, 105]]);

        color = Vector4.One;
        // The guide reads the captured colour only when it runs, and assigning a local variable
        // tells the camera nothing, so the overlays have to be marked as stale.
        Drawing.InvalidateOverlays();
        Stage.Frames();
        Assert.Equal(color, Drawing.ReadWindow()[(int)inside.X, (int)inside.Y]);
    });

    /// <summary>
    /// A moving view is drawn into the window itself, below the interface. Random steps change the view, the interface, or both.
    /// </summary>
    [Theory, InlineData(1), InlineData(2), InlineData(3)]
    public void The_window_never_shows_an_old_picture(int seed) => Stage.Run(() =>
    {
        const int StepCount = 200;
        var random = new Random(seed);
        var camera = new SceneObject("camera").Add<Camera>(static c => c.Post = true);
        var layers = new SceneObject("layers").Add<Camera>(static c => c.Interface = true);
        var view = ((RectNode)Canvas.Make("view", c => c.Camera = layers).Transform).New("view").Add<Image>();
        var menus = Ui.Canvas();
        var menu = menus.New("menu").Fix(60, 40).At(10, 10).Add<Image>();
        var page = RenderTexture.Take(100, 60, Format.Byte);
        FillPage(1);
        menus.New("page").Fix(page.Width, page.Height).At(100, 20).Add<Image>(i => i.Texture = page);
        var tip = menus.New("tip").Fix(30, 20).At(200, 90).Add<Image>(static i => i.Color = new(0, 0, 0, 0.5f));
        var shown = Vector4.Zero;
        // ShowView appears three times among 15 entries and so comes up in one step out of five.
        // It undoes the steps that tint, shift or switch off the view, and without it the view
        // would seldom be in a state to be drawn straight into the window.
        Action[] steps =
        [
            ShowView,
            ShowView,
            ShowView,
            () => menu.Color = RandomColor(),
            () => FillPage(1),
            () => FillPage(0.5f),
            () => tip.Node.At(random.Next(250), random.Next(150)),
            () => tip.Object.Active = !tip.Object.Active,
            () => view.Color = new(0.5f, 0.5f, 0.5f, 1),
            () => view.Node.At(20, 0),
            () => camera.Object.Active = false,
            () => Resize(Stage.Width + random.Next(3) * 16, Stage.Height),
            Drawing.ReleaseBuffers,
            () => Assert.Equal(shown, camera.Target!.Read()[5, 5]),
            () => Assert.Equal(WindowPixels.Read().Bytes, Drawing.ReadWindow().Bytes),
        ];
        Quality.Fixed = Quality.Moving;
        try
        {
            Resize(Stage.Width, Stage.Height);
            var drawnIntoWindow = 0;
            for (var i = 0; i < StepCount; i++)
            {
                steps[random.Next(steps.Length)]();
                if (camera.IsOn && random.Next(3) == 0) camera.Background = RandomColor();
                Stage.Frames();
                // With the camera off its target keeps the last picture, so the expected colour is
                // updated only while it is on.
                if (camera.IsOn) shown = camera.Background;
                if (camera.Target!.IsInWindow) drawnIntoWindow++;
            }
            // At least 25 of the 200 frames must have taken the direct route, or the test would
            // pass without having exercised it.
            Assert.InRange(drawnIntoWindow, StepCount / 8, StepCount);
        }
        finally { Quality.Fixed = null; }
        camera.Target!.Release();
        page.Release();

        void FillPage(float alpha)
        {
            page.Clear(RandomColor() with { W = alpha });
            // The flag has to match the alpha just written, because the page is sometimes opaque
            // and sometimes lets the view show through.
            page.IsOpaque = alpha == 1;
        }

        // Whole steps of 1/255 survive storage in a byte format, so colours read back can be
        // compared exactly.
        Vector4 RandomColor() => new Vector4(random.Next(256), random.Next(256), random.Next(256), 255) / 255;

        void ShowView()
        {
            camera.Object.Active = true;
            camera.Background = RandomColor();
            view.Color = Vector4.One;
            view.Node.At(0, 0);
        }

        void Resize(int width, int height)
        {
            Screen.Resize(width, height);
            camera.Target?.Release();
            // The camera and the image must share the new texture. ShowView follows because
            // nothing has been drawn into it yet, and a camera that had been switched off would
            // leave it without the expected colour.
            view.Texture = camera.Target = RenderTexture.Take(width, height, Format.Byte);
            view.Node.Fix(width, height);
            ShowView();
        }
    });
}
