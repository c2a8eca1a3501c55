/*
 * Checks the camera's conversions between pixels, world points and clip space, for perspective and
 * orthographic projection alike. Each test builds its camera with CreateCamera, whose tilted,
 * moved and unevenly scaled transform exposes errors that a camera at the origin would hide. The
 * expected pixels assume a picture of 320 by 200, with (160, 100) as its centre and y growing
 * upwards. The bodies run inside Stage.Run.
 */
using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public class CameraTests
{
    static Camera CreateCamera(bool orthographic)
    {
        var camera = new SceneObject("camera").Add<Camera>(c =>
        {
            c.Orthographic = orthographic;
            c.FieldOfView = 50;
            c.HalfHeight = 2;
            c.Near = 0.5f;
            c.Far = 40;
        });
        camera.Transform.Position = new(1, 2, -3);
        camera.Transform.Euler = new(20, 35, 10);
        camera.Transform.LocalScale = new(2, 3, 0.5f);   // the view matrix must ignore scale
        return camera;
    }

    [Theory, InlineData(false), InlineData(true)]
    public void Pixels_and_world_points_round_trip(bool orthographic) => Stage.Run(() =>
    {
        var camera = CreateCamera(orthographic);
        // Z is the distance along the camera's forward axis, and the last pixel lies outside the
        // picture, so the conversion must not clamp.
        foreach (var pixel in new Vector3[] { new(0, 0, 0.5f), new(160, 100, 7), new(319, 12, 30), new(-50, 300, 2) })
        {
            var world = camera.ToWorld(new(pixel.X, pixel.Y), pixel.Z);
            var back = camera.ToPixel(world);
            Assert.True(Vector3.Distance(pixel, back) < 0.02f, $"{pixel} came back as {back}");
            var ray = camera.RayAt(new(pixel.X, pixel.Y));
            // The cross product's length grows with the distance of the point from the ray, so
            // near zero means that the ray passes through it.
            Assert.True(Vector3.Cross(ray.Direction, world - ray.Origin).Length() < 0.001f);
        }
        var behind = camera.ToPixel(camera.Transform.Position - 4 * camera.Transform.Forward);
        Assert.Equal(-4, behind.Z, 0.001f);
        // Screen right and up match the camera's right and up.
        var center = camera.ToWorld(new(160, 100), 5);
        var offset = camera.ToWorld(new(170, 110), 5);
        Assert.True(Vector3.Dot(offset - center, camera.Transform.Right) > 0 && Vector3.Dot(offset - center, camera.Transform.Up) > 0);
    });

    [Theory, InlineData(false), InlineData(true)]
    public void Frustum_planes_enclose_exactly_the_visible_volume(bool orthographic) => Stage.Run(() =>
    {
        var camera = CreateCamera(orthographic);
        var planes = camera.Planes;
        bool Inside(Vector2 pixel, float z) => planes.All(p => Plane.DotCoordinate(p, camera.ToWorld(pixel, z)) > 0);
        Assert.True(Inside(new(1, 1), 0.6f) && Inside(new(319, 199), 39));
        (Vector2, float, int)[] outside = [(new(-2, 50), 5, 0), (new(322, 50), 5, 1), (new(50, -2), 5, 2), (new(50, 202), 5, 3),
            (new(50, 50), 0.4f, 4), (new(50, 50), 41, 5)];
        // FindIndex returns the first plane that rejects the point, which fixes the order as left,
        // right, bottom, top, near, far. For example, depth 0.4 lies before Near = 0.5 and must
        // fail at index 4 only after planes 0 to 3 accept it.
        foreach (var (pixel, z, plane) in outside)
            Assert.Equal(plane, Array.FindIndex(planes, p => Plane.DotCoordinate(p, camera.ToWorld(pixel, z)) < 0));
    });

    [Fact]
    public void Depth_runs_from_minus_one_to_one() => Stage.Run(() =>
    {
        foreach (var camera in new[] { CreateCamera(false), CreateCamera(true) })
            foreach (var (z, depth) in new[] { (camera.Near, -1f), (camera.Far, 1f) })
            {
                var clip = Vector4.Transform(new Vector3(0, 0, z), camera.ViewToClip);
                Assert.Equal(depth, clip.Z / clip.W, 0.0001f);
            }
    });
}
