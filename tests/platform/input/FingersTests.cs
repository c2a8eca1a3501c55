/*
 * Drives the static Input with synthetic events and checks the touches, keys and modifiers that
 * the following frames show. Send passes events on without letting a frame go by, Stage.Frames
 * runs frames, and RecordTouches steps until no touch is left. Several events sent in a row
 * therefore reach the same frame, which is what many of these tests are about. Since input state
 * outlives a test, the pointer tests first wait out the double-click time and end by letting their
 * touches run out.
 */
using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public class FingersTests
{
    static readonly Vector2 center = new(160, 100);

    static void Send(InputKind kind, Vector2 position, int button = 0, int pointer = 0, float wheel = 0) =>
        Input.Send(new() { Kind = kind, Position = position, Button = button, Pointer = pointer, Wheel = new(0, wheel) });

    /// <summary>Records the touches of each frame until none is left.</summary>
    static List<Touch[]> RecordTouches()
    {
        var frames = new List<Touch[]>();
        // The frame runs before the touches are read, so events sent just before the call show up
        // in the first entry.
        do
        {
            Stage.Frames();
            // Copied, because the next frame changes what Input.Touches shows.
            frames.Add(Input.Touches.ToArray());
        }
        while (frames[^1].Length > 0 && frames.Count < 200);
        // The loop normally stops on an empty frame, which is no part of the result. The limit of
        // 200 keeps a touch that never ends from hanging the test run.
        frames.RemoveAt(frames.Count - 1);
        return frames;
    }

    static void WaitOutDoubleClick() => Stage.Frames(30);   // Longer than the double-click time.

    [Fact]
    public void A_click_between_two_frames_is_seen_as_press_and_release() => Stage.Run(() =>
    {
        WaitOutDoubleClick();
        Send(InputKind.Down, center);
        Send(InputKind.Up, center);
        var frames = RecordTouches();
        // Both events arrive in one batch but must be spread over two frames, or code that looks
        // once per frame would miss the press. Single also fails if a frame has more than one
        // touch.
        Assert.Equal([TouchPhase.Began, TouchPhase.Ended], frames.Select(t => t.Single().Phase));
        Assert.All(frames, t => Assert.Equal((0, 1, center), (t[0].Id, t[0].Taps, t[0].Position)));
    });

    [Fact]
    public void A_drag_within_one_frame_reports_movement_before_it_ends() => Stage.Run(() =>
    {
        WaitOutDoubleClick();
        Send(InputKind.Down, center);
        Send(InputKind.Move, center + new Vector2(50, 0));
        Send(InputKind.Up, center + new Vector2(50, 0));
        var frames = RecordTouches().Select(t => t.Single()).ToList();
        // The first frame still shows the starting point; the whole movement of 50 follows as the
        // Delta of the second, and the end comes after it.
        Assert.Equal(TouchPhase.Began, frames[0].Phase);
        Assert.Equal(center, frames[0].Position);
        Assert.Equal(TouchPhase.Moved, frames[1].Phase);
        Assert.Equal(new Vector2(50, 0), frames[1].Delta);
        Assert.Equal(TouchPhase.Ended, frames[^1].Phase);
    });

    [Theory]
    [InlineData(3, 0, 2)]       // Fast, at the same position.
    [InlineData(3, 20, 1)]      // Fast, at another position.
    [InlineData(40, 0, 1)]      // Too slow.
    public void Only_fast_presses_at_one_position_count_as_a_double_tap(int framesBetween, float distance, int taps) => Stage.Run(() =>
    {
        WaitOutDoubleClick();
        Send(InputKind.Down, center);
        Send(InputKind.Up, center);
        // Even the shortest gap of 3 frames lets the first touch begin, end and vanish, so
        // Touches[0] below is the second press.
        Stage.Frames(framesBetween);
        var second = center + new Vector2(distance, 0);
        Send(InputKind.Down, second);
        Stage.Frames();
        Assert.Equal(taps, Input.Touches[0].Taps);
        // Releases and drains the touch, so that none is left over for the next test.
        Send(InputKind.Up, second);
        RecordTouches();
    });

    [Fact]
    public void A_click_on_a_control_is_no_half_of_a_double_click_on_what_lies_below() => Stage.Run(() =>
    {
        WaitOutDoubleClick();
        var button = Ui.Canvas().New("button").Fill();
        button.AddImage(Vector4.One, hitTarget: true);
        // The first click removes the button, so the second and third land on what was below it,
        // at the same position.
        button.Add<PushButton>(b => b.Clicked += () => button.Object.Active = false);
        for (var click = 0; click < 3; click++)
        {
            Send(InputKind.Down, center);
            Stage.Frames();
            // Click 1 must read 1 tap and click 2 must read 2. If the click on the button counted,
            // click 1 would already read 2.
            if (click > 0) Assert.Equal(click, Input.Touches[0].Taps);
            Send(InputKind.Up, center);
            // With the frame above this makes 3 frames from press to press, which the theory above
            // counts as fast.
            Stage.Frames(2);
        }
    });

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void Right_and_middle_drags_emulate_two_fingers(int button) => Stage.Run(() =>
    {
        WaitOutDoubleClick();
        Send(InputKind.Down, center, button);
        Stage.Frames();
        // The fingers lie 100 to either side of the pointer: (60, 100) and (260, 100).
        Assert.Equal([center - new Vector2(100, 0), center + new Vector2(100, 0)], Input.Touches.ToArray().Select(t => t.Position));
        Send(InputKind.Move, center + new Vector2(3, 5), button);
        Stage.Frames();
        Assert.Equal(2, Input.Touches.Length);
        // Both fingers move by the same amount, so their distance stays 200 and the drag is no
        // pinch.
        foreach (var touch in Input.Touches) Assert.Equal((TouchPhase.Moved, new Vector2(3, 5)), (touch.Phase, touch.Delta));
        Send(InputKind.Down, center);   // The left button adds no touch to an emulated pair.
        Stage.Frames();
        Assert.Equal(2, Input.Touches.Length);
        Send(InputKind.Up, center);
        Send(InputKind.Up, center, button);
        Assert.Equal([TouchPhase.Ended, TouchPhase.Ended], RecordTouches()[^1].Select(t => t.Phase));
    });

    /// <summary>
    /// The fingers start 200 apart and each notch changes that by 40: one gives 240 or 160, three
    /// give 320 or 80.
    /// </summary>
    [Theory]
    [InlineData(1, 240)]
    [InlineData(-1, 160)]
    [InlineData(3, 320)]
    [InlineData(-3, 80)]
    public void The_wheel_emulates_a_pinch(int notches, float width) => Stage.Run(() =>
    {
        WaitOutDoubleClick();
        Send(InputKind.Wheel, center, wheel: notches);
        var frames = RecordTouches();
        Assert.All(frames, t => Assert.Equal(1, t[0].Taps));
        Assert.Equal(200, frames[0][1].Position.X - frames[0][0].Position.X);
        Assert.Equal(width, frames[^1][1].Position.X - frames[^1][0].Position.X, 1e-3);
        // The movement takes three frames whatever the number of notches, so larger turns move the
        // fingers faster.
        Assert.Equal(3, frames.Count(t => t[0].Phase == TouchPhase.Moved));
        Assert.Equal(TouchPhase.Ended, frames[^1][0].Phase);
    });

    [Fact]
    public void Fast_scrolling_starts_a_new_pinch_every_three_notches() => Stage.Run(() =>
    {
        WaitOutDoubleClick();
        for (var i = 0; i < 7; i++) Send(InputKind.Wheel, center, wheel: 1);
        var frames = RecordTouches();
        // Seven notches split into 3 + 3 + 1. RecordTouches stops at the first empty frame, so the
        // pinches must also follow each other without a gap.
        Assert.Equal(3, frames.Count(t => t[0].Phase == TouchPhase.Began));
        // The difference of the two deltas is how much the pinch widens in a frame; in all it must
        // be 280, so no notch is lost between pinches.
        Assert.Equal(7 * 40, frames.Where(t => t[0].Phase == TouchPhase.Moved).Sum(t => t[1].Delta.X - t[0].Delta.X), 1e-2);
        Assert.All(frames, t => Assert.Equal(1, t[0].Taps));
    });

    [Fact]
    public void Losing_the_focus_cancels_everything() => Stage.Run(() =>
    {
        WaitOutDoubleClick();
        Send(InputKind.Down, center);
        Input.Send(new() { Kind = InputKind.KeyDown, Key = Key.W });
        Stage.Frames();
        Assert.True(Input.Held(Key.W) && Input.ButtonHeld(0));
        Input.Send(new() { Kind = InputKind.Cancel });
        Stage.Frames();
        // The touch stays for one frame as Cancelled, so that its users can react, while keys and
        // buttons are already up.
        Assert.Equal(TouchPhase.Cancelled, Input.Touches[0].Phase);
        Assert.False(Input.Held(Key.W) || Input.ButtonHeld(0));
        Stage.Frames();
        Assert.Equal(0, Input.Touches.Length);
    });

    [Fact]
    public void Two_real_fingers_are_two_touches() => Stage.Run(() =>
    {
        WaitOutDoubleClick();
        Send(InputKind.Down, center, pointer: 1);
        Send(InputKind.Down, center + Vector2.One, pointer: 2);
        Stage.Frames();
        // Touch ids are counted from 0 and differ from the pointer numbers 1 and 2.
        Assert.Equal([0, 1], Input.Touches.ToArray().Select(t => t.Id));
        Send(InputKind.Up, center, pointer: 1);
        Stage.Frames(2);
        // The first frame shows the end of touch 0, the second drops it. The other finger moves to
        // index 0 but keeps its id 1, so ids and not indexes identify a finger.
        Assert.Equal((1, TouchPhase.Stationary), (Input.Touches[0].Id, Input.Touches[0].Phase));
        Send(InputKind.Up, center + Vector2.One, pointer: 2);
        RecordTouches();
    });

    [Fact]
    public void A_key_that_was_only_tapped_is_held_for_one_frame() => Stage.Run(() =>
    {
        Input.Send(new() { Kind = InputKind.KeyDown, Key = Key.LeftCtrl });
        Input.Send(new() { Kind = InputKind.KeyDown, Key = Key.Z });
        Input.Send(new() { Kind = InputKind.KeyUp, Key = Key.Z });
        Input.Send(new() { Kind = InputKind.KeyUp, Key = Key.LeftCtrl });
        Stage.Frames();
        Assert.True(Input.Pressed(Key.Z) && Input.Held(Key.Z));
        // Events[1] is the press of Z. It keeps the modifiers of its own moment, although Ctrl is
        // up again by the end of the batch.
        Assert.Equal(Modifiers.Ctrl, Input.Events[1].Modifiers);
        Stage.Frames();
        Assert.False(Input.Pressed(Key.Z) || Input.Held(Key.Z));
    });
}
