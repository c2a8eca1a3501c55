using System.Numerics;
using System.Runtime.InteropServices;

namespace Tovix.Platform;

/// <summary>
/// Converts a frame's input events into touches. Viewport navigation reads only touches, so the mouse is emulated: the left button is one
/// finger, and the right button, middle button and wheel are a pair of fingers on either side of the pointer.
/// </summary>
sealed class Fingers
{
    const float PairHalfWidthPx = 100;
    const float HalfWidthPerNotch = 20;     // Each wheel notch widens the pair by 40 pixels.
    const int FramesPerStep = 3;
    const int NotchesPerPair = 3;
    const int MaxPendingNotches = 100;

    struct Finger
    {
        public Touch Reported;
        public Vector2 Position;
        public int Pointer;
        public int Button;
        public bool HasEnded => Reported.Phase is TouchPhase.Ended or TouchPhase.Cancelled;
    }

    const int WheelButton = -1;

    readonly List<Finger> fingers = [];
    readonly List<Touch> touches = [];
    Vector2 wheelPosition;
    float pendingNotches;
    float notchesLeftForPair;
    float spreadPerFrame;
    int framesLeft;

    public ReadOnlySpan<Touch> Touches => CollectionsMarshal.AsSpan(touches);

    /// <summary>True while a finger is down or wheel notches are pending.</summary>
    public bool IsActive => fingers.Count > 0 || pendingNotches != 0;

    public bool IsScrolling => pendingNotches != 0 || WheelIsDown;

    /// <summary>Forgets the wheel notches that are still pending. Returns false if there are none.</summary>
    public bool StopScrolling()
    {
        var isScrolling = IsScrolling;
        pendingNotches = framesLeft = 0;
        return isScrolling;
    }

    bool WheelIsDown => fingers.Count > 0 && fingers[0].Button == WheelButton;

    public void Update(ReadOnlySpan<InputEvent> events)
    {
        fingers.RemoveAll(static f => f.HasEnded);
        foreach (ref var finger in CollectionsMarshal.AsSpan(fingers))
            finger.Reported = finger.Reported with { Phase = TouchPhase.Stationary, Delta = default };

        foreach (ref readonly var e in events)
            switch (e.Kind)
            {
                case InputKind.Down: Press(e); break;
                case InputKind.Move: Move(e); break;
                case InputKind.Up: Release(e.Pointer, e.Button, e.Time); break;
                case InputKind.Wheel when !e.Taken: Scroll(e); break;
                case InputKind.Cancel: Cancel(); break;
            }
        AdvancePinch();
        ReportTouches();
    }

    void Press(in InputEvent e)
    {
        if (e.Button != 0)
        {
            if (!e.Taken && fingers.Count == 0) AddPair(e.Position, e.Button, e.Clicks, e.Time);
            return;
        }
        // A real finger can be added to other real fingers, but not to a touch that the mouse emulates.
        if (fingers.Count == 0 || e.Pointer > 0 && fingers[0].Pointer > 0) Add(FreeId(), e.Position, e.Pointer, 0, e.Clicks, e.Time);
    }

    void AddPair(Vector2 center, int button, int taps, double time)
    {
        Add(0, center - new Vector2(PairHalfWidthPx, 0), 0, button, taps, time);
        Add(1, center + new Vector2(PairHalfWidthPx, 0), 0, button, taps, time);
    }

    void Add(int id, Vector2 position, int pointer, int button, int taps, double time) => fingers.Add(new()
    {
        Reported = new(id, TouchPhase.Began, position, default, taps, time, IsMouse: pointer == 0),
        Position = position,
        Pointer = pointer,
        Button = button,
    });

    int FreeId()
    {
        var id = 0;
        while (fingers.Exists(f => f.Reported.Id == id)) id++;
        return id;
    }

    void Move(in InputEvent e)
    {
        foreach (ref var finger in CollectionsMarshal.AsSpan(fingers))
            if (finger.Pointer == e.Pointer && finger.Button != WheelButton && !finger.HasEnded)
            {
                var side = finger.Button == 0 ? 0 : finger.Reported.Id == 0 ? -PairHalfWidthPx : PairHalfWidthPx;
                finger.Position = e.Position + new Vector2(side, 0);
                finger.Reported = finger.Reported with { Time = e.Time };
            }
    }

    void Release(int pointer, int button, double time)
    {
        foreach (ref var finger in CollectionsMarshal.AsSpan(fingers))
            if (finger.Pointer == pointer && finger.Button == button)
                finger.Reported = finger.Reported with { Phase = TouchPhase.Ended, Time = time };
    }

    void Cancel()
    {
        pendingNotches = framesLeft = 0;
        foreach (ref var finger in CollectionsMarshal.AsSpan(fingers))
            finger.Reported = finger.Reported with { Phase = TouchPhase.Cancelled };
    }

    void Scroll(in InputEvent e)
    {
        if (fingers.Count > 0 && !WheelIsDown) return;
        wheelPosition = e.Position;
        // The limit keeps the view from zooming on for seconds.
        pendingNotches = Math.Clamp(pendingNotches + e.Wheel.Y, -MaxPendingNotches, MaxPendingNotches);
    }

    // Turns pending wheel notches into a pinch gesture, spread over a few frames.
    void AdvancePinch()
    {
        if (fingers.Count == 0)
        {
            if (pendingNotches == 0) return;
            // The tap count is always 1, so that fast scrolling is not mistaken for a double tap.
            AddPair(wheelPosition, WheelButton, 1, Clock.Now);
            notchesLeftForPair = NotchesPerPair;
            framesLeft = 0;
            return;
        }
        if (!WheelIsDown || fingers[0].HasEnded) return;
        if (framesLeft == 0)
        {
            var step = Math.Clamp(pendingNotches, -notchesLeftForPair, notchesLeftForPair);
            if (step == 0)
            {
                Release(0, WheelButton, Clock.Now);
                return;
            }
            pendingNotches -= step;
            notchesLeftForPair -= Math.Abs(step);
            spreadPerFrame = step * HalfWidthPerNotch / FramesPerStep;
            framesLeft = FramesPerStep;
        }
        framesLeft--;
        foreach (ref var finger in CollectionsMarshal.AsSpan(fingers))
            finger.Position.X += finger.Reported.Id == 0 ? -spreadPerFrame : spreadPerFrame;
    }

    void ReportTouches()
    {
        touches.Clear();
        foreach (ref var finger in CollectionsMarshal.AsSpan(fingers))
        {
            var reported = finger.Reported;
            // A new touch reports its press position. Any movement in the same frame is reported in the next one.
            if (reported.Phase != TouchPhase.Began)
            {
                var delta = finger.Position - reported.Position;
                var phase = reported.Phase == TouchPhase.Stationary && delta != default ? TouchPhase.Moved : reported.Phase;
                finger.Reported = reported with { Phase = phase, Position = finger.Position, Delta = delta };
            }
            touches.Add(finger.Reported);
        }
    }
}
