/*
 * Checks the scene grid: hit tests and cell lookup on its plane, the input that moves it up and
 * down, and how it is drawn. The first two tests compare numbers directly, while the last two
 * render frames and read brightness from the window's pixels. They share the engine's single grid
 * through SceneGrid and change its settings inside Run.
 */
using System.Numerics;
using Tovix.Platform;
using Xunit;

namespace Zarn.Tests;

public class SceneGridTests : BenchTest
{
    static ZarnSceneGrid SceneGrid => ZarnSceneGrid.Get!;

    [Fact]
    public void A_ray_finds_the_cell_of_a_tilted_and_raised_grid() => Run(() =>
    {
        SceneGrid.Settings.RotationAngles = new(20, 35, 10);
        SceneGrid.Settings.CellSizeX = 2;
        SceneGrid.YOffset = 3;
        var origin = SceneGrid.Normal * 3;
        // The offset of 3 moves the plane along its normal, so origin is the corner where cell (0,
        // 0) starts. From there the point lies -0.5 along X and 4.25 along Z.
        var point = origin - SceneGrid.Right * 0.5f + SceneGrid.Look * 4.25f;
        // This ray starts above the plane and points away from it, so it may not hit.
        Assert.False(SceneGrid.Raycast(new(point + SceneGrid.Normal, SceneGrid.Normal), out _));
        Assert.True(SceneGrid.Raycast(new(point + SceneGrid.Normal * 5, -SceneGrid.Normal), out var distance));
        Assert.Equal(5, distance, 1e-4f);
        var cell = SceneGrid.CellFromWorldPoint(point);
        // -0.5 / 2 = -0.25 has to be rounded down to -1; cutting off the fraction would give cell
        // 0. Along Z, 4.25 falls into cell 4.
        Assert.Equal((-1, 4), (cell.XIndex, cell.ZIndex));
        var points = cell.GetCenterAndCorners();
        // The first point is the centre. Cell -1 spans -2 to 0 along X, so its middle is at -1,
        // and along Z it is at 4.5.
        Assert.InRange(Vector3.Distance(origin - SceneGrid.Right + SceneGrid.Look * 4.5f, points[0]), 0, 1e-4f);
        Assert.All(points, corner => Assert.InRange(SceneGrid.WorldPlane.GetAbsDistanceToPoint(corner), 0, 1e-4f));
    });

    [Fact]
    public void Keys_step_the_grid_and_Alt_clicks_move_it_to_a_point_or_an_extremity() => Run(() =>
    {
        Workbench.AddProp("cube", Shapes.Cube(), new(0, 2, 0), Vector4.One);
        // Two steps up and one down leave the grid at 1. The tap without Alt that follows must not
        // change that.
        TapKeys(Key.RightBracket);
        TapKeys(Key.RightBracket);
        TapKeys(Key.LeftBracket);
        var onFront = PixelOf(new(0, 1.8f, -0.5f));
        Tap(onFront);
        Assert.Equal(1, SceneGrid.YOffset);
        // Waits long enough for the next tap not to form a double tap with this one.
        Loop.Step(1);
        KeyDown(Key.LeftAlt);
        Tap(onFront);
        Assert.Equal(1.8f, SceneGrid.YOffset, 1e-3f);
        // The second quick tap makes a double tap, which takes the nearer end of the cube instead
        // of the point hit. The cube spans 1.5 to 2.5, and 1.8 is closer to 1.5.
        Tap(onFront);
        Assert.Equal(1.5f, SceneGrid.YOffset, 1e-3f);
    });

    [Fact]
    public void Below_one_metre_the_lines_get_no_brighter() => Run(() =>
    {
        SceneGrid.Settings.IsVisible = true;
        SceneGrid.LookAndFeel.LineColor = new(1, 1, 1, 0.8f);
        Camera.Orthographic = true;
        Camera.Near = 0.01f;
        // In an orthographic view the visible area does not depend on the height, so a change in
        // brightness can come only from the fading of the lines.
        Camera.HalfHeight = 0.4f;
        Camera.Transform.Euler = new(90, 0, 0);
        var atOneMetre = BrightnessFrom(1);
        // Guards the comparison below: two pictures without any line would be equally bright too.
        Assert.InRange(atOneMetre, 0.1f, 1.9f);
        Assert.Equal(atOneMetre, BrightnessFrom(0.05f), 0.01f);

        float BrightnessFrom(float height)
        {
            // x = 1 puts a grid line in the middle of the picture, and z = 0.5 keeps the sampled
            // row between two lines, so it crosses lines instead of running along one.
            Camera.Transform.Position = new(1, height, 0.5f);
            Frames();
            var picture = Drawing.ReadWindow();
            return Enumerable.Range(0, picture.Width).Sum(x => picture[x, picture.Height / 2].X);
        }
    });

    [Fact]
    public void The_background_and_the_grid_are_drawn_unless_the_camera_is_ignored() => Run(() =>
    {
        Pixels Picture()
        {
            Frames();
            return Drawing.ReadWindow();
        }
        var background = ZarnCameraBackground.Get!;
        background.Settings.FirstColor = new(1, 0, 0, 1);
        background.Settings.IsVisible = true;
        Assert.InRange(Picture()[5, 198].X, 0.95f, 1);
        Assert.InRange(Picture()[5, 1].X, 0, 0.05f);
        // Takes the red background away, since the grid's brightness is read from the red channel
        // as well.
        background.AddRenderIgnoreCamera(Camera);

        Bench.LookFrom(new(0.01f, 0.9f, -0.5f), new(0.01f, 0, 0));
        SceneGrid.Settings.IsVisible = true;
        SceneGrid.LookAndFeel.LineColor = Vector4.One;
        // Takes the brightest of three neighbouring pixels, because a thin line may be drawn one
        // pixel beside the projected point.
        float BrightnessAt(Vector3 point) =>
            Enumerable.Range(-1, 3).Max(dx => Picture()[(int)PixelOf(point).X + dx, (int)PixelOf(point).Y].X);
        // x = 0 is on a grid line, while x = 0.3 in the next check is inside a cell and must stay
        // dark.
        Assert.InRange(BrightnessAt(new(0, 0, 0.3f)), 0.1f, 1);
        Assert.InRange(BrightnessAt(new(0.3f, 0, 0.3f)), 0, 0.01f);
        SceneGrid.AddRenderIgnoreCamera(Camera);
        Assert.InRange(BrightnessAt(new(0, 0, 0.3f)), 0, 0.01f);
    });
}
