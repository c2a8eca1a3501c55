using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public class FingersTests
{
    static readonly Vector2 middle = new(160, 100);

    static void Send(InputKind kind, Vector2 at, int button = 0, int pointer = 0, float wheel = 0) =>
        Input.Send(new() { Kind = kind, Position = at, Button = button, Pointer = pointer, Wheel = new(0, wheel) });

    /// <summary>What the program above sees, frame by frame, until no finger is left.</summary>
    static List<Touch[]> Watch()
    {
        var seen = new List<Touch[]>();
        do
        {
            Stage.Frames();
            seen.Add(Input.Touches.ToArray());
        }
        while (seen[^1].Length > 0 && seen.Count < 200);
        seen.RemoveAt(seen.Count - 1);
        return seen;
    }

    static void Rest() => Stage.Frames(30);   // longer than a double click

    [Fact]
    public void A_click_between_two_frames_is_seen_as_press_and_release() => Stage.Run(() =>
    {
        Rest();
        Send(InputKind.Down, middle);
        Send(InputKind.Up, middle);
        var seen = Watch();
        Assert.Equal([TouchPhase.Began, TouchPhase.Ended], seen.Select(t => t.Single().Phase));
        Assert.All(seen, t => Assert.Equal((0, 1, middle), (t[0].Id, t[0].Taps, t[0].Position)));
    });

    [Fact]
    public void A_quick_stroke_moves_before_it_ends() => Stage.Run(() =>
    {
        Rest();
        Send(InputKind.Down, middle);
        Send(InputKind.Move, middle + new Vector2(50, 0));
        Send(InputKind.Up, middle + new Vector2(50, 0));
        var seen = Watch().Select(t => t.Single()).ToList();
        Assert.Equal(TouchPhase.Began, seen[0].Phase);
        Assert.Equal(middle, seen[0].Position);
        Assert.Equal(TouchPhase.Moved, seen[1].Phase);
        Assert.Equal(new Vector2(50, 0), seen[1].Delta);
        Assert.Equal(TouchPhase.Ended, seen[^1].Phase);
    });

    [Theory]
    [InlineData(3, 0, 2)]       // quick, same place
    [InlineData(3, 20, 1)]      // quick, elsewhere
    [InlineData(40, 0, 1)]      // slow
    public void Presses_count_when_quick_and_near(int framesBetween, float apart, int taps) => Stage.Run(() =>
    {
        Rest();
        Send(InputKind.Down, middle);
        Send(InputKind.Up, middle);
        Stage.Frames(framesBetween);
        var second = middle + new Vector2(apart, 0);
        Send(InputKind.Down, second);
        Stage.Frames();
        Assert.Equal(taps, Input.Touches[0].Taps);
        Send(InputKind.Up, second);
        Watch();
    });

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void Right_and_middle_drags_are_a_pair_beside_the_pointer(int button) => Stage.Run(() =>
    {
        Rest();
        Send(InputKind.Down, middle, button);
        Stage.Frames();
        Assert.Equal([middle - new Vector2(100, 0), middle + new Vector2(100, 0)], Input.Touches.ToArray().Select(t => t.Position));
        Send(InputKind.Move, middle + new Vector2(3, 5), button);
        Stage.Frames();
        Assert.Equal(2, Input.Touches.Length);
        foreach (var touch in Input.Touches) Assert.Equal((TouchPhase.Moved, new Vector2(3, 5)), (touch.Phase, touch.Delta));
        Send(InputKind.Down, middle);   // a finger cannot join the pair
        Stage.Frames();
        Assert.Equal(2, Input.Touches.Length);
        Send(InputKind.Up, middle);
        Send(InputKind.Up, middle, button);
        Assert.Equal([TouchPhase.Ended, TouchPhase.Ended], Watch()[^1].Select(t => t.Phase));
    });

    [Theory]
    [InlineData(1, 240)]
    [InlineData(-1, 160)]
    [InlineData(3, 320)]
    [InlineData(-3, 80)]
    public void The_wheel_spreads_or_closes_a_pair(int notches, float width) => Stage.Run(() =>
    {
        Rest();
        Send(InputKind.Wheel, middle, wheel: notches);
        var seen = Watch();
        Assert.All(seen, t => Assert.Equal(1, t[0].Taps));
        Assert.Equal(200, seen[0][1].Position.X - seen[0][0].Position.X);
        Assert.Equal(width, seen[^1][1].Position.X - seen[^1][0].Position.X, 1e-3);
        Assert.Equal(3, seen.Count(t => t[0].Phase == TouchPhase.Moved));
        Assert.Equal(TouchPhase.Ended, seen[^1][0].Phase);
    });

    [Fact]
    public void A_fast_wheel_begins_a_new_pair_after_three_notches() => Stage.Run(() =>
    {
        Rest();
        for (var i = 0; i < 7; i++) Send(InputKind.Wheel, middle, wheel: 1);
        var seen = Watch();
        Assert.Equal(3, seen.Count(t => t[0].Phase == TouchPhase.Began));
        Assert.Equal(7 * 40, seen.Where(t => t[0].Phase == TouchPhase.Moved).Sum(t => t[1].Delta.X - t[0].Delta.X), 1e-2);
        Assert.All(seen, t => Assert.Equal(1, t[0].Taps));
    });

    [Fact]
    public void Losing_the_focus_cancels_everything() => Stage.Run(() =>
    {
        Rest();
        Send(InputKind.Down, middle);
        Input.Send(new() { Kind = InputKind.KeyDown, Key = Key.W });
        Stage.Frames();
        Assert.True(Input.Held(Key.W) && Input.ButtonHeld(0));
        Input.Send(new() { Kind = InputKind.Cancel });
        Stage.Frames();
        Assert.Equal(TouchPhase.Cancelled, Input.Touches[0].Phase);
        Assert.False(Input.Held(Key.W) || Input.ButtonHeld(0));
        Stage.Frames();
        Assert.Equal(0, Input.Touches.Length);
    });

    [Fact]
    public void Two_real_fingers_are_two_touches() => Stage.Run(() =>
    {
        Rest();
        Send(InputKind.Down, middle, pointer: 1);
        Send(InputKind.Down, middle + Vector2.One, pointer: 2);
        Stage.Frames();
        Assert.Equal([0, 1], Input.Touches.ToArray().Select(t => t.Id));
        Send(InputKind.Up, middle, pointer: 1);
        Stage.Frames(2);
        Assert.Equal((1, TouchPhase.Stationary), (Input.Touches[0].Id, Input.Touches[0].Phase));
        Send(InputKind.Up, middle + Vector2.One, pointer: 2);
        Watch();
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
        Assert.Equal(Modifiers.Ctrl, Input.Events[1].Modifiers);
        Stage.Frames();
        Assert.False(Input.Pressed(Key.Z) || Input.Held(Key.Z));
    });
}
