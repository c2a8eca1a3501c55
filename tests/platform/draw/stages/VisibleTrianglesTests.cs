/*
 * Checks how VisibleTriangles reduces draw items to the triangles worth drawing and which shadow
 * reach it gives them. Select builds one item under a camera that looks straight down, runs Begin
 * and End over the list, and returns that list, in which the chosen items carry a Selection. The
 * tests then look at the Shadows value or at the number of selected indices.
 */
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
        var items = Select(Shapes.Plane(cells: 70), height);
        // Exactly one item may end up with selected indices, and Single returns it so that its
        // reach can be compared.
        Assert.Equal((ShadowReach)shadows, Assert.Single(items, static item => item.Selection?.Count > 0).Shadows);
    });

    // Then each pixel shows one of them, apart from a few that nearly cover its centre.
    [Fact]
    public void Of_a_fine_mesh_only_triangles_that_cover_the_centre_of_a_pixel_are_drawn() => Stage.Run(() =>
    {
        var triangles = Select(Shapes.Plane(size: 5, cells: 120), height: 0).Sum(static item => item.Selection?.Count) / 3f;
        // The camera is 8 units up and sees 30 degrees to either side, so the picture is 2 * 8 *
        // tan(30°) = 9.24 units high. A plane of 5 units then spans about 108 of the 200 rows, and
        // its 120 cells a side are smaller than a pixel.
        var sidePx = 5 / (2 * 8 * MathF.Tan(float.DegreesToRadians(30))) * Stage.Height;
        // The ratio is triangles per covered pixel, and close to 1 means about one each.
        Assert.InRange(triangles!.Value / (sidePx * sidePx), 0.98f, 1.25f);
    });

    // Seen from above.
    static List<DrawItem> Select(Mesh mesh, float height)
    {
        var camera = new SceneObject("camera").Add<Camera>();
        camera.Transform.Position = new(0, 8, 0);
        camera.Transform.Euler = new(90, 0, 0);
        List<DrawItem> items = [new(mesh, new("Lit", "floor"), Matrix4x4.CreateTranslation(0, height, 0), 0)];
        // The output is static and shared with other tests, so it is put back even if the
        // selection throws.
        var output = Painter.Output;
        Painter.Output = Output.Draft;
        try
        {
            var visible = new VisibleTriangles();
            visible.Begin(items, camera.WorldToClip, new(Stage.Width, Stage.Height), new(0, 0, Stage.Width, Stage.Height));
            visible.End();
        }
        finally { Painter.Output = output; }
        return items;
    }
}
