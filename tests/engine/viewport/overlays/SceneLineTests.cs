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

    [Theory]
    [InlineData(1.45, 2, -0.2, 1.5, -0.3)]
    [InlineData(0.149, 0, 0.151, 0, 0.3)]
    [InlineData(-7, -1, 3.1, -6.9, 3)]
    public void Places_snap_to_the_nearest_crossing_on_the_ground(float x, float y, float z, float snappedX, float snappedZ) =>
        Assert.Equal(0, Vector3.Distance(new(snappedX, 0, snappedZ), SceneLine.GetGridPosByInputCameraRay(new(x, y, z))), 4);

    [Fact]
    public void The_grid_is_seen_when_all_its_switches_are_on() => Run(() =>
    {
        var camera = LayerCom.Get.cameraDeputy;
        var shown = Picture();
        Lines.showXYZLine = false;
        var hidden = Picture();
        Assert.InRange(Differing(shown, hidden), 1000, 40000);   // lines, no areas
        Lines.showXYZLine = true;
        Assert.Equal(0, Differing(shown, Picture()));

        camera.Mask &= ~(1u << SceneLayers.Grid);
        Assert.Equal(0, Differing(hidden, Picture()));
        camera.Mask |= 1u << SceneLayers.Grid;
        RenderFeatureUtils.SetRendererFeatureActive("SkyPainting", false);
        Assert.Equal(0, Differing(hidden, Picture()));
        RenderFeatureUtils.SetRendererFeatureActive("SkyPainting", true);
        Assert.Equal(0, Differing(shown, Picture()));
        Assert.Null(RenderFeatureUtils.GetRendererFeature("No such feature"));
    });

    [Fact]
    public void A_white_background_is_white() => Run(() =>
    {
        (Lines.showXYZLine, Lines.showSk, Lines.skStartColor, Lines.skEndColor) = (false, true, Vector4.One, Vector4.One);
        var picture = Picture();
        Assert.Equal(Vector4.One, picture[2, 2]);
        Assert.Equal(Vector4.One, picture[picture.Width - 3, picture.Height - 3]);
    });

    [Fact]
    public void The_background_runs_from_its_first_colour_down_to_the_second() => Run(() =>
    {
        (Lines.showXYZLine, Lines.showSk) = (false, true);
        (Lines.skStartColor, Lines.skEndColor) = (new(0.8f, 0, 0, 1), new(0, 0, 0.8f, 1));
        var picture = Picture();
        foreach (var x in new[] { 0, picture.Width / 2, picture.Width - 1 })
        {
            Assert.True(Vector4.Distance(new(0.8f, 0, 0, 1), picture[x, picture.Height - 1]) < 0.03f, $"above: {picture[x, picture.Height - 1]}");
            Assert.True(Vector4.Distance(new(0, 0, 0.8f, 1), picture[x, 0]) < 0.03f, $"below: {picture[x, 0]}");
        }
    });

    // A sky of four colours, one for each side.
    [Theory]
    [InlineData(0, 0, "red")]
    [InlineData(90, 0, "green")]
    [InlineData(180, 0, "blue")]
    [InlineData(270, 0, "white")]
    [InlineData(90, 90, "red")]
    [InlineData(0, 90, "white")]
    public void The_sky_stands_where_its_picture_says(float yaw, float rotation, string color) => Run(() =>
    {
        var colors = new Dictionary<string, Vector4> { ["blue"] = new(0, 0, 1, 1), ["white"] = Vector4.One, ["red"] = new(1, 0, 0, 1), ["green"] = new(0, 1, 0, 1) };
        var picture = new Pixels(64, 32);
        for (var y = 0; y < 32; y++)
            for (var x = 0; x < 64; x++) picture[x, y] = colors.Values.ElementAt((x + 8) / 16 % 4);   // from -Z over -X, +Z and +X back to -Z
        var sky = new Material("Tovix/Sky");
        sky.Set("_MainTex", new Texture(picture));
        sky.Set("_Rotation", rotation);
        Drawing.Surroundings.Sky = sky;
        Lines.showXYZLine = false;
        var camera = LayerCom.Get.cameraDeputy;
        camera.Transform.Rotation = Maths.FromEuler(new(0, yaw, 0));
        camera.Post = false;   // effects soften the brightest colours
        var seen = Picture();
        var middle = seen[seen.Width / 2, seen.Height * 3 / 4];
        Assert.True(Vector4.Distance(colors[color], middle) < 0.02f, $"{middle} instead of {color}");
    });

    static Pixels Picture()
    {
        var before = Quality.Fixed;
        Quality.Fixed = Quality.Still;   // or time would decide how fine it is
        Frames(2);
        Quality.Fixed = before;
        return Drawing.ReadWindow();
    }

    static int Differing(Pixels a, Pixels b)
    {
        var count = 0;
        for (var y = 0; y < a.Height; y++)
            for (var x = 0; x < a.Width; x++)
                if (Vector4.Distance(a[x, y], b[x, y]) > 0.006f) count++;
        return count;
    }
}
