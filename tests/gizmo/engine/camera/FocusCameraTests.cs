/*
 * Drives the navigation camera by mouse, keys, gestures and direct calls, and checks where it ends
 * up. Instant moves can be checked at once, while animated ones run as routines in the loop, so
 * Finish steps frames until the loop is idle. Tests that compare two ways of moving call LookFrom
 * before each, so that both start from the same view. The default view looks at the origin, which
 * serves as the focus point in most distances below.
 */
using System.Numerics;
using Tovix.Platform;
using Xunit;

namespace Zarn.Tests;

public class FocusCameraTests : BenchTest
{
    /// <summary>
    /// The centre of a picture of 320 by 200 pixels.
    /// </summary>
    static readonly Vector2 middle = new(160, 100);

    static ZarnFocusCamera Focus => ZarnFocusCamera.Get!;

    static void AssertNear(Vector3 expected, Vector3 actual) => Assert.InRange(Vector3.Distance(expected, actual), 0, 1e-3f);

    /// <summary>Steps until no routine is running, and returns the number of frames.</summary>
    static int Finish()
    {
        var frames = 0;
        // Returns 0 if nothing was running, as with an instant focus. The limit of 400 frames
        // turns an endless routine into a failure instead of a hang.
        for (; Loop.Busy; frames++)
        {
            Assert.True(frames < 400, "the camera never came to rest");
            Frames();
        }
        return frames;
    }

    [Fact]
    public void The_mouse_looks_orbits_pans_and_zooms() => Run(() =>
    {
        Bench.LookFrom(new(0, 0, -10));
        // The drag turns the camera by half a degree per pixel, so 60 pixels give 30 degrees, and
        // the position must stay as it was.
        Drag(middle, middle + new Vector2(60, 0), MouseButton.Right);
        AssertNear(new(0, 30, 0), Camera.Transform.Euler);
        AssertNear(new(0, 0, -10), Focus.WorldPosition);

        Bench.LookFrom(new(0, 0, -10));
        // With Alt held the same drag orbits: the origin stays in the middle of the picture at
        // depth 10 while the camera moves around it.
        KeyDown(Key.LeftAlt);
        Drag(middle, middle + new Vector2(60, -40), MouseButton.Right);
        KeyUp(Key.LeftAlt);
        AssertNear(new(20, 30, 0), Camera.Transform.Euler);
        AssertNear(new(middle, 10), Camera.ToPixel(Vector3.Zero));

        var height = Camera.HalfHeight;
        Scroll(0.5f);
        Assert.InRange(Focus.WorldPosition.Length(), 5, 9);
        // Even in perspective the half height follows the distance to the focus point, as distance
        // times the tangent of half the 60 degree field of view. At distance 10 that is about
        // 5.77.
        Assert.Equal(Focus.WorldPosition.Length() * MathF.Tan(30 * Maths.Radians), Camera.HalfHeight, 1e-3f);
        Assert.NotEqual(height, Camera.HalfHeight);

        Drag(middle, middle + new Vector2(40, 0), MouseButton.Middle);
        Assert.InRange(PixelOf(Vector3.Zero).X - middle.X, 40, 60);
    });

    [Fact]
    public void Flying_accelerates_and_a_veto_stops_it() => Run(() =>
    {
        Bench.LookFrom(new(0, 0, -10));
        // Runs one frame and returns how far the camera went along Z, which is its forward
        // direction here.
        float Step()
        {
            var before = Focus.WorldPosition.Z;
            Frames();
            return Focus.WorldPosition.Z - before;
        }
        KeyDown(Key.W);
        KeyDown(Key.S);
        // Keys alone do not fly; the right button must be held. With both keys down, forward wins
        // over backwards.
        Assert.Equal(0, Step());
        Press(MouseButton.Right);
        Assert.True(Focus.IsMovingForward && !Focus.IsMovingBackwards);
        var first = Step();
        Assert.InRange(first, 0.1f, 0.11f);
        Assert.True(Step() > first);
        // The answer counts from the next frame on, although the keys and the button are still
        // down.
        Focus.CanProcessInput += static answer => answer.No();
        Assert.Equal(0, Step());
    });

