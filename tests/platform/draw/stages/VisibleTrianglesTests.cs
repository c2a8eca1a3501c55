using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public class VisibleTrianglesTests
{
    [Theory]
    [InlineData(0, 60, 0)]        // contact shadows fall on it
    [InlineData(1, 60, 1)]
    [InlineData(1, -60, 2)]       // lit from below
    [InlineData(0, -60, 0)]
    public void Plain_things_are_drawn_with_the_shadows_that_can_reach_them(float height, float lightPitch, int shadows) => Stage.Run(() =>
    {
        var light = new SceneObject("sun").Add<Light>(static light => light.Kind = LightKind.Directional);
        light.Transform.Euler = new(lightPitch, 0, 0);
        var camera = new SceneObject("camera").Add<Camera>();
        camera.Transform.Position = new(0, 8, 0);
        camera.Transform.Euler = new(90, 0, 0);
        List<DrawItem> items = [new(Shapes.Plane(cells: 50), new("Lit", "floor"), Matrix4x4.CreateTranslation(0, height, 0), 0)];
        var output = Painter.Output;
        Painter.Output = Output.Draft;
        try
        {
            var visible = new VisibleTriangles();
            visible.Begin(items, camera.WorldToClip, new(320, 200), new(0, 0, 320, 200));
            visible.End();
        }
        finally { Painter.Output = output; }
        Assert.Equal((ShadowReach)shadows, Assert.Single(items, static item => item.Selection?.Count > 0).Shadows);
    });
}
