/*
 * Feeds scripted pointer, touch and key input to the input system and checks which gestures come
 * out and what they do to the view, the selection and a grabbed object. Test bodies run inside Run
 * and alternate between sending input and stepping frames, because many outcomes depend on the
 * time between a press, its release and the next press. EventRecorder turns the click and
 * one-touch events into a list of words, so that a test can compare the full sequence and notice a
 * missing, extra or misplaced event. The window size, the grid setting and event subscriptions are
 * shared state, and the tests that change them put them back.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;
using VuVOD;
using Xunit;
using static Tovix.Tests.PictureChecks;

namespace Tovix.Tests;

public sealed class GestureTests : ViewTest
{
    /// <summary>Records the gesture events in the order in which they are raised.</summary>
    sealed class EventRecorder : IDisposable
    {
        /// <summary>
        /// Grows for the recorder's whole life and is not cleared between checks, so a later
        /// expectation has to repeat the words of the earlier ones.
        /// </summary>
        readonly List<string> events = [];
        readonly InputCom input = InputCom.Get;

        /// <summary>
        /// Named methods are subscribed rather than lambdas, because Dispose must pass equal
        /// delegates to remove them again.
        /// </summary>
        public EventRecorder()
        {
            input.onClickDownEvt += Down;
            input.onClickUpEvt += Up;
            input.onClickEvt += Tap;
            input.onOneTouchBeginEvt += Begin;
            input.onOneTouchEndEvt += End;
        }

        void Down(Vector3 at) => events.Add("down");
        void Up(Vector3 at) => events.Add("up");
        void Tap(Vector3 at) => events.Add("tap");
        void Begin(Vector3 at) => events.Add("begin");
        void End(Vector3 at) => events.Add("end");

        public void Expect(string all) => Assert.Equal(all, string.Join(" ", events));

        /// <summary>
        /// Runs through the using declaration even when an assertion throws, so a failed test
        /// leaves no handlers behind that would go on recording.
        /// </summary>
        public void Dispose()
        {
            input.onClickDownEvt -= Down;
            input.onClickUpEvt -= Up;
            input.onClickEvt -= Tap;
            input.onOneTouchBeginEvt -= Begin;
            input.onOneTouchEndEvt -= End;
        }
    }

    /// <summary>
    /// Sixty pixels to the right, far enough to count as a drag; the three-pixel move in the slow
    /// press test is not.
    /// </summary>
    static readonly Vector2 Offset = new(60, 0);

    /// <summary>
    /// The group is empty and selected, so the gizmo is what the tap should remove. Both the target
    /// and the picture are checked: a cleared target with the gizmo still drawn would pass the
    /// first assertion and fail the second.
    /// </summary>
    [Fact]
    public void A_tap_on_the_background_takes_the_gizmo_out_of_the_picture() => Run(() =>
    {
        var group = AssetsCom.Get.AddGroup()!;
        group.Transform.Position = OrbitTarget;
        Send(Method.SelectObject, new SelectObject { Object = group.id });
        Frames(90);
        var withGizmo = WindowPicture();
        Tap(new(20, 20));
        Frames(60);
        Assert.True(ModelSublineCom.Get.IsTargetObj(null));
        Assert.True(Differences(withGizmo, WindowPicture()) > 50);
    });

    /// <summary>
    /// A tap is held back until it is clear that no second press follows. Straight after the
    /// release the log is only "down up", and "tap" joins it within ten frames. Two taps in a row
    /// add "down up down up" and no "tap", even after thirty frames.
    /// </summary>
    [Theory]
    [InlineData(0), InlineData(1)]
    public void A_tap_counts_when_no_second_one_follows(int finger) => Run(() =>
    {
        using var recorder = new EventRecorder();
        Tap(Middle, finger);
        recorder.Expect("down up");
        Frames(10);
        recorder.Expect("down up tap");

        // Keeps the first tap apart from the next two, which would otherwise be close enough to be
        // judged together with it.
        Frames(60);
        Tap(Middle, finger);
        Tap(Middle, finger);
        Frames(30);
        recorder.Expect("down up tap down up down up");
    });

    /// <summary>
    /// All three events are sent before a frame runs, so only their time stamps tell them apart.
    /// The release is at 0.1 and the next press at 0.6; that gap of 0.5 is long enough for a tap,
    /// which must be raised before the second "down".
    /// </summary>
    [Fact]
    public void A_tap_counts_if_a_slow_frame_also_takes_the_next_press() => Run(() =>
    {
        using var recorder = new EventRecorder();
        var now = Clock.Now;
        Input.Send(new() { Kind = InputKind.Down, Position = Middle, Time = now });
        Input.Send(new() { Kind = InputKind.Up, Position = Middle, Time = now + 0.1 });
        Input.Send(new() { Kind = InputKind.Down, Position = Middle + Offset, Time = now + 0.6 });
        Frames(3);
        recorder.Expect("down up tap down");
        Lift(Middle + Offset, 0);
    });

    /// <summary>
    /// A key press settles a waiting tap at once: one frame is enough here. The second check,
    /// thirty frames later, shows that the tap is not raised again when its normal waiting time is
    /// over.
    /// </summary>
    [Fact]
    public void A_tap_counts_before_the_key_that_follows_it() => Run(() =>
    {
        using var recorder = new EventRecorder();
        Tap(Middle);
        Input.Send(new() { Kind = InputKind.KeyDown, Key = Key.Delete });
        Input.Send(new() { Kind = InputKind.KeyUp, Key = Key.Delete });
        Frames(1);
        recorder.Expect("down up tap");
        Frames(30);
        recorder.Expect("down up tap");
    });

    /// <summary>
    /// The mouse still makes a tap after 50 frames but not after 70, while a finger has lost it
    /// after 20. The 70-frame case logs "end" without "begin", since three pixels do not start a
    /// drag.
    /// </summary>
    [Theory]
    [InlineData(0, 50, "down up tap"), InlineData(0, 70, "down end up"), InlineData(1, 20, "down up")]
    public void A_slow_press_is_a_tap_only_with_the_mouse_and_a_small_move_is_not_a_drag(int finger, int frames, string events) => Run(() =>
    {
        using var recorder = new EventRecorder();
        Press(Middle, finger);
        Move(Middle + new Vector2(3, 0), finger);
        Frames(frames);
        Lift(Middle + new Vector2(3, 0), finger);
        Frames(20);
        recorder.Expect(events);
        // A real drag afterwards must give the normal sequence, which shows that the slow press
        // has left no state behind.
        Drag(Middle, Middle + Offset, finger);
        recorder.Expect($"{events} down begin end up");
    });

    /// <summary>
    /// The second press itself must end the drag and run the drop callback, before any finger is
    /// lifted. The count is checked again after a later drag, so a callback that stays registered
    /// and runs twice is caught.
    /// </summary>
    [Fact]
    public void A_second_finger_ends_the_drag_and_drops_the_grabbed_object() => Run(() =>
    {
        using var recorder = new EventRecorder();
        var dropCount = 0;
        Press(Middle, 1);
        Move(Middle + Offset, 1);
        InputCom.Get.StartGrabObj(new SceneObject("carried").Transform, () => dropCount++);
        Press(Middle, 2);
        recorder.Expect("down begin end");
        Assert.Equal(1, dropCount);
        Lift(Middle, 2);
        Lift(Middle + Offset, 1);
        // Lets remaining motion die out, so that the change of position below can only come from
        // the new drag.
        Frames(60);

        var before = ViewTransform.Position;
        Drag(Middle, Middle + Offset, 1);
        Assert.NotEqual(before, ViewTransform.Position);
        Assert.Equal(1, dropCount);
    });

    [Fact]
    public void Two_more_fingers_at_once_end_the_drag_too() => Run(() =>
    {
        using var recorder = new EventRecorder();
        Press(Middle, 1);
        Move(Middle + Offset, 1);
        // Sent without stepping a frame, so it is still waiting when the third finger is pressed
        // and the number of touches goes from one to three at once.
        Input.Send(new() { Kind = InputKind.Down, Position = Middle, Pointer = 2 });
        Press(Middle - Offset, 3);
        recorder.Expect("down begin end");
        Frames(50);
        var rest = ViewTransform.Position;
        Frames(5);
        Assert.Equal(rest, ViewTransform.Position);
    });

    /// <summary>
    /// Cancelling closes the sequence with "up", preceded by "end" if a drag had begun, but does
    /// not lead to a "tap".
    /// </summary>
    [Fact]
    public void A_cancelled_touch_ends_cleanly_and_is_not_a_tap() => Run(() =>
    {
        using var recorder = new EventRecorder();
        Press(Middle);
        Input.Send(new() { Kind = InputKind.Cancel });
        Frames(20);
        recorder.Expect("down up");

        Press(Middle);
        Move(Middle + Offset);
        Input.Send(new() { Kind = InputKind.Cancel });
        Frames(60);
        recorder.Expect("down up down begin end up");
        var rest = ViewTransform.Position;
        // No press is active after the cancel, so this move must not turn the view.
        Move(Middle - Offset);
        Frames(5);
        Assert.Equal(rest, ViewTransform.Position);
    });

    [Fact]
    public void The_view_does_not_jump_when_the_window_is_resized_during_a_drag() => Run(() =>
    {
        var size = Screen.Size;
        try
        {
            Press(Middle);
            Move(Middle + Offset);
            Screen.Resize((int)size.X, (int)size.Y - 60);
            // The drag is still held; these frames let its motion run out before the resting
            // position is taken.
            Frames(60);
            var rest = ViewTransform.Position;
            Move(Middle + Offset - new Vector2(0, 60));   // the same place, which now counts from a higher edge
            Frames(5);
            Assert.Equal(rest, ViewTransform.Position);
        }
        finally { Screen.Resize((int)size.X, (int)size.Y); }
    });

    /// <summary>
    /// The list holds one entry for each call, so the final comparison checks both that the command
    /// came once and that its sender was a person. Nothing may arrive in the first 55 frames.
    /// </summary>
    [Fact]
    public void Three_fingers_held_select_everything() => Run(() =>
    {
        var senders = new List<Sender>();
        using var handler = NativeBridgeCom.Get.On(Method.SelectAllObj, () => senders.Add(Request.Sender));
        for (var finger = 1; finger <= 3; finger++) Press(Middle + finger * new Vector2(20, 0), finger);
        Frames(55);
        Assert.Empty(senders);
        Frames(60);
        Assert.Equal([Sender.Person], senders);
    });

    [Theory]
    [InlineData(0, true), InlineData(30, false)]
    public void A_double_tap_with_two_fingers_frames_the_selection_but_two_strokes_do_not(float strokePx, bool frames) => Run(() =>
    {
        Send(Method.AddProp, new AddProp { Id = "ball", Path = "pro/ball" });
        Send(Method.SelectAllObj);
        Frames(3);
        var from = Vector3.Distance(ViewTransform.Position, OrbitTarget);
        TapPair(new(100, 100), new(200, 110));
        // Finger 1 now lands near the earlier place of finger 2 and the reverse, two pixels off at
        // most on each axis. Recognition must therefore compare places, not finger numbers.
        TapPair(new(202, 108), new(101, 99));   // in the other order
        for (var i = 0; i < 10; i++) Loop.Step(0.1);
        // Here "frames" is the expected result, not a count: whether the distance to the target
        // has changed by more than 0.5 in either direction.
        Assert.Equal(frames, Math.Abs(Vector3.Distance(ViewTransform.Position, OrbitTarget) - from) > 0.5f);

        void TapPair(Vector2 a, Vector2 b)
        {
            var stroke = new Vector2(strokePx, 0);
            Press(a, 1);
            Press(b, 2);
            Move(a + stroke, 1);
            Move(b + stroke, 2);
            Lift(a + stroke, 1);
            Lift(b + stroke, 2);
        }
    });

    [Fact]
    public void A_grabbed_object_follows_the_pointer_over_the_ground() => Run(() =>
    {
        var grabbed = new SceneObject("carried").Transform;
        var done = false;
        Move(Middle);
        InputCom.Get.StartGrabObj(grabbed, () => done = true);
        Move(Middle - new Vector2(0, 50));
        Frames(1);
        var pixel = LayerCom.Get.mainCamera.ToPixel(grabbed.Position);
        Assert.Equal(0, grabbed.Position.Y);
        Assert.True(Vector2.Distance(new(pixel.X, pixel.Y), Middle - new Vector2(0, 50)) < 15, $"{pixel}");
        Assert.False(done);
        Tap(Middle - new Vector2(0, 50));
        Frames(1);
        Assert.True(done);
    });

    /// <summary>
    /// The light is created while the button is down, so the release of that same press must leave
    /// it grabbed. The next tap drops it, and the light must then be the active node, on the ground
    /// at height 0.
    /// </summary>
    [Fact]
    public void The_click_that_adds_an_object_does_not_drop_it_and_the_one_that_drops_it_selects_nothing_else() => Run(() =>
    {
        var original = PreferenceSettingCom.isAlignGrid;
        PreferenceSettingCom.isAlignGrid = true;
        try
        {
            Press(Middle);
            Send(Method.CreateLight, new CreateLight { LType = TXLightType.Point });
            Lift(Middle);
            Frames(5);
            Assert.True(InputCom.Get.isGrabObj);
            Tap(Middle + Offset);
            Frames(20);
            Assert.False(InputCom.Get.isGrabObj);
            var lamp = Ring.Get.GetGoEntities<ArchiveLight>()[^1].Get<ArchiveLight>();
            Assert.Equal((0, lamp), (lamp!.Transform.Position.Y, ObjSelectCom.Get.ActiveNode));
        }
        finally { PreferenceSettingCom.isAlignGrid = original; }
    });

    [Fact]
    public void A_drag_on_the_user_interface_does_not_move_the_view() => Run(() =>
    {
        var hits = new List<RectNode>();
        UiEvents.HitAll(Middle, hits);
        Assert.Empty(hits);   // the viewport's own images are not hit targets

        using var recorder = new EventRecorder();
        var panel = Canvas.Make("panel").Object;
        ((RectNode)panel.Transform).New("face").Fill().Add<Image>(i => i.HitTarget = true);
        Frames(1);
        var before = ViewTransform.Position;
        Drag(Middle, Middle + Offset);
        Frames(5);
        recorder.Expect("");
        Assert.Equal(before, ViewTransform.Position);
        // With the panel gone the same drag turns the view, which proves that the panel was what
        // blocked it.
        panel.Destroy();
        Drag(Middle, Middle + Offset);
        Assert.NotEqual(before, ViewTransform.Position);
    });

    /// <summary>
    /// The layer claims presses left of x = 100. The drag starts at 50 and ends at 150, outside
    /// that area, yet the layer keeps it; only a new press at 150 goes to the camera. The IKOrFK
    /// case still orbits despite the claim, the Subline case does not.
    /// </summary>
    [Theory]
    [InlineData(CtrlLayer.Subline, false), InlineData(CtrlLayer.IKOrFK, true)]
    public void The_layer_that_claims_a_press_receives_the_whole_touch(CtrlLayer layer, bool orbits) =>
        Run(() => RestoringCallbacks(InputCom.Get.ctrlDir, () =>
    {
        InputCom.Get.RegistCtrlLayer(layer, p => p.X < 100);
        var before = ViewTransform.Position;
        Drag(new(50, 100), new(150, 100));
        Assert.Equal(layer, InputCom.Get.curCtrlLayer);
        Assert.Equal(orbits, ViewTransform.Position != before);
        Press(new(150, 100));
        Assert.Equal(CtrlLayer.Camera, InputCom.Get.curCtrlLayer);
        Lift(new(150, 100));
    }));

    [Fact]
    public void The_idle_timeout_is_raised_once_and_reset_by_every_touch() => Run(() =>
    {
        // Lets the timeout pass before the handlers are attached, so that an earlier idle period
        // is not counted.
        Frames(70);
        int idle = 0;
        int busy = 0;
        void Idle() => idle++;
        void Busy() => busy++;
        InputCom.Get.tickTimeout += Idle;
        InputCom.Get.tickReset += Busy;
        Tap(Middle);
        Assert.Equal(2, busy);
        // Pins the limit to one frame: nothing after 58, raised after 59. The next hundred frames
        // must not raise it again, and the two resets from the tap must stay at two.
        Frames(58);
        Assert.Equal(0, idle);
        Frames(1);
        Assert.Equal(1, idle);
        Frames(100);
        Assert.Equal((1, 2), (idle, busy));
        InputCom.Get.tickTimeout -= Idle;
        InputCom.Get.tickReset -= Busy;
    });
}