    [Fact]
    public void Gestures_move_the_camera_and_smooth_motion_comes_to_an_end() => Run(() =>
    {
        Bench.LookFrom(new(0, 0, -10));
        // A gesture that is not executing adds nothing: the 10 degrees come from the second one
        // alone. With isOrbit off, the camera turns on the spot.
        Focus.HandleLookGesture(new(IsExecuting: false, new(200, 0)));
        Focus.isOrbit = false;
        Focus.HandleLookGesture(new(IsExecuting: true, new(200, 0)));
        AssertNear(new(0, 10, 0), Camera.Transform.Euler);
        AssertNear(new(0, 0, -10), Focus.WorldPosition);

        Bench.LookFrom(new(0, 0, -10));
        Focus.ZoomSettings.ZoomMode = CameraZoomMode.Smooth;
        Focus.HandleScaleGesture(new(IsExecuting: true, ScaleMultiplier: 1.002f));
        // A single gesture starts a smooth zoom that runs on by itself, so both its length in
        // frames and its end point are bounded.
        Assert.InRange(Finish(), 30, 200);
        Assert.InRange(Focus.WorldPosition.Z, -8, -2);
    });

    [Fact]
    public void The_pan_gesture_moves_against_the_fingers_as_far_as_the_mouse_would() => Run(() =>
    {
        var drag = new Vector2(40, -20);
        Bench.LookFrom(new(0, 0, -10));
        // A single step makes the mouse travel the whole way in one move, as the gesture does.
        Drag(middle, middle + drag, MouseButton.Middle, steps: 1);
        var byMouse = Focus.WorldPosition;
        Assert.True(byMouse is { X: < 0, Y: > 0 });

        Bench.LookFrom(new(0, 0, -10));
        // Of the three gestures only the second may count. The first is not executing and the
        // third arrives while input is switched off, so an extra share from either would miss the
        // mouse's position.
        Focus.HandleParallaxGesture(new(IsExecuting: false, drag));
        Focus.HandleParallaxGesture(new(IsExecuting: true, drag));
        Focus.Settings.CanProcessInput = false;
        Focus.HandleParallaxGesture(new(IsExecuting: true, drag));
        AssertNear(byMouse, Focus.WorldPosition);
    });

    [Fact]
    public void An_orthographic_zoom_stops_short_of_the_focus_point() => Run(() =>
    {
        Bench.LookFrom(new(0, 0, -10));
        Camera.Orthographic = true;
        Scroll(30);
        // So long a scroll would pass the focus point at the origin, but the camera halts 0.001 in
        // front of it.
        Assert.Equal(-0.001f, Focus.WorldPosition.Z, 1e-5f);
    });

    [Theory]
    [InlineData(CameraFocusMode.Instant, 0, 0), InlineData(CameraFocusMode.Constant, 30, 60), InlineData(CameraFocusMode.Smooth, 20, 91)]
    public void The_B_key_centres_the_neck_without_turning(CameraFocusMode mode, int minFrames, int maxFrames) => Run(() =>
    {
        var neck = Workbench.AddProp("Neck00", Shapes.Cube(), new(3, 1, 0), Vector4.One).Transform.Position;
        var rotation = Focus.WorldRotation;
        Focus.FocusSettings.FocusMode = mode;
        TapKeys(Key.B);
        Assert.InRange(Finish(), minFrames, maxFrames);
        // The camera backs off 2.7 units from the neck along its unchanged look direction, and the
        // neck becomes the new focus point.
        AssertNear(neck - Focus.Look * (1.5f + 1.2f), Focus.WorldPosition);
        AssertNear(neck, Focus.GetFocusPoint());
        Assert.Equal(rotation, Focus.WorldRotation);
    });

