/*
 * Checks the camera's geometry helpers by projecting their results back to pixels or by comparing
 * them with plain geometry: zoom factors, the corners of the view volume, the outline of a sphere
 * and the objects in view. The first two tests run in both projections, since sizes depend on
 * depth in perspective only. They set up the camera before they ask for anything derived from it.
 */
using System.Numerics;
using Tovix.Platform;
using Xunit;

namespace Zarn.Tests;

public class CameraExTests : BenchTest
{
    [Theory, InlineData(false), InlineData(true)]
    public void Sizes_scaled_by_the_zoom_factor_cover_the_same_pixels_at_any_distance(bool orthographic) => Run(() =>
    {
        Camera.Orthographic = orthographic;
        // Takes the world point under an off-centre pixel at the given depth, moves it up by the
        // size under test and returns how many pixels that covers.
        float Pixels(float depth, Func<Vector3, float> size)
        {
            var point = Camera.ToWorld(new(40, 150), depth);
            return Vector2.Distance(PixelOf(point), PixelOf(point + Camera.Transform.Up * size(point)));
        }
        // Equal results at depths 1 and 100 show that the factor cancels the distance. One look
        // unit then covers 12 to 15 pixels.
        Assert.Equal(Pixels(1, Camera.EstimateZoomFactor), Pixels(100, Camera.EstimateZoomFactor), 0.01f);
        Assert.InRange(Pixels(1, Camera.EstimateZoomFactor), 12, 15);
        Assert.Equal(25, Pixels(7, point => Camera.ScreenToEstimatedWorldSize(point, 25)), 0.01f);
    });

    [Theory, InlineData(false), InlineData(true)]
    public void The_corners_of_the_view_volume_lie_on_the_corners_of_the_picture(bool orthographic) => Run(() =>
    {
        Camera.Orthographic = orthographic;
        Camera.Far = 50;
        var volume = new CameraViewVolume(Camera);
        Vector3[] corners =
            [.. volume.GetNearPlanePoints(), volume.FarTopLeft, volume.FarTopRight, volume.FarBottomRight, volume.FarBottomLeft];
        var box = Camera.CalculateVolumeAABB();
        // Leaves room for rounding, since the corners lie exactly on the faces of the box.
        box.Inflate(0.01f);
        for (var i = 0; i < corners.Length; i++)
        {
            // The first four corners are near and the rest far, both in the order of
            // GetCornerPoints: i = 5 is compared with corner 1 at depth 50. The third component of
            // ToPixel is the depth.
            var expected = new Vector3(Camera.PixelRect.GetCornerPoints()[i % 4], i < 4 ? Camera.Near : Camera.Far);
            Assert.InRange(Vector3.Distance(expected, Camera.ToPixel(corners[i])), 0, 0.01f);
            Assert.True(box.ContainsPoint(corners[i]));
            Assert.InRange(Vector3.Distance(corners[i], volume.WorldOBB.GetClosestPoint(corners[i])), 0, 0.01f);
        }
    });

    [Fact]
    public void The_visible_extents_of_a_sphere_lie_on_its_outline() => Run(() =>
    {
        var sphere = new Sphere(Camera.PointAhead(6), 1);
        foreach (var extent in Camera.GetVisibleSphereExtents(sphere))
        {
            Assert.Equal(1, Vector3.Distance(extent, sphere.Center), 1e-4f);
            // A line of sight that grazes the sphere meets the radius at a right angle, which is
            // what puts the point on the outline.
            Assert.Equal(90, Maths.Angle(extent - sphere.Center, extent - Camera.Transform.Position), 0.3f);
        }
    });

    [Fact]
    public void The_visible_objects_follow_the_camera() => Run(() =>
    {
        var ahead = Workbench.AddProp("ahead", Shapes.Cube(), new(0, 0, 5), Vector4.One);
        var aside = Workbench.AddProp("aside", Shapes.Cube(), new(20, 0, 5), Vector4.One);
        List<SceneObject> VisibleFrom(Vector3 position)
        {
            Bench.LookFrom(position, position + Vector3.UnitZ);
            Frames();
            // The list starts with an old entry, so the first check passes only if
            // GetVisibleObjects clears what it is given.
            List<SceneObject> visible = [aside];
            ZarnFocusCamera.Get!.GetVisibleObjects(visible);
            return visible;
        }
        Assert.Equal([ahead], VisibleFrom(new(0, 0, 1)));
        Assert.Equal([aside], VisibleFrom(new(20, 0, 1)));
    });
}
