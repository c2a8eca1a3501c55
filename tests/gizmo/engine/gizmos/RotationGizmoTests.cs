/*
 * Checks that the rings and the ball of the rotation gizmo turn the cube by the angle the
 * pointer's path in pixels stands for. A test grabs a handle, moves a known number of pixels and
 * compares the cube's rotation with that number times DegreesPerPixel about the expected axis.
 * GrabFlatRing prepares the edge-on view that two of the tests share.
 */
using System.Numerics;
using Tovix.Platform;
using Xunit;

namespace Zarn.Tests;

public class RotationGizmoTests : GizmoTest
{
    /// <summary>
    /// Ring radius in gizmo units; the view ring lies one unit further out.
    /// </summary>
    const float Radius = 6.5f;
    const float DegreesPerPixel = 0.45f;

    /// <summary>
    /// (x, y, z) is a unit vector perpendicular to the axis, so multiplied by Radius it lies on the
    /// ring. The opposite point must not answer with the same handle.
    /// </summary>
    [Theory]
    [InlineData(0, 0, 0.6f, -0.8f)]
    [InlineData(1, 0.6f, 0, -0.8f)]
    [InlineData(2, 0.8f, 0.6f, 0)]
    public void A_ring_turns_about_its_axis_the_way_the_pointer_goes(int axisIndex, float x, float y, float z) => RunWithHand(() =>
    {
        var cube = AddCube();
        var gizmo = Attach(Engine.CreateObjectRotationGizmo(), cube);
        var axis = AxisHelper.GetWorldAxis((Axis)axisIndex);
        Assert.NotEqual(GizmoHandleId.XRotationSlider + axisIndex, HandleAt(gizmo, PixelOn(gizmo, new Vector3(x, y, z) * -Radius)));

        var grabbed = Grab(gizmo, GizmoHandleId.XRotationSlider + axisIndex, new Vector3(x, y, z) * Radius);
        // Turning the grabbed point by half a degree and projecting both points gives the ring's
        // tangent on screen. All 80 pixels along it count, which makes 80 * 0.45 = 36 degrees.
        var forward = Vector2.Normalize(PixelOf(grabbed.Rotated(Maths.AngleAxis(0.5f, axis))) - PixelOf(grabbed));
        MoveTo(PixelOf(grabbed) + forward * 80);
        AssertNear(Maths.AngleAxis(80 * DegreesPerPixel, axis), cube.Rotation);
        Release();
        // The gizmo may turn during the drag, but has to be aligned with the world again after the
        // release.
        AssertNear(Quaternion.Identity, gizmo.Transform.Rotation3D);
    });

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_ring_seen_edge_on_turns_by_its_near_side(bool orthographic) => RunWithHand(() =>
    {
        var (cube, start) = GrabFlatRing(orthographic);
        MoveTo(start - new Vector2(100, 0));
        AssertNear(Maths.AngleAxis(45, Vector3.UnitY), cube.Rotation);
    });

    /// <summary>
    /// The first 20 pixels turn freely by 9 degrees. The next 80 are worth 36 degrees, which hold
    /// two whole steps, so Relative ends at 9 + 30 = 39. Absolute ends on a multiple of 15, here
    /// 45.
    /// </summary>
    [Theory]
    [InlineData(GizmoSnapMode.Relative, 9 + 30)]
    [InlineData(GizmoSnapMode.Absolute, 15 + 30)]
    public void Ctrl_snaps_to_15_degrees(GizmoSnapMode mode, float expected) => RunWithHand(() =>
    {
        Engine.RotationGizmoSettings3D.SnapMode = mode;
        var (cube, start) = GrabFlatRing(orthographic: false);
        MoveTo(start - new Vector2(20, 0));
        KeyDown(Key.LeftCtrl);
        // Each move is worth 4.5 degrees, less than a step, so the remainder has to carry over
        // from move to move or the cube would never snap.
        for (var pixels = 30; pixels <= 100; pixels += 10) MoveTo(start - new Vector2(pixels, 0));
        AssertNear(Maths.AngleAxis(expected, Vector3.UnitY), cube.Rotation);
    });

    [Fact]
    public void The_ball_rolls_under_the_pointer() => RunWithHand(() =>
    {
        var cube = AddCube();
        var gizmo = Attach(Engine.CreateObjectRotationGizmo(), cube);
        var start = PixelOf(Vector3.Zero) + new Vector2(5, 20);
        Grab(gizmo, GizmoHandleId.CamXYRotation, start);
        MoveTo(start + new Vector2(-100, 0));
        MoveTo(start + new Vector2(-100, 40));
        // 100 pixels across give 45 degrees about the camera's up axis, then 40 give 18 about its
        // right axis. The later turn stands on the left because a quaternion product applies its
        // right factor first.
        AssertNear(Maths.AngleAxis(18, Camera.Transform.Right) * Maths.AngleAxis(45, Camera.Transform.Up), cube.Rotation);
    });

    [Fact]
    public void The_view_ring_turns_about_the_view_axis() => RunWithHand(() =>
    {
        var cube = AddCube();
        var gizmo = Attach(Engine.CreateObjectRotationGizmo(), cube);
        var start = PixelOn(gizmo, Camera.Transform.Right * (Radius + 1));
        Grab(gizmo, GizmoHandleId.CamZRotation, start);
        // At the rightmost point the ring runs vertically on screen, so the full 60 pixels count:
        // 60 * 0.45 = 27 degrees.
        MoveTo(start + new Vector2(0, 60));
        AssertNear(Maths.AngleAxis(27, Camera.Transform.Forward), cube.Rotation);
    });

    /// <summary>
    /// Looks along Z at the height of the Y ring, which then appears as a flat line, and grabs it
    /// 40 pixels right of the centre. Returns the cube and the grabbed pixel, with the drag still
    /// in progress.
    /// </summary>
    static (Transform Cube, Vector2 Pointer) GrabFlatRing(bool orthographic)
    {
        Camera.Orthographic = orthographic;
        Bench.LookFrom(new(0, 0, -7));
        var cube = AddCube();
        var pointer = PixelOf(Vector3.Zero) + new Vector2(40, 0);
        Grab(Attach(Engine.CreateObjectRotationGizmo(), cube), GizmoHandleId.YRotationSlider, pointer);
        return (cube, pointer);
    }
}
