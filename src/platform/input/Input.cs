using System.Numerics;
using System.Runtime.InteropServices;

namespace Tovix.Platform;

/// <summary>
/// Mouse, pen, touch and keyboard input. Each frame collects the queued events, offers them to the UI, and then converts them into touches.
/// Scripts inject the same events with <see cref="Send"/>.
/// </summary>
public static class Input
{
    const double TapSeconds = 0.35;
    const float TapPx = 8;

    static readonly Queue<InputEvent> queue = new();
    static readonly List<InputEvent> events = [];
    static readonly HashSet<Key> held = [];
    static readonly Fingers fingers = new();
    static uint buttonsDown;
    static uint buttonsPressed;
    static uint buttonsReleased;
    static (Vector2 Position, double Time, int Button, int Pointer, int Clicks) lastPress = (default, double.MinValue, 0, 0, 0);
    static RectNode? lastTarget;
    static bool isDelayed;

    /// <summary>
    /// This frame's events, in order. The UI marks those it consumes in place: <c>foreach (ref var e in Input.Events)</c>.
    /// </summary>
    public static Span<InputEvent> Events => CollectionsMarshal.AsSpan(events);

    /// <summary>The touches that are down or ended in this frame. Updated after the UI has handled the events.</summary>
    public static ReadOnlySpan<Touch> Touches => fingers.Touches;

    /// <summary>The position of the mouse or pen, in pixels from the lower left.</summary>
    public static Vector2 Pointer { get; private set; }
    /// <summary>The pointer's movement since the last frame.</summary>
    public static Vector2 PointerMoved { get; private set; }
    /// <summary>The wheel notches of this frame; positive is away from the user.</summary>
    public static float Wheel { get; private set; }

    /// <summary>Whether the key is down. Always false during text input, so that typing triggers no shortcuts.</summary>
    public static bool Held(Key key) => !Window.Typing && (held.Contains(key) || Pressed(key));

    /// <summary>Whether the key went down in this frame, and not for a text or another part of the UI.</summary>
    public static bool Pressed(Key key)
    {
        foreach (ref readonly var e in Events)
            if (e is { Kind: InputKind.KeyDown, Repeat: false, Taken: false } && e.Key == key) return true;
        return false;
    }

    /// <summary>
    /// Whether the modifier key was down when the other key went down in this frame. After a slow frame, both may be up again.
    /// </summary>
    public static bool HeldAtPress(Key modifier, Key key)
    {
        var isPressed = false;
        foreach (ref readonly var e in Events)
        {
            isPressed |= e.Kind == InputKind.KeyDown && e.Key == key;
            if (isPressed && e.Kind == InputKind.KeyUp && e.Key == modifier) return true;
        }
        return Held(modifier);
    }

    /// <summary>Whether the mouse button (0 left, 1 right, 2 middle) is down.</summary>
    public static bool ButtonHeld(int button) => (buttonsDown & 1u << button) != 0;
    /// <summary>Whether the mouse button went down in this frame.</summary>
    public static bool ButtonDown(int button) => (buttonsPressed & 1u << button) != 0;
    /// <summary>Whether the mouse button was released in this frame.</summary>
    public static bool ButtonUp(int button) => (buttonsReleased & 1u << button) != 0;

    /// <summary>Whether a script, and not a person, pressed the last button or key, or turned the wheel.</summary>
    public static bool IsScripted { get; private set; }

    /// <summary>How often a button or finger has gone down so far. It tells one gesture from the next.</summary>
    public static int PressCount { get; private set; }
    /// <summary>Where the last of them has.</summary>
    public static Vector2 PressPosition => lastPress.Position;

    /// <summary>True while a finger, button or key is down, or events are queued.</summary>
    public static bool Busy => queue.Count > 0 || fingers.IsActive || held.Count > 0 || buttonsDown != 0;

    /// <summary>True while a finger or button is down.</summary>
    public static bool IsPointerDown => fingers.IsActive || buttonsDown != 0;

    /// <summary>How many clicks in quick succession the last press belongs to: 2 for a double click.</summary>
    public static int ClickCount => lastPress.Clicks;

    /// <summary>True while wheel input may still be zooming the viewport.</summary>
    public static bool IsScrolling => fingers.IsScrolling || queue.Count > 0;

    /// <summary>Forgets what has been turned of the wheel but has not moved anything yet. Returns false if there is nothing.</summary>
    public static bool StopScrolling() => fingers.StopScrolling();

    /// <summary>True when input is waiting that should interrupt a slow render.</summary>
    public static bool HasUrgentEvents => queue.Count > 0 || Window.HasUrgentEvents;

    /// <summary>Queues an event as if the window had sent it.</summary>
    public static void Send(InputEvent e)
    {
        if (e.Time == 0) e.Time = Clock.Now;
        queue.Enqueue(e);
    }

    /// <summary>
    /// Leaves the queued events to the frame after the next. Call this if what earlier ones have asked for is done only in the next frame.
    /// </summary>
    public static void Delay() => isDelayed = true;