    [Theory]
    [InlineData(CameraRotationSwitchMode.Constant), InlineData(CameraRotationSwitchMode.Smooth)]
    [InlineData(CameraRotationSwitchMode.Instant)]
    public void A_rotation_switch_arrives_even_at_a_negated_quaternion(CameraRotationSwitchMode mode) => Run(() =>
    {
        Focus.RotationSwitchSettings.SwitchMode = mode;
        Focus.RotationSwitchSettings.SwitchType = CameraRotationSwitchType.AroundFocusPoint;
        // A quaternion and its negation are the same rotation. A switch that waited for equal
        // components would never arrive, and Finish would then fail.
        Focus.PerformRotationSwitch(-Quaternion.Identity);
        Finish();
        AssertNear(Vector3.UnitZ, Focus.Look);
        AssertNear(new(0, 0, -9), Focus.WorldPosition);
    });

    [Fact]
    public void A_switch_that_stops_another_move_leaves_the_camera_usable() => Run(() =>
    {
        Focus.Focus(new AABB(Vector3.One, Vector3.One));
        // A rotation switch takes over from a running focus, but the one requested during the
        // projection switch below is not started.
        Focus.PerformRotationSwitch(Quaternion.Identity);
        Assert.True(Focus.IsDoingRotationSwitch && !Focus.IsDoingFocus);
        Focus.PerformProjectionSwitch();
        Focus.PerformRotationSwitch(Quaternion.Identity);
        Assert.True(Focus.IsDoingProjectionSwitch && !Focus.IsDoingRotationSwitch);
        Finish();
        // Scrolling must work again at the end, so the interrupted move may not leave input
        // blocked.
        var before = Focus.WorldPosition;
        Scroll(1);
        Assert.NotEqual(before, Focus.WorldPosition);
    });

    [Fact]
    public void The_projection_switch_keeps_the_size_at_the_focus_point_and_can_be_reversed() => Run(() =>
    {
        var start = Focus.WorldPosition;
        // Two units above the focus point and at the same depth, so its pixel must hold still
        // while angle and projection change.
        var marker = Focus.Up * 2;
        var markerPx = PixelOf(marker);
        var updates = 0;
        Focus.PrjSwitchTransitionUpdate += _ =>
        {
            updates++;
            Assert.InRange(Vector2.Distance(markerPx, PixelOf(marker)), 0, 0.1f);
        };
        Focus.PerformProjectionSwitch();
        Finish();
        // The field of view and the position may differ during the switch, but both have to be
        // back at the end.
        Assert.Equal((14, true, 60, start), (updates, Camera.Orthographic, Camera.FieldOfView, Focus.WorldPosition));

        Focus.PerformProjectionSwitch();
        // A full switch took 14 updates, so after 5 frames this one is under way. Calling again
        // turns it round, and the camera ends orthographic as it began.
        Frames(5);
        Assert.Equal(CameraPrjSwitchTransition.Type.ToPerspective, Focus.PrjSwitchTransitionType);
        Focus.PerformProjectionSwitch();
        Finish();
        Assert.Equal((true, 60, start), (Camera.Orthographic, Camera.FieldOfView, Focus.WorldPosition));
    });

    [Fact]
    public void A_projection_switch_between_equal_angles_still_switches() => Run(() =>
    {
        // Start and end angle are now equal, so there is nothing to animate, yet the projection
        // still has to change.
        Focus.SetFieldOfView(Camera.GetOrthoFOV());
        Focus.PerformProjectionSwitch();
        Finish();
        Assert.True(Camera.Orthographic);
    });

    [Fact]
    public void A_listed_viewport_camera_can_take_over_the_navigation() => Run(() =>
    {
        var top = SceneObject.Find("Top Camera")!.Get<Camera>()!;
        Assert.True(ZarnGizmosEngine.Get!.IsRenderCamera(top));
        var main = Camera.Transform.Position;
        // Hands the navigation to the first listed viewport camera, so the scroll moves that one
        // and leaves the main camera in place.
        ZarnCameraViewports.Get.SetFocusCamera(0);
        Scroll(0.1f);
        Assert.Equal(main, Camera.Transform.Position);
        Assert.InRange(top.Transform.Position.Y, 1, 4.5f);
    }, CameraScene.Build);
}
