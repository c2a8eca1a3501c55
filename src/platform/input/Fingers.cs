using System.Numerics;
using System.Runtime.InteropServices;

namespace Tovix.Platform;

/// <summary>
/// Makes the touches of a frame from its events. The program reads fingers only, so the mouse has to have some:
/// the left button is one, right or middle button and wheel are a pair to both sides of the pointer.
/// </summary>
sealed class Fingers
{
    const float PairHalfWidth = 100;        // pixels
    const float HalfWidthPerNotch = 20;     // the pair gets 40 pixels wider
    const int FramesPerStep = 3, NotchesPerPair = 3, MostNotches = 100;

    struct Finger
    {
        public Touch Shown;
        public Vector2 Position;
        public int Pointer, Button;
        public bool IsOver => Shown.Phase is TouchPhase.Ended or TouchPhase.Cancelled;
    }

    const int WheelButton = -1;

    readonly List<Finger> fingers = [];
    readonly List<Touch> touches = [];
    Vector2 wheelAt;
    float notches, notchesLeftForPair, widening;
    int framesLeft;

    public ReadOnlySpan<Touch> Touches => CollectionsMarshal.AsSpan(touches);

    /// <summary>A finger is down, or wheel notches wait for theirs.</summary>
    public bool Any => fingers.Count > 0 || notches != 0;

    public bool Turning => notches != 0 || WheelIsDown;

    bool WheelIsDown => fingers.Count > 0 && fingers[0].Button == WheelButton;

    public void Follow(ReadOnlySpan<InputEvent> events)
    {
        fingers.RemoveAll(static f => f.IsOver);
        foreach (ref var finger in CollectionsMarshal.AsSpan(fingers))
            finger.Shown = finger.Shown with { Phase = TouchPhase.Stationary, Delta = default };

        foreach (ref readonly var e in events)
            switch (e.Kind)
            {
                case InputKind.Down: Press(e); break;
                case InputKind.Move: Move(e); break;
                case InputKind.Up: Lift(e.Pointer, e.Button, e.Time); break;
                case InputKind.Wheel when !e.Taken: Turn(e); break;
                case InputKind.Cancel: Cancel(); break;
            }
        RunWheel();
        Show();
    }

    void Press(in InputEvent e)
    {
        if (e.Button != 0)
        {
            if (!e.Taken && fingers.Count == 0) AddPair(e.Position, e.Button, e.Clicks, e.Time);
            return;
        }
        // Fingers join fingers, but neither the mouse nor a pair.
        if (fingers.Count == 0 || e.Pointer > 0 && fingers[0].Pointer > 0) Add(FreeId(), e.Position, e.Pointer, 0, e.Clicks, e.Time);
    }

    void AddPair(Vector2 middle, int button, int taps, double time)
    {
        Add(0, middle - new Vector2(PairHalfWidth, 0), 0, button, taps, time);
        Add(1, middle + new Vector2(PairHalfWidth, 0), 0, button, taps, time);
    }

    void Add(int id, Vector2 at, int pointer, int button, int taps, double time) => fingers.Add(new()
    {
        Shown = new(id, TouchPhase.Began, at, default, taps, time),
        Position = at,
        Pointer = pointer,
        Button = button,
    });

    int FreeId()
    {
        var id = 0;
        while (fingers.Exists(f => f.Shown.Id == id)) id++;
        return id;
    }

    void Move(in InputEvent e)
    {
        foreach (ref var finger in CollectionsMarshal.AsSpan(fingers))
            if (finger.Pointer == e.Pointer && finger.Button != WheelButton)
            {
                var side = finger.Button == 0 ? 0 : finger.Shown.Id == 0 ? -PairHalfWidth : PairHalfWidth;
                finger.Position = e.Position + new Vector2(side, 0);
                finger.Shown = finger.Shown with { Time = e.Time };
            }
    }

    void Lift(int pointer, int button, double time)
    {
        foreach (ref var finger in CollectionsMarshal.AsSpan(fingers))
            if (finger.Pointer == pointer && finger.Button == button)
                finger.Shown = finger.Shown with { Phase = TouchPhase.Ended, Time = time };
    }

    void Cancel()
    {
        notches = framesLeft = 0;
        foreach (ref var finger in CollectionsMarshal.AsSpan(fingers)) finger.Shown = finger.Shown with { Phase = TouchPhase.Cancelled };
    }

    void Turn(in InputEvent e)
    {
        if (fingers.Count > 0 && !WheelIsDown) return;
        wheelAt = e.Position;
        notches = Math.Clamp(notches + e.Wheel.Y, -MostNotches, MostNotches);   // nobody wants a view that goes on for seconds
    }

    // Each step spreads what has come since the last one over a few frames.
    void RunWheel()
    {
        if (fingers.Count == 0)
        {
            if (notches == 0) return;
            // Always one tap: a fast wheel must not read as a double tap.
            AddPair(wheelAt, WheelButton, 1, Clock.Now);
            (notchesLeftForPair, framesLeft) = (NotchesPerPair, 0);
            return;
        }
        if (!WheelIsDown || fingers[0].IsOver) return;
        if (framesLeft == 0)
        {
            var step = Math.Clamp(notches, -notchesLeftForPair, notchesLeftForPair);
            if (step == 0)
            {
                Lift(0, WheelButton, Clock.Now);
                return;
            }
            notches -= step;
            notchesLeftForPair -= Math.Abs(step);
            (widening, framesLeft) = (step * HalfWidthPerNotch / FramesPerStep, FramesPerStep);
        }
        framesLeft--;
        foreach (ref var finger in CollectionsMarshal.AsSpan(fingers))
            finger.Position.X += finger.Shown.Id == 0 ? -widening : widening;
    }

    void Show()
    {
        touches.Clear();
        foreach (ref var finger in CollectionsMarshal.AsSpan(fingers))
        {
            var shown = finger.Shown;
            // A touch begins where it was pressed; what it moved since in the same frame follows in the next.
            if (shown.Phase != TouchPhase.Began)
            {
                var delta = finger.Position - shown.Position;
                var phase = shown.Phase == TouchPhase.Stationary && delta != default ? TouchPhase.Moved : shown.Phase;
                finger.Shown = shown with { Phase = phase, Position = finger.Position, Delta = delta };
            }
            touches.Add(finger.Shown);
        }
    }
}
