/*
 * Checks the ground grid, the background gradient and the sky texture, largely by comparing
 * pictures of the rendered window. Tests change switches on SceneLine, the camera or the render
 * features, call CaptureWindow and then look at single pixels or count those that differ from an
 * earlier picture. Snapping to the grid is plain arithmetic and needs no running engine.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Tovix3.Tools;
using VuVOD;
using Xunit;

namespace Tovix.Tests;

public sealed class SceneLineTests : EngineTest
{
    static SceneLine Lines => Ring.Get.GetGoEntityCom<SceneLine>()!;

    /// <summary>
    /// The grid step is 0.3 and the height is dropped: 1.45 / 0.3 = 4.83 rounds to 5 steps, or 1.5,
    /// and -7 / 0.3 = -23.3 rounds to -23 steps, or -6.9. The second case lies on either side of
    /// the midpoint 0.15.
    /// </summary>
    [Theory]
    [InlineData(1.45, 2, -0.2, 1.5, -0.3)]
    [InlineData(0.149, 0, 0.151, 0, 0.3)]
    [InlineData(-7, -1, 3.1, -6.9, 3)]
    public void Positions_snap_to_the_nearest_grid_intersection_on_the_ground(float x, float y, float z, float snappedX, float snappedZ) =>
        Assert.Equal(0, Vector3.Distance(new(snappedX, 0, snappedZ), SceneLine.GetGridPosByInputCameraRay(new(x, y, z))), 4);

    [Fact]
    public void The_grid_is_visible_only_when_all_its_switches_are_on() => Run(() =>
    {
        var camera = LayerCom.Get.cameraDeputy;
        var shown = CaptureWindow();
        Lines.showXYZLine = false;
        var hidden = CaptureWindow();
        Assert.InRange(CountDifferingPixels(shown, hidden), 1000, 40000);   // thin lines, not filled areas
        Lines.showXYZLine = true;
        // Shows that the same scene gives the same picture twice, which the later comparisons with
        // zero difference depend on.
        Assert.Equal(0, CountDifferingPixels(shown, CaptureWindow()));

        // Each switch is turned off alone and back on before the next, so each must hide the grid
        // by itself.
        camera.Mask &= ~(1u << SceneLayers.Grid);
        Assert.Equal(0, CountDifferingPixels(hidden, CaptureWindow()));
        camera.Mask |= 1u << SceneLayers.Grid;
        RenderFeatureUtils.SetRendererFeatureActive("SkyPainting", false);
        Assert.Equal(0, CountDifferingPixels(hidden, CaptureWindow()));
        RenderFeatureUtils.SetRendererFeatureActive("SkyPainting", true);
        Assert.Equal(0, CountDifferingPixels(shown, CaptureWindow()));
        Assert.Null(RenderFeatureUtils.GetRendererFeature("No such feature"));
    });

    [Fact]
    public void A_white_background_is_white() => Run(() =>
    {
        Lines.showXYZLine = false;
        Lines.showSk = true;
        Lines.skStartColor = Vector4.One;
        Lines.skEndColor = Vector4.One;
        var picture = CaptureWindow();
        // Exact equality near two opposite corners, so a slight tint from the gradient or from
        // later effects would fail.
        Assert.Equal(Vector4.One, picture[2, 2]);
        Assert.Equal(Vector4.One, picture[picture.Width - 3, picture.Height - 3]);
    });

    [Fact]
    public void The_background_runs_from_its_first_colour_down_to_the_second() => Run(() =>
    {
        Lines.showXYZLine = false;
        Lines.showSk = true;
        Lines.skStartColor = new(0.8f, 0, 0, 1);
        Lines.skEndColor = new(0, 0, 0.8f, 1);
        var picture = CaptureWindow();
        // Both edges and the middle are sampled, as the colour may only change with height. Row 0
        // is the bottom of the picture.
        foreach (var x in new[] { 0, picture.Width / 2, picture.Width - 1 })
        {
            Assert.True(Vector4.Distance(new(0.8f, 0, 0, 1), picture[x, picture.Height - 1]) < 0.03f,
                $"above: {picture[x, picture.Height - 1]}");
            Assert.True(Vector4.Distance(new(0, 0, 0.8f, 1), picture[x, 0]) < 0.03f, $"below: {picture[x, 0]}");
        }
    });

    // The test sky has a different colour in each of the four directions.
    [Theory]
    [InlineData(0, 0, "red")]
    [InlineData(90, 0, "green")]
    [InlineData(180, 0, "blue")]
    [InlineData(270, 0, "white")]
    [InlineData(90, 90, "red")]
    [InlineData(0, 90, "white")]
    public void The_sky_texture_is_oriented_by_its_rotation(float yaw, float rotation, string color) => Run(() =>
    {
        // The order of the entries matters, because the texture is painted by their position.
        var colors = new Dictionary<string, Vector4>
        {
            ["blue"] = new(0, 0, 1, 1),
            ["white"] = Vector4.One,
            ["red"] = new(1, 0, 0, 1),
            ["green"] = new(0, 1, 0, 1),
        };
        var picture = new Pixels(64, 32);
        // Each colour is 16 columns wide, and the shift by 8 centres the bands on the four
        // directions. Columns 8 to 23 are white, while blue fills 0 to 7 and 56 to 63 and so joins
        // across the seam.
        for (var y = 0; y < 32; y++)
            for (var x = 0; x < 64; x++) picture[x, y] = colors.Values.ElementAt((x + 8) / 16 % 4);   // in the order -Z, -X, +Z, +X
        var sky = new Material("Tovix/Sky");
        sky.Set("_MainTex", new Texture(picture));
        sky.Set("_Rotation", rotation);
        Drawing.Surroundings.Sky = sky;
        Lines.showXYZLine = false;
        var camera = LayerCom.Get.cameraDeputy;
        camera.Transform.Rotation = Maths.FromEuler(new(0, yaw, 0));
        camera.Post = false;   // post effects would compress the brightest colours
        var image = CaptureWindow();
        // A point in the upper half of the middle column, so it shows the sky in the direction of
        // the yaw.
        var middle = image[image.Width / 2, image.Height * 3 / 4];
        Assert.True(Vector4.Distance(colors[color], middle) < 0.02f, $"{middle} instead of {color}");
    });

    /// <summary>
    /// Draws two frames at the fixed quality, so pictures taken at different moments can be
    /// compared, and then puts the former setting back.
    /// </summary>
    static Pixels CaptureWindow()
    {
        var before = Quality.Fixed;
        Quality.Fixed = Quality.Still;   // otherwise the quality would depend on timing
        Frames(2);
        Quality.Fixed = before;
        return Drawing.ReadWindow();
    }

    /// <summary>
    /// Expects pictures of equal size. The limit forgives a deviation of 1/255 in one or two
    /// channels (0.0039 or 0.0055) but counts it in three (0.0068).
    /// </summary>
    static int CountDifferingPixels(Pixels a, Pixels b)
    {
        var count = 0;
        for (var y = 0; y < a.Height; y++)
            for (var x = 0; x < a.Width; x++)
                if (Vector4.Distance(a[x, y], b[x, y]) > 0.006f) count++;
        return count;
    }
}