    /// <summary>Collects this frame's events. The first step of the frame.</summary>
    internal static void Take()
    {
        Window.TakeEvents();
        events.Clear();
        buttonsPressed = 0;
        buttonsReleased = 0;
        Wheel = 0;
        var start = Pointer;
        var splitter = new FrameSplitter();
        while (!isDelayed && queue.TryPeek(out var e) && !splitter.ShouldDefer(e))
        {
            queue.Dequeue();
            UpdateState(ref e);
            events.Add(e);
        }
        isDelayed = false;
        PointerMoved = Pointer - start;
    }

    /// <summary>
    /// Begins to count anew if a press meets another control than the one before, or the viewport after a control. A click may open or
    /// close what lies under the pointer. A part of the same control continues the count, such as the text field that a click on a cell
    /// opens.
    /// </summary>
    /// <param name="target">The control, or null for the viewport.</param>
    internal static void CountClicksOn(RectNode? target, ref InputEvent press)
    {
        var isSame = target == lastTarget || target != null && lastTarget.Alive() && target.IsWithin(lastTarget);
        if (!isSame) press.Clicks = lastPress.Clicks = 1;
        lastTarget = target;
    }

    /// <summary>Updates <see cref="Touches"/> after the UI has marked the events that it consumed.</summary>
    internal static void MakeTouches() => fingers.Update(Events);

    // Defers events so that a pointer's press, drag and release land in separate frames. Otherwise code that polls once a frame would miss
    // a click, or mistake a quick drag for one. The window closes in a frame of its own, when what was done before has changed the scene.
    // A press waits for the end of the frame in which a key has gone down, or what the key has done would count as a part of the drag.
    ref struct FrameSplitter
    {
        bool hasKey;
        ulong pointers;
        Vector2 start;
        bool moved;

        public bool ShouldDefer(in InputEvent e)
        {
            if (e.Kind == InputKind.Close) return events.Count > 0;
            hasKey |= e.Kind == InputKind.KeyDown && e.Key < Key.LeftCtrl;   // modifiers do nothing by themselves
            if (e.Kind == InputKind.Down && hasKey) return true;
            if (e.Kind is not (InputKind.Down or InputKind.Up or InputKind.Move)) return false;
            var bit = 1ul << (e.Pointer & 63);
            if (e.Kind == InputKind.Move)
            {
                if ((pointers & bit) != 0) return Vector2.Distance(start, e.Position) > TapPx;
                if (!moved)
                {
                    moved = true;
                    start = Pointer;
                }
                return false;
            }
            if ((pointers & bit) != 0) return true;
            if (e.Kind == InputKind.Up && e.Pointer == 0 && moved && Vector2.Distance(start, Pointer) > TapPx) return true;
            pointers |= bit;
            start = e.Position;
            return false;
        }
    }

    static void UpdateState(ref InputEvent e)
    {
        if (e.Pointer == 0 && e.Kind is InputKind.Down or InputKind.Up or InputKind.Move or InputKind.Wheel) Pointer = e.Position;
        if (e.Kind is InputKind.Down or InputKind.KeyDown or InputKind.Wheel) IsScripted = e.IsScripted;
        switch (e.Kind)
        {
            case InputKind.Down:
                PressCount++;
                CountClicks(ref e);
                if (e.Pointer != 0) break;
                buttonsDown |= 1u << e.Button;
                buttonsPressed |= 1u << e.Button;
                break;
            case InputKind.Up:
                e.Clicks = lastPress.Clicks;
                if (e.Pointer != 0) break;
                buttonsDown &= ~(1u << e.Button);
                buttonsReleased |= 1u << e.Button;
                break;
            case InputKind.Wheel: Wheel += e.Wheel.Y; break;
            case InputKind.KeyDown:
                held.Add(e.Key);
                break;
            case InputKind.KeyUp: held.Remove(e.Key); break;
            case InputKind.Cancel:
                held.Clear();
                buttonsDown = 0;
                break;
            case InputKind.Close: Window.CloseWanted = true; break;
        }
        e.Modifiers =
            ModifierIfHeld(Key.LeftShift, Key.RightShift, Modifiers.Shift) | ModifierIfHeld(Key.LeftCtrl, Key.RightCtrl, Modifiers.Ctrl)
            | ModifierIfHeld(Key.LeftAlt, Key.RightAlt, Modifiers.Alt);
    }

    static Modifiers ModifierIfHeld(Key left, Key right, Modifiers modifier) => held.Contains(left) || held.Contains(right) ? modifier : 0;

    static void CountClicks(ref InputEvent e)
    {
        var isRepeat = e.Time - lastPress.Time <= TapSeconds && Vector2.Distance(e.Position, lastPress.Position) <= TapPx
            && (e.Button, e.Pointer > 0) == (lastPress.Button, lastPress.Pointer > 0);
        e.Clicks = isRepeat ? lastPress.Clicks + 1 : 1;
        lastPress = (e.Position, e.Time, e.Button, e.Pointer, e.Clicks);
    }
}
