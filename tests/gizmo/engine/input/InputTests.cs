/*
 * Checks hotkeys and the mouse and touch devices against simulated input events. Hold and Send
 * queue events and then run a frame, so the state that follows is that of the frame in which they
 * arrived. Hotkeys and the touch device are simply asked afterwards, but a MouseInputDevice made
 * by a test has to be updated by hand. Events queued directly through Input.Send share one frame,
 * which the quick-hotkey test relies on.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Xunit;

namespace Zarn.Tests;

public class InputTests
{
    /// <summary>
    /// Presses the keys within one frame and leaves them down, so later calls in a test add to what
    /// is already held.
    /// </summary>
    static void Hold(params Key[] keys)
    {
        foreach (var key in keys) Input.Send(new() { Kind = InputKind.KeyDown, Key = key });
        Stage.Frames();
    }

    /// <summary>
    /// Sends a single pointer event and runs a frame. Sending a press and its release therefore
    /// takes two frames.
    /// </summary>
    static void Send(InputKind kind, Vector2 position = default, MouseButton button = MouseButton.Left, int finger = 0)
    {
        Input.Send(new() { Kind = kind, Position = position, Button = (int)button, Pointer = finger });
        Stage.Frames();
    }

    [Fact]
    public void A_hotkey_needs_all_its_parts_and_a_strict_one_rejects_other_modifiers() => Stage.Run(() =>
    {
        var fly = new Hotkeys("fly") { Key = Key.W, RMouseButton = true };
        var plain = new Hotkeys("plain") { Key = Key.W, UseStrictMouseCheck = true };
        Hold(Key.W);
        // W alone is not enough for fly, which also needs the right mouse button.
        Assert.Equal([false, true, true], [fly.IsActive(), plain.IsActive(), plain.IsActiveInFrame()]);
        Send(InputKind.Down, button: MouseButton.Right);
        // The button completes fly, but W went down in an earlier frame, so fly is active without
        // having become so in this one. The strict mouse check makes plain reject the same button.
        Assert.Equal([true, false, false], [fly.IsActive(), fly.IsActiveInFrame(), plain.IsActive()]);
        Hold(Key.LeftShift);
        // fly names no modifier and is strict about them by default, so Shift blocks it until the
        // check is turned off.
        Assert.False(fly.IsActive());
        fly.UseStrictModifierCheck = false;
        Assert.True(fly.IsActive());
        fly.IsEnabled = false;
        Assert.False(fly.IsActive());
        // AvailableKeyNames does not list F1, and the assignment leaves W in place.
        fly.Key = Key.F1;
        Assert.Equal(Key.W, fly.Key);
    });

    [Fact]
    public void A_quick_hotkey_counts_although_its_keys_are_up_again() => Stage.Run(() =>
    {
        var ctrl = new Hotkeys("ctrl") { Key = Key.K, LCtrl = true };
        var plain = new Hotkeys("plain") { Key = Key.K };
        Hold(Key.LeftCtrl);
        Input.Send(new() { Kind = InputKind.KeyDown, Key = Key.K });
        Input.Send(new() { Kind = InputKind.KeyUp, Key = Key.K });
        // Ctrl is up before the frame is evaluated, so the hotkeys must go by the modifiers held
        // when K went down. That makes ctrl count and keeps plain from counting.
        Input.Send(new() { Kind = InputKind.KeyUp, Key = Key.LeftCtrl });
        Stage.Frames();
        Assert.Equal([true, false], [ctrl.IsActiveInFrame(), plain.IsActiveInFrame()]);
    });

    [Fact]
    public void The_keys_for_hotkeys_are_listed_with_the_letters_before_the_digits()
    {
        var names = string.Concat(Hotkeys.AvailableKeyNames);
        Assert.Equal("SpaceBackspaceEnterTabDeleteLeftBracketRightBracketABCDEFGHIJKLMNOPQRSTUVWXYZD0D1D2D3D4D5D6D7D8D9None", names);
    }

    [Fact]
    public void Only_left_modifiers_count_and_a_larger_combination_suppresses_its_parts() => Stage.Run(() =>
    {
        var ctrl = new Hotkeys("ctrl") { Key = Key.K, LCtrl = true };
        var shift = new Hotkeys("shift") { Key = Key.K, LShift = true };
        var both = new Hotkeys("both") { Key = Key.K, LCtrl = true, LShift = true };
        Hold(Key.K, Key.RightCtrl);
        // The right Ctrl key does not stand in for LCtrl.
        Assert.False(ctrl.IsActive());
        Hold(Key.LeftCtrl, Key.LeftShift);
        // Neither of these two contains the other, so both may be active at once.
        Hotkeys.EstablishPotentialOverlaps([ctrl, shift]);
        Assert.True(ctrl.IsActive() && shift.IsActive());
        Hotkeys.EstablishPotentialOverlaps([ctrl, both]);
        // The larger combination holds all the parts of ctrl and suppresses it, unless the caller
        // turns the overlap check off.
        Assert.Equal([false, true, true], [ctrl.IsActive(), ctrl.IsActive(checkForOverlaps: false), both.IsActive()]);
        Assert.Equal([Key.LeftShift, Key.LeftCtrl], both.GetAllUsedModifiers());
    });

    [Fact]
    public void Captures_behind_an_empty_slot_keep_updating_and_slots_are_reused() => Stage.Run(() =>
    {
        var mouse = new MouseInputDevice();
        mouse.SetMaxNumDeltaCaptures(2);
        mouse.CreateDeltaCapture(Vector3.Zero, out var first);
        mouse.CreateDeltaCapture(new(10, 10, 0), out var second);
        // Both slots are taken, so the creation fails, and the id it hands out has to read as a
        // delta of zero.
        Assert.False(mouse.CreateDeltaCapture(Vector3.Zero, out var none));
        // Leaves a gap in front of the second capture. An update that stopped at the first empty
        // slot would miss its delta of (30 - 10, 40 - 10) = (20, 30).
        mouse.RemoveDeltaCapture(first);
        Send(InputKind.Move, new(30, 40));
        mouse.Update();
        Assert.Equal([Vector3.Zero, new(20, 30, 0), Vector3.Zero], new[] { first, second, none }.Select(mouse.GetCaptureDelta));
        mouse.CreateDeltaCapture(Vector3.Zero, out var reused);
        Assert.Equal(first, reused);
    });

    [Fact]
    public void Two_quick_taps_are_a_double_tap_and_the_third_starts_a_new_pair() => Stage.Run(() =>
    {
        var mouse = new MouseInputDevice();
        var count = 0;
        mouse.DoubleTap += (_, _) => count++;
        // Lets the given time pass, then presses and releases with an update after each, so the
        // result is read after the release.
        bool TapAfter(double seconds)
        {
            Loop.Step(seconds);
            Send(InputKind.Down);
            mouse.Update();
            Send(InputKind.Up);
            mouse.Update();
            return mouse.DidDoubleTap;
        }
        // The elements run in order. The second tap completes a pair after 0.3 s; the third comes
        // quickly but starts anew, and the fourth comes 0.6 s later, too late to pair with it.
        Assert.Equal([false, true, false, false], [TapAfter(0), TapAfter(0.3), TapAfter(0.2), TapAfter(0.6)]);
        Assert.Equal(1, count);
    });

    [Fact]
    public void The_touch_device_counts_only_fingers_that_are_down() => Stage.Run(() =>
    {
        var touch = new TouchInputDevice(1);
        Assert.False(touch.HasPointer() || touch.IsButtonPressed(0));
        Send(InputKind.Down, new(5, 6), finger: 1);
        Assert.True(touch.WasButtonPressedInCurrentFrame(0) && touch.IsButtonPressed(0) && !touch.IsButtonPressed(1));
        Assert.Equal(new(5, 6, 0), touch.GetPositionYAxisUp());
        Send(InputKind.Down, new(50, 60), finger: 2);
        // The device was made for one finger, so a second one on the screen means that button 0 no
        // longer counts as pressed.
        Assert.False(touch.IsButtonPressed(0));
        Send(InputKind.Up, finger: 2);
        Send(InputKind.Up, finger: 1);
        // The release is reported in the frame in which the last finger goes up.
        Assert.True(touch.WasButtonReleasedInCurrentFrame(0) && !touch.IsButtonPressed(0));
    });
}
