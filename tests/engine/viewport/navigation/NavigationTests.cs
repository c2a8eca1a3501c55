/*
 * Checks how the camera answers orbiting, zooming, panning, twisting, double taps and view undo.
 * The tests send input, step frames and compare the view's position and direction with the start
 * and with OrbitTarget, the point it turns around. Motion is spread over several frames, so
 * RecordPositions samples the path and AssertSmooth judges its evenness, while other tests wait
 * for the view to settle and look at the result. A test that writes the view's transform directly
 * calls UpdateCameraAngleData before it sends more input.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class NavigationTests : ViewTest
{
    /// <summary>Advances frames and returns the camera's position before them and after each one.</summary>
    static List<Vector3> RecordPositions(int frames)
    {
        // The starting position comes first, so 90 frames give 91 positions and 90 steps between
        // them.
        var positions = new List<Vector3> { ViewTransform.Position };
        for (var i = 0; i < frames; i++)
        {
            Frames(1);
            positions.Add(ViewTransform.Position);
        }
        return positions;
    }

    // A large change of speed between two frames would be visible as a jerk.
    static void AssertSmooth(List<Vector3> positions)
    {
        // Pairs each position with the next one. The limits below are shares of the summed path
        // length, so they fit short and long motions alike: for a path of 2, the step may change
        // by less than 0.24 from frame to frame and the last step must be below 0.004. A view that
        // does not move at all fails, because 0 is not less than 0.
        var steps = positions.Zip(positions.Skip(1), Vector3.Distance).ToList();
        var travel = steps.Sum();
        for (var i = 1; i < steps.Count; i++)
            Assert.True(Math.Abs(steps[i] - steps[i - 1]) < 0.12f * travel, $"Frame {i}: {string.Join(" ", steps)}");
        Assert.True(steps[^1] < 0.002f * travel, "still moving at the end");
    }

    /// <summary>
    /// The turn is divided by the expected degrees per pixel, so both cases are judged in pixels.
    /// With the mouse, 100 pixels at 1.125 degrees would be 112.5 degrees, and the accepted range
    /// of 88 to 101 pixels starts at 99 degrees.
    /// </summary>
    [Theory]
    [InlineData(0, 360f / 320), InlineData(1, 0.12f)]   // The mouse turns the view once per window width.
    public void A_drag_orbits_the_view_around_its_target_and_comes_to_rest(int finger, float degreesPerPixel) => Run(() =>
    {
        var position = ViewTransform.Position;
        var yaw = ViewTransform.Euler.Y;
        var distance = Vector3.Distance(ViewTransform.Position, OrbitTarget);
        Drag(Middle, Middle + new Vector2(100, 0), finger);
        RecordPositions(90);

        // The first tenth of the drag is used up by the drag threshold.
        Assert.InRange(Maths.SignedDegrees(ViewTransform.Euler.Y - yaw) / degreesPerPixel, 88, 101);
        // The last argument is a number of decimal places, not a tolerance. Distance and height
        // must stay the same, as a sideways drag may only turn the view about the vertical through
        // its target.
        Assert.Equal(distance, Vector3.Distance(ViewTransform.Position, OrbitTarget), 4);
        Assert.Equal(position.Y, ViewTransform.Position.Y, 4);
        Assert.True(Maths.Angle(ViewTransform.Forward, OrbitTarget - ViewTransform.Position) < 0.05f);
        // Exact equality is intended: after 90 frames the motion must have ended, not merely
        // become slow.
        Assert.Equal(ViewTransform.Position, RecordPositions(5)[^1]);
    });

    [Fact]
    public void An_orbit_starts_and_ends_smoothly() => Run(() =>
    {
        Press(Middle);
        var positions = new List<Vector3> { ViewTransform.Position };
        for (var i = 1; i <= 20; i++)
        {
            Move(Middle + new Vector2(5 * i, 0));
            positions.Add(ViewTransform.Position);
        }
        Lift(Middle + new Vector2(100, 0));
        // The frames after the release are joined to those of the drag, so a jerk at the moment of
        // release is checked as well.
        AssertSmooth([.. positions, .. RecordPositions(60)]);
    });

    [Theory]
    [InlineData(3), InlineData(-3), InlineData(1), InlineData(7)]
    public void The_wheel_zooms_smoothly(float notches) => Run(() =>
    {
        var before = Vector3.Distance(ViewTransform.Position, OrbitTarget);
        Wheel(notches);
        AssertSmooth(RecordPositions(90));

        // One notch changes the distance by about a fifth.
        var after = Vector3.Distance(ViewTransform.Position, OrbitTarget);
        // The logarithm gives the same rate for every number of notches and for both directions.
        // At -0.2, one notch multiplies the distance by about 0.82, three by about 0.55, and three
        // the other way by about 1.82.
        Assert.Equal(-0.2f, MathF.Log(after / before) / notches, 0.02f);
    });

    /// <summary>
    /// The eye starts only 0.2 above the floor. While zooming out it must stay above 0.04 in every
    /// frame, and the target must stay within ten pixels of its old place in the picture. Ten
    /// notches at the usual rate would multiply the distance by about 7.4, so the required factor
    /// of 4 leaves room for the slide.
    /// </summary>
    [Fact]
    public void Zooming_out_from_a_low_viewpoint_slides_along_the_floor() => Run(() =>
    {
        ViewTransform.Position = new(0.2f, 0.2f, 1.5f);
        ViewTransform.LookAt(OrbitTarget + new Vector3(0, 0.2f, 0));
        InputCom.Get.UpdateCameraAngleData();
        var pixel = LayerCom.Get.mainCamera.ToPixel(OrbitTarget);
        var distance = Vector3.Distance(ViewTransform.Position, OrbitTarget);
        Wheel(-10);
        Assert.All(RecordPositions(90), static position => Assert.True(position.Y > 0.04f, $"The eye is at {position}"));
        Assert.True(Vector3.Distance(ViewTransform.Position, OrbitTarget) > 4 * distance);
        Assert.True(Vector3.Distance(pixel, LayerCom.Get.mainCamera.ToPixel(OrbitTarget)) < 10);
    });

    /// <summary>
    /// From height 1 the eye must stay above the floor throughout; from height -1 it may pass
    /// through, so the condition in the loop lets that case off. Both must end above the floor,
    /// beyond the first target and with an unchanged direction.
    /// </summary>
    [Theory, InlineData(1, 0), InlineData(-1, 0.5f)]
    public void Zooming_in_goes_through_the_floor_only_from_below(float height, float targetHeight) => Run(() =>
    {
        ViewTransform.Position = new(0, height, 2);
        CameraCom.Get.targetPos = new(0, targetHeight, 0);
        ViewTransform.LookAt(OrbitTarget);
        InputCom.Get.UpdateCameraAngleData();
        var ahead = ViewTransform.Forward;
        for (var i = 0; i < 8; i++)
        {
            Wheel(8);
            Assert.All(RecordPositions(40), position => Assert.True(position.Y > 0.045f || height < 0, $"The eye is at {position}"));
        }
        Near(ahead, ViewTransform.Forward);
        Assert.True(ViewTransform.Position.Y > 0);
        Assert.True(ViewTransform.Position.Z < 0);   // past the first target
        Wheel(-3);
        Frames(40);
        Assert.False(InputCom.Get.fps);
    });

    /// <summary>
    /// The drag would carry the eye below the floor, but it stops at a height of about 0.05 while
    /// the view goes on turning until it looks upward. Panning cannot push it lower either, yet can
    /// lift it again.
    /// </summary>
    [Fact]
    public void Turning_and_panning_stop_just_above_the_floor() => Run(() =>
    {
        static void Pan(float pixels)
        {
            // Button 1 pans. The press gets a frame of its own before the move, so that the move
            // is measured from a press already taken in.
            Input.Send(new() { Kind = InputKind.Down, Position = Middle, Button = 1 });
            Frames(1);
            Move(Middle + new Vector2(0, pixels));
            Input.Send(new() { Kind = InputKind.Up, Position = Middle + new Vector2(0, pixels), Button = 1 });
            Frames(3);
        }
        Drag(Middle, Middle + new Vector2(0, 90));
        Assert.All(RecordPositions(90), static position => Assert.True(position.Y > 0.045f, $"The eye is at {position}"));
        Assert.Equal(0.05f, ViewTransform.Position.Y, 0.005f);
        Assert.True(ViewTransform.Forward.Y > 0);
        Pan(60);
        Assert.Equal(0.05f, ViewTransform.Position.Y, 0.005f);
        Pan(-60);
        Assert.True(ViewTransform.Position.Y > 0.2f);

        // From below, one can go on.
        ViewTransform.Position = new(0, -1, 2);
        ViewTransform.LookAt(OrbitTarget);
        InputCom.Get.UpdateCameraAngleData();
        Pan(60);
        Assert.True(ViewTransform.Position.Y < -1.2f);
    });

    /// <summary>
    /// The eye starts exactly on the floor, lower than the height of 0.05 at which an orbit
    /// normally stops. An upward drag must neither sink it nor lift it to that height, and a short
    /// drag the other way must raise it.
    /// </summary>
    [Fact]
    public void A_view_along_the_floor_can_be_turned_upward_only() => Run(() =>
    {
        CameraCom.Get.AlignViewToTran2(Maths.Look(-Vector3.UnitZ, Vector3.UnitY), new(0, 0, 2));
        Drag(Middle, Middle + new Vector2(0, 90));
        Assert.All(RecordPositions(60), static position => Assert.Equal(0, position.Y, 0.001f));
        Drag(Middle, Middle - new Vector2(0, 20));
        Frames(60);
        Assert.True(ViewTransform.Position.Y > 0.2f);
    });

    /// <summary>
    /// A hundred notches at the usual rate would shrink the distance almost to nothing, so the
    /// target has to move on for the zoom to continue. The positive dot product shows that it is
    /// still in front of the eye, and a few notches back switch fps off.
    /// </summary>
    [Fact]
    public void Zooming_in_pushes_the_target_ahead_instead_of_passing_it() => Run(() =>
    {
        var ahead = ViewTransform.Forward;
        for (var i = 0; i < 20; i++)
        {
            Wheel(5);
            Frames(40);
        }
        Assert.True(InputCom.Get.fps);
        Assert.True(Vector3.Dot(OrbitTarget - ViewTransform.Position, ahead) > 0);
        Wheel(-3);
        Frames(40);
        Assert.False(InputCom.Get.fps);
    });

    /// <summary>
    /// The setting 3 counts as untouched and 4 as moved by the user. Seventeen notches bring the
    /// target to between 0.1 and 0.4; the near plane counts as cutting it when it lies beyond half
    /// that distance, for example beyond 0.1 for a target at 0.2.
    /// </summary>
    [Theory]
    [InlineData(3, false), InlineData(4, true)]
    public void Only_a_near_plane_that_the_user_has_moved_cuts_a_close_target(float nearSetting, bool cuts) => Run(() =>
    {
        Send(Method.EditCameraNode, new EditCameraNode
        {
            CType = EditCameraNode.Types.CameraType.CurUse,
            OperType = EditCameraNode.Types.OperType.SetNearPlan,
            OptValue = nearSetting,
        });
        Wheel(17);
        Frames(90);
        var distance = Vector3.Distance(ViewTransform.Position, OrbitTarget);
        Assert.InRange(distance, 0.1f, 0.4f);
        Assert.Equal(cuts, LayerCom.Get.mainCamera.Near > distance / 2);
    });

    [Theory]
    [InlineData(50, 100), InlineData(25, 50)]
    public void The_right_button_pans_the_scene_with_the_pointer(int sensitivity, float expectedPx) => Run(() =>
    {
        InputCom.Get.SetMoveScale(sensitivity);
        var start = ViewTransform.Position;
        // Kept as a fixed point in the scene, because OrbitTarget itself moves along with the view
        // during a pan. At sensitivity 50 this point follows the pointer pixel for pixel, at 25 by
        // half.
        var target = OrbitTarget;
        var startPx = LayerCom.Get.mainCamera.ToPixel(target).X;
        Input.Send(new() { Kind = InputKind.Down, Position = Middle, Button = 1 });
        Frames(1);
        Move(Middle + new Vector2(100, 0));
        Input.Send(new() { Kind = InputKind.Up, Position = Middle + new Vector2(100, 0), Button = 1 });
        Frames(3);
        // Put back before the assertions, so that a failing one does not leave the changed
        // sensitivity to other tests.
        InputCom.Get.SetMoveScale(50);

        var travel = ViewTransform.Position - start;
        Assert.Equal(expectedPx, LayerCom.Get.mainCamera.ToPixel(target).X - startPx, 0.5f);
        Assert.True(Vector3.Distance(travel, OrbitTarget - target) < 1e-4f);
    });

    /// <summary>
    /// The fingers sit at opposite ends of a circle 120 pixels wide and turn one degree per step.
    /// The first 15 degrees are swallowed: 14 give no roll, and 40 give 40 - 15 = 25.
    /// </summary>
    [Theory]
    [InlineData(14, 0), InlineData(40, 25)]
    public void A_twist_rolls_the_view_beyond_its_first_fifteen_degrees(int degrees, int roll) => Run(() =>
    {
        Vector2 At(float angle) => Middle + 60 * new Vector2(MathF.Cos(angle * Maths.Radians), MathF.Sin(angle * Maths.Radians));
        CameraCom.Get.GetCurVCameraNode()!.CanLateralTilt = true;
        Press(At(180), 1);
        Press(At(0), 2);
        for (var angle = 1; angle <= degrees; angle++)
        {
            // Sent without a frame of its own, so that both fingers move within the same frame and
            // the pair turns without shifting or changing its width.
            Input.Send(new() { Kind = InputKind.Move, Position = At(180 + angle), Pointer = 1 });
            Move(At(angle), 2);
        }
        Assert.Equal(roll, Math.Abs(Maths.SignedDegrees(ViewTransform.Euler.Z)), 1.1f);

        // The next orbit keeps the roll.
        var rolled = ViewTransform.Euler.Z;
        Lift(At(degrees), 2);
        Lift(At(180 + degrees), 1);
        Frames(30);
        Drag(Middle, Middle + new Vector2(50, 0));
        Assert.Equal(rolled, ViewTransform.Euler.Z, 1);
    });

    /// <summary>Adds a wall 20 m in front of the view.</summary>
    static SceneObject AddWall()
    {
        var wall = new SceneObject("wall");
        // The wall lies straight ahead, so a tap in the middle of the picture hits its collider.
        wall.Transform.Position = ViewTransform.Position + ViewTransform.Forward * 20;
        wall.Transform.LocalScale = new(4);
        wall.Add<BoxCollider>();
        return wall;
    }

    [Fact]
    public void A_double_tap_approaches_the_hit_point_and_a_drag_interrupts_it_without_a_jump() => Run(() =>
    {
        var wall = AddWall();
        Tap(Middle);
        Tap(Middle);
        Frames(10);
        // Less than 18 of the original 20 shows that the approach is under way when the press
        // below interrupts it.
        Assert.True(Vector3.Distance(ViewTransform.Position, wall.Transform.Position) < 18);

        Press(Middle);
        // Taken after the press, so that both a continuing approach and a snap when the drag takes
        // over would show in the differences.
        var position = ViewTransform.Position;
        var rotation = ViewTransform.Rotation;
        Move(Middle + new Vector2(6, 0));
        Assert.True(Vector3.Distance(position, ViewTransform.Position) < 0.6f, "the view went on its way, or jumped");
        Assert.True(Maths.Angle(rotation, ViewTransform.Rotation) < 2);
    });

    [Fact]
    public void A_double_tap_on_what_a_near_figure_carries_only_turns_the_view() => Run(() =>
    {
        Send(Method.AddActor, new AddActor { Id = "mira", Path = "ch/movable/mira" });
        Send(Method.AddProp, new AddProp { Id = "ball", Path = "pro/ball" });
        Frames(60);   // the view has turned to them
        Send(Method.UnSelectObject, new UnSelectObject { Object = -1 });
        var ball = VuVOD.Ring.Get.GetGoEntity<ArchiveProp>()!.Transform;
        ball.SetParent(VuVOD.Ring.Get.GetGoEntity<ArchiveActor>()!.Transform);
        // Shifts the ball by the offset of its bounds' centre, not of its origin, so that its
        // visible middle is 2 units straight ahead, under the tap.
        ball.Position += ViewTransform.Position + 2 * ViewTransform.Forward - TovixUtils.CalculateBounds(ball).Center;
        var position = ViewTransform.Position;
        Tap(Middle);
        Tap(Middle);
        Frames(60);
        Near(position, ViewTransform.Position);
    });

    /// <summary>
    /// The view to return to is the one composed with the wheel, not the one at the start. It is
    /// replaced either by loading a scene or by a double tap on a wall.
    /// </summary>
    [Theory]
    [InlineData(false), InlineData(true)]
    public void View_undo_returns_to_the_view_that_a_double_tap_or_a_new_place_has_replaced(bool isPlace) => Run(() =>
    {
        Wheel(-2);
        Frames(60);
        var composed = ViewTransform.Position;
        if (isPlace) Send(Method.AddScene, new AddScene { Id = "room", Path = "bg/room" });
        else
        {
            AddWall();
            Tap(Middle);
            Tap(Middle);
        }
        Frames(60);
        // Without this check the test would also pass if nothing had moved the view and undo did
        // nothing.
        Assert.True(Vector3.Distance(composed, ViewTransform.Position) > 0.5f);
        OperStackCom.Get.UndoCamera();
        Frames(60);
        Near(composed, ViewTransform.Position);
    });

    [Fact]
    public void The_speed_sliders_default_to_50_and_read_back_their_clamped_value() => Run(() =>
    {
        (Action<int> Set, Func<float> Get)[] sliders =
        [
            (InputCom.Get.SetZoomScale, InputCom.Get.GetZoomScale), (InputCom.Get.SetRotationScale, InputCom.Get.GetRotationScale),
            (InputCom.Get.SetRotationZScale, InputCom.Get.GetRotationZScale), (InputCom.Get.SetMoveScale, InputCom.Get.GetMoveScale),
        ];
        foreach (var (set, get) in sliders)
        {
            Assert.Equal(50, get());
            // Values outside 0 to 100 are clamped: 120 reads back as 100 and -5 as 0. The closing
            // 50 restores the default that other tests, such as the one for panning, depend on, so
            // it must stay last.
            foreach (var (written, read) in new[] { (0, 0), (73, 73), (120, 100), (-5, 0), (50, 50) })
            {
                set(written);
                Assert.Equal(read, get());
            }
        }
    });
}
