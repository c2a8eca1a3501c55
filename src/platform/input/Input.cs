using System.Numerics;
using System.Runtime.InteropServices;

namespace Tovix.Platform;

/// <summary>
/// What people do with mouse, pen, fingers and keys. Step 1 takes the events that came since the last frame,
/// step 2 shows them to the interface, then the rest becomes touches. Scripts <see cref="Send"/> the same events.
/// </summary>
public static class Input
{
    const double TapSeconds = 0.35;
    const float TapPx = 8;

    static readonly Queue<InputEvent> waiting = new();
    static readonly List<InputEvent> events = [];
    static readonly HashSet<Key> held = [], pressed = [];
    static readonly Fingers fingers = new();
    static readonly int[] buttonsUp = new int[3];   // the frame of the last release, by button
    static uint buttonsDown;
    static (Vector2 At, double Time, int Button, int Pointer, int Clicks) lastPress = (default, double.MinValue, 0, 0, 0);

    /// <summary>All of this frame, in order. The interface marks what it takes: <c>foreach (ref var e in Input.Events)</c>.</summary>
    public static Span<InputEvent> Events => CollectionsMarshal.AsSpan(events);

    /// <summary>All fingers that are down or have just left. They stand from the end of step 2 on.</summary>
    public static ReadOnlySpan<Touch> Touches => fingers.Touches;

    /// <summary>Where mouse or pen is, in pixels from the lower left.</summary>
    public static Vector2 Pointer { get; private set; }
    /// <summary>How far it went since the last frame.</summary>
    public static Vector2 PointerMoved { get; private set; }
    /// <summary>Notches in this frame, away from the user.</summary>
    public static float Wheel { get; private set; }

    /// <summary>False while somebody types: letters belong to the text then.</summary>
    public static bool Held(Key key) => !Window.Typing && (held.Contains(key) || pressed.Contains(key));
    /// <summary>It went down in this frame.</summary>
    public static bool Pressed(Key key) => !Window.Typing && pressed.Contains(key);
    /// <summary>The button (0 left, 1 right, 2 middle) is down.</summary>
    public static bool ButtonHeld(int button) => (buttonsDown & 1u << button) != 0;
    /// <summary>The button was released in this frame.</summary>
    public static bool ButtonUp(int button) => buttonsUp[button] == Loop.Frame && Loop.Frame > 0;

    /// <summary>A finger, button or key is down, or something waits for the next frame.</summary>
    public static bool Busy => waiting.Count > 0 || fingers.Any || held.Count > 0 || buttonsDown != 0;

    /// <summary>Wheel notches still move the 3D view.</summary>
    public static bool IsScrolling => fingers.Turning || waiting.Count > 0;

    /// <summary>Something came that a picture in the making should give way to.</summary>
    public static bool HasUrgentEvents => waiting.Count > 0 || Window.HasUrgentEvents;

    /// <summary>Puts an event behind those that wait, as if the window had sent it.</summary>
    public static void Send(InputEvent e)
    {
        if (e.Time == 0) e.Time = Clock.Now;
        waiting.Enqueue(e);
    }

    /// <summary>Step 1: the events of this frame.</summary>
    internal static void Take()
    {
        Window.TakeEvents();
        events.Clear();
        pressed.Clear();
        Wheel = 0;
        var from = Pointer;
        var changed = new Changed();
        while (waiting.TryPeek(out var e) && !changed.MustWait(e))
        {
            waiting.Dequeue();
            Note(ref e);
            events.Add(e);
        }
        PointerMoved = Pointer - from;
    }

    /// <summary>End of step 2: what the interface left becomes fingers.</summary>
    internal static void MakeTouches() => fingers.Follow(Events);

    // A press, a real movement and a release of one pointer come in frames of their own: otherwise whoever looks
    // once a frame misses a click, or takes a quick stroke for one.
    ref struct Changed
    {
        ulong pointers;
        Vector2 from;
        bool moved;

        public bool MustWait(in InputEvent e)
        {
            if (e.Kind is not (InputKind.Down or InputKind.Up or InputKind.Move)) return false;
            var bit = 1ul << (e.Pointer & 63);
            if (e.Kind == InputKind.Move)
            {
                if ((pointers & bit) != 0) return Vector2.Distance(from, e.Position) > TapPx;
                if (!moved) (moved, from) = (true, Pointer);
                return false;
            }
            if ((pointers & bit) != 0) return true;
            if (e.Kind == InputKind.Up && e.Pointer == 0 && moved && Vector2.Distance(from, Pointer) > TapPx) return true;
            pointers |= bit;
            from = e.Position;
            return false;
        }
    }

    static void Note(ref InputEvent e)
    {
        if (e.Pointer == 0 && e.Kind is InputKind.Down or InputKind.Up or InputKind.Move or InputKind.Wheel) Pointer = e.Position;
        switch (e.Kind)
        {
            case InputKind.Down:
                if (e.Pointer == 0) buttonsDown |= 1u << e.Button;
                CountClicks(ref e);
                break;
            case InputKind.Up:
                e.Clicks = lastPress.Clicks;
                if (e.Pointer != 0) break;
                buttonsDown &= ~(1u << e.Button);
                buttonsUp[e.Button] = (int)Loop.Frame;
                break;
            case InputKind.Wheel: Wheel += e.Wheel.Y; break;
            case InputKind.KeyDown:
                if (!e.Repeat) pressed.Add(e.Key);
                held.Add(e.Key);
                break;
            case InputKind.KeyUp: held.Remove(e.Key); break;
            case InputKind.Cancel:
                held.Clear();
                buttonsDown = 0;
                break;
        }
        e.Modifiers = Has(Key.LeftShift, Key.RightShift, Modifiers.Shift) | Has(Key.LeftCtrl, Key.RightCtrl, Modifiers.Ctrl)
            | Has(Key.LeftAlt, Key.RightAlt, Modifiers.Alt);
    }

    static Modifiers Has(Key left, Key right, Modifiers which) => held.Contains(left) || held.Contains(right) ? which : 0;

    static void CountClicks(ref InputEvent e)
    {
        var again = e.Time - lastPress.Time <= TapSeconds && Vector2.Distance(e.Position, lastPress.At) <= TapPx
            && (e.Button, e.Pointer > 0) == (lastPress.Button, lastPress.Pointer > 0);
        e.Clicks = again ? lastPress.Clicks + 1 : 1;
        lastPress = (e.Position, e.Time, e.Button, e.Pointer, e.Clicks);
    }
}
