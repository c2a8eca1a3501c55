/*
 * Tests a projecter that renders the surroundings into several faces and bends them into one wide
 * picture. AddProjecter builds a tilted camera before a plain blue sky, AddMarker puts white
 * spheres around it, and Shoot runs a frame and reads the result. Project calculates independently
 * where a marker belongs, so that the projecter is checked against formulas. Since sky and markers
 * are both fully blue, a pixel without blue is one that no face has filled.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class PanoramaTests : EngineTest
{
    const int Width = 256;
    const int Height = 128;
    /// <summary>
    /// A layer for the markers alone: the camera's mask holds just this bit, which keeps other
    /// objects out of the picture.
    /// </summary>
    const int MarkerLayer = 29;

    static readonly Vector4 Sky = new(0, 0, 1, 1);

    /// <summary>Makes a tilted camera that sees a plain blue sky and the markers.</summary>
    static PanoramaProjecter AddProjecter(ProjecterShape shape, bool isCubemap = false)
    {
        // Quality.Fixed must already be set. A scale of 1 keeps the picture at full size, so that
        // pixel positions and target widths can be compared exactly.
        Quality.Fixed = Quality.Fixed! with { Scale = 1 };
        Drawing.Surroundings.Sky = null;
        LayerCom.Get.cameraDeputy.Enabled = false;
        var owner = new SceneObject("panorama");
        // Tilted around all three axes, so that a projecter that ignored part of the camera's
        // rotation would misplace the markers.
        owner.Transform.Euler = new(20, 50, 10);
        owner.Add<Camera>(static camera =>
        {
            camera.Target = RenderTexture.Take(Width, Height, Format.Byte);
            camera.Mask = 1u << MarkerLayer;
            camera.Background = Sky;
            camera.Hooks = false;
        });
        var projecter = owner.Add<PanoramaProjecter>();
        projecter.resolution = 256;
        projecter.options = new() { cubemapRendering = isCubemap };
        if (shape == ProjecterShape.Cube) projecter.SetupCubic();
        else projecter.SetupTetrahedric();
        return projecter;
    }

    static void AddMarker(PanoramaProjecter projecter, Vector3 direction)
    {
        var marker = new SceneObject("marker") { Layer = MarkerLayer };
        // The direction is in the projecter's own space, where +Z is the view. The transform
        // carries it through the tilt, so tests can reason as if the camera were upright.
        marker.Transform.Position = projecter.Transform.ToWorld(direction * 6);
        var white = new Material("Blit");
        white.Set("_MainTex", Texture.White);
        marker.Add<MeshRenderer>(renderer =>
        {
            renderer.Mesh = Shapes.Sphere();
            renderer.Materials = [white];
        });
    }

    /// <summary>
    /// Requests a screenshot and runs the frame that makes it; the texture can't be read before.
    /// </summary>
    static Pixels Shoot(PanoramaProjecter projecter)
    {
        projecter.screenshot = true;
        Frames();
        return projecter.screenshotTexture!.Read();
    }

    /// <summary>The textbook forward projections, for a field of view of 180 degrees. The image spans -1 to 1 vertically.</summary>
    static Vector2 Project(ProjecterMode mode, Vector3 d)
    {
        // The angle from the view axis, for a unit vector d. The round projections scale it into a
        // distance from the centre, and an angle of 90 degrees lands at 1, the upper edge. A d
        // exactly on the axis would make outward NaN.
        var angle = MathF.Acos(d.Z);
        var outward = Vector2.Normalize(new(d.X, d.Y));
        var longitude = MathF.Atan2(d.X, d.Z);
        var latitude = MathF.Asin(d.Y);
        // Beyond a quarter turn the sine shrinks again and would fold markers back into the
        // picture, so the orthographic case gives NaN from 1.3 (74 degrees) on. The last arm is
        // the geographic projection laid on its side: its angles are measured around the X axis.
        return mode switch
        {
            ProjecterMode.Stereographic => outward * MathF.Tan(angle / 2),
            ProjecterMode.Equidistant => outward * angle / (MathF.PI / 2),
            ProjecterMode.Equisolid => outward * MathF.Sin(angle / 2) * MathF.Sqrt(2),
            ProjecterMode.Orthographic => angle < 1.3f ? outward * MathF.Sin(angle) : new(float.NaN),
            ProjecterMode.Geographic => new Vector2(longitude, latitude) / (MathF.PI / 2),
            ProjecterMode.Miller => new Vector2(longitude, 1.25f * MathF.Log(MathF.Tan(MathF.PI / 4 + 0.4f * latitude))) / (MathF.PI / 2),
            _ => new Vector2(MathF.Asin(MathF.Cos(latitude) * MathF.Sin(longitude)), MathF.Atan2(MathF.Tan(latitude), MathF.Cos(longitude)))
                / (MathF.PI / 2),
        };
    }

    [Theory]
    [InlineData(ProjecterShape.Cube, false), InlineData(ProjecterShape.Tethahedron, false), InlineData(ProjecterShape.Cube, true)]
    public void Markers_appear_where_the_forward_projection_puts_them(ProjecterShape shape, bool isCubemap) => Run(() =>
    {
        var projecter = AddProjecter(shape, isCubemap);
        // Spread over all sides, two of them behind the camera, and none close to the view axis,
        // where the middle pixel must stay sky.
        Vector3[] directions = [new(1, 2, 6), new(5, 1, 2), new(-5, -2, 3), new(1, 5, 2), new(-2, -5, 2), new(3, 1, -4), new(-6, 2, -1)];
        directions = [.. directions.Select(Vector3.Normalize)];
        foreach (var direction in directions) AddMarker(projecter, direction);
        foreach (var mode in Enum.GetValues<ProjecterMode>())
        {
            projecter.projection = mode;
            var picture = Shoot(projecter);
            // The centre is (128, 64) and one unit is 64 pixels. In Geographic, (3, 1, -4) has a
            // longitude of 143 and a latitude of 11 degrees and lands at about (230, 72). The
            // filter drops places outside the picture and also NaN, which fails any comparison.
            var places = directions.Select(d => new Vector2(Width, Height) / 2 + Project(mode, d) * Height / 2)
                .Where(static p => p is { X: >= 0 and < Width, Y: >= 0 and < Height }).ToArray();
            // Guards against a mode that passes because nearly all its markers were filtered out.
            Assert.True(places.Length >= 4, $"{mode} shows {places.Length} markers");
            foreach (var place in places) Assert.True(picture[(int)place.X, (int)place.Y].X > 0.9f, $"{mode} has no marker at {place}");
            // The sky in the middle shows that the picture isn't simply white everywhere.
            Assert.Equal(Sky, picture[Width / 2, Height / 2]);
        }
    });

    [Theory]
    [InlineData(ProjecterShape.Cube), InlineData(ProjecterShape.Tethahedron)]
    public void The_faces_leave_no_gap_even_at_the_pole_behind_the_camera(ProjecterShape shape) => Run(() =>
    {
        var projecter = AddProjecter(shape);
        // This projection shows the whole sphere, so a gap between any two faces would be in the
        // picture.
        projecter.projection = ProjecterMode.Geographic;
        Assert.Equal(0, CountBlack(Shoot(projecter)));
        // A patch of two degrees, next to the direction opposite to the view.
        projecter.options = new() { rect = new(1.98f, 0, 0.01f, 0.01f), antiAliasing = AntiAliasValue.x4 };
        Assert.Equal(0, CountBlack(Shoot(projecter)));
    });

    /// <summary>
    /// Looks only at the third byte of each pixel, blue, which is 255 for the sky.
    /// </summary>
    static int CountBlack(Pixels picture) => picture.Bytes.Chunk(4).Count(static rgba => rgba[2] == 0);

    [Fact]
    public void Face_options_discard_resize_and_alternate_the_grabbers() => Run(() =>
    {
        var projecter = AddProjecter(ProjecterShape.Cube);
        projecter.projection = ProjecterMode.Geographic;
        projecter.options = new()
        {
            backCamera = GrabberBehaviour.Discarded,
            verticalCamera = GrabberBehaviour.HalfRes,
            halfRendering = true,
        };
        // The left edge is a longitude of -180 degrees, straight behind the camera. With that face
        // discarded it must be opaque black.
        Assert.Equal(Vector4.UnitW, Shoot(projecter)[0, Height / 2]);
        var cameras = projecter.grabbers.Take(6).Select(static grabber => grabber.Get<Camera>()!).ToArray();
        // Shows the order of the faces: 2 and 3 are the vertical ones at half of the resolution of
        // 256, and 5 is the back, which has no target.
        Assert.Equal([256, 256, 128, 128, 256, null], cameras.Select(static camera => camera.Target?.Width));
        // Two frames in a row cover an even and an odd number. Three faces render in the even one,
        // the other two in the odd one, and the discarded one in neither.
        for (var i = 0; i < 2; i++)
        {
            Frames();
            var isEven = Loop.Frame % 2 == 0;
            Assert.Equal([isEven, isEven, isEven, !isEven, !isEven, false], cameras.Select(static camera => camera.Enabled));
        }

        // The copy has to be made before its source is destroyed. Afterwards the projecter must
        // have adopted it as a grabber and show sky behind the camera again, as the new options no
        // longer discard that face.
        var back = projecter.grabbers[5].Object.Copy(projecter.Transform);
        projecter.options = new() { alwaysUpdateCameras = false };
        projecter.grabbers[5].Object.Destroy();
        Assert.Equal(Sky, Shoot(projecter)[0, Height / 2]);
        Assert.Contains(back.Get<PanoramaGrabber>(), projecter.grabbers);

        // Disabling must let go of the faces' targets and give the camera back its own mask.
        projecter.Enabled = false;
        Assert.All(cameras, static camera => Assert.Null(camera.Target));
        Assert.Equal(1u << MarkerLayer, projecter.camera.Mask);
    });

    [Theory]
    [InlineData(false), InlineData(true)]
    public void Nothing_is_rendered_at_rest(bool isCubemap) => Run(() =>
    {
        var projecter = AddProjecter(ProjecterShape.Cube, isCubemap);
        // The first frames may still render; after them the version of the target must stand
        // still.
        Frames(5);
        var version = projecter.camera.Target!.Version;
        Frames(5);
        Assert.Equal(version, projecter.camera.Target.Version);
    });
}
