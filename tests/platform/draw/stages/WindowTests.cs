using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public class WindowTests
{
    [Fact]
    public void The_window_shows_scene_then_view_then_menus() => Stage.Run(() =>
    {
        Vector4 Read(int x, int y) => Drawing.ReadWindow()[x, y];
        var (red, green, blue) = (new Vector4(1, 0, 0, 1), new Vector4(0, 1, 0, 1), new Vector4(0, 0, 1, 1));
        Quality.Fixed = Quality.Still;
        try
        {
            var scene = new SceneObject("scene").Add<Camera>(c => c.Background = red);
            Stage.Frames();
            Assert.Equal(red, Read(10, 10));

            var view = new SceneObject("view").Add<Camera>(c => c.Interface = true);
            void Fill(string name, Camera? camera, float width, Vector4 color) =>
                ((RectNode)Canvas.Make(name, c => c.Camera = camera).Transform).New("face").Fix(width, 200).Add<Image>(i => i.Color = color);
            Fill("menus", null, 50, blue);
            Fill("pages", view, 100, green);
            Stage.Frames(2);
            Assert.Equal([blue, green, red], new[] { 25, 75, 150 }.Select(x => Read(x, 100)));

            // Pointed at a texture, the view takes its pages along: no menus, nothing where it is empty.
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
}
