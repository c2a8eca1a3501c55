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
            Fill("menus", null, 50, blue);
            Fill("pages", view, 100, green);
            Stage.Frames(2);
            Assert.Equal([blue, green, red], new[] { 25, 75, 150 }.Select(x => Read(x, 100)));

            // With a render target, the UI camera draws only its own canvases into it and leaves empty areas transparent.
            var target = RenderTexture.Take(Stage.Width, Stage.Height, Format.Byte);
            Stages.Reset();
            view.Target = target;
            Stage.Frames(20);
            Assert.Equal(1, Stages.Runs("window"));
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
        Assert.Equal(new(240, 150, 5), inset.ToPixel(new(0, 0, 5)));
        Assert.True(Vector3.Distance(new(0.5f, 0.5f, 5), inset.ToWorld(inside.AsVector2(), 5)) < 1e-4f);
        var window = Drawing.ReadWindow();
        Assert.Equal([green, red, red], [window[(int)inside.X, (int)inside.Y], window[230, 140], window[165, 105]]);

        color = Vector4.One;
        Drawing.InvalidateOverlays();
        Stage.Frames();
        Assert.Equal(color, Drawing.ReadWindow()[(int)inside.X, (int)inside.Y]);
    });
}
