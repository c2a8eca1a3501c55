/*
 * Turns what SDL has queued into input events for Input. Input.Take calls TakeEvents, which hands
 * one SDL event after another to Translate. Input goes on through Send into Input's own queue,
 * while resize, focus, expose and file-drop events change the window's state at once. Finger slots
 * and the press filter outlast a frame, so events have to be translated in the order in which they
 * came. Wake may run on another thread and reaches the frame loop through wakeQueued and an SDL
 * user event.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Tovix.Platform;

// Translates SDL events into input events, with positions in pixels from the lower left.
public static unsafe partial class Window
{
    /// <summary>
    /// The index is the finger's slot; null marks a free one. Entries are not removed singly, since
    /// that would shift the ids of fingers still down.
    /// </summary>
    static readonly List<(SDL_TouchID Screen, SDL_FingerID Finger)?> fingers = [];
    static readonly PressFilter presses = new();
    /// <summary>
    /// 1 from the call of Wake until Translate meets its event, else 0.
    /// </summary>
    static int wakeQueued;

    /// <summary>Wakes the frame loop from its idle sleep. Thread-safe; queues at most one wake event.</summary>
    static void Wake()
    {
        if (Interlocked.Exchange(ref wakeQueued, 1) != 0) return;
        var e = new SDL_Event { type = (uint)SDL_EventType.SDL_EVENT_USER };
        SDL_PushEvent(&e);
    }

    internal static bool HasUrgentEvents
    {
        get
        {
            if (!IsOpen) return false;
            // Pumping fills SDL's queue but removes nothing, so TakeEvents still finds these
            // events later. Motion and releases do not count as urgent.
            SDL_PumpEvents();
            return SDL_HasEvent(SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN) || SDL_HasEvent(SDL_EventType.SDL_EVENT_MOUSE_WHEEL)
                || SDL_HasEvent(SDL_EventType.SDL_EVENT_KEY_DOWN) || SDL_HasEvent(SDL_EventType.SDL_EVENT_FINGER_DOWN);
        }
    }

    /// <summary>Whether another thread has work for the frame loop, such as the command of a host.</summary>
    internal static bool HasWork => IsOpen && Volatile.Read(ref wakeQueued) != 0;

    internal static void TakeEvents()
    {
        if (!IsOpen) return;
        SDL_Event e;
        while (SDL_PollEvent(&e)) Translate(e);
    }

    static void Translate(in SDL_Event e)
    {
        switch ((SDL_EventType)e.type)
        {
            // Cleared as the event leaves SDL's queue, so that the next Wake queues a new one.
            // Left at 1, it would make each later Wake return at once.
            case SDL_EventType.SDL_EVENT_USER: Volatile.Write(ref wakeQueued, 0); break;
            case SDL_EventType.SDL_EVENT_QUIT: Input.Send(new() { Kind = InputKind.Close }); break;
            case SDL_EventType.SDL_EVENT_DROP_FILE: DroppedFile = Marshal.PtrToStringUTF8((nint)e.drop.data); break;
            case SDL_EventType.SDL_EVENT_WINDOW_EXPOSED or SDL_EventType.SDL_EVENT_WINDOW_RESTORED: Invalidate(); break;
            // The new size applies to the events translated after this one, as ToPixels and
            // SendTouch read SizePx.
            case SDL_EventType.SDL_EVENT_WINDOW_RESIZED or SDL_EventType.SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED
                or SDL_EventType.SDL_EVENT_WINDOW_DISPLAY_SCALE_CHANGED:
                UpdateSize();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_GAINED: SetFocused(true); break;
            case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST: SetFocused(false); break;

            case SDL_EventType.SDL_EVENT_MOUSE_MOTION:
                Send(InputKind.Move, e.motion.timestamp, new() { Position = ToPixels(e.motion.x, e.motion.y) });
                break;
            // The order of the conditions matters: Button gives -1 for other buttons, which must
            // not reach the filter, as it uses the number as an array index. An event that fails
            // either test matches no case and is dropped.
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN or SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP
                when Button(e.button.Button) is >= 0 and var button
                    && presses.Accepts(button, e.button.down, new(e.button.x, e.button.y), e.button.timestamp):
                Send(e.button.down ? InputKind.Down
                    : InputKind.Up, e.button.timestamp, new() { Position = ToPixels(e.button.x, e.button.y), Button = button });
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_WHEEL:
                Send(InputKind.Wheel, e.wheel.timestamp,
                    new() { Position = ToPixels(e.wheel.mouse_x, e.wheel.mouse_y), Wheel = new(e.wheel.x, e.wheel.y) });
                break;

            case SDL_EventType.SDL_EVENT_FINGER_DOWN: SendTouch(InputKind.Down, e.tfinger); break;
            case SDL_EventType.SDL_EVENT_FINGER_MOTION: SendTouch(InputKind.Move, e.tfinger); break;
            case SDL_EventType.SDL_EVENT_FINGER_UP: SendTouch(InputKind.Up, e.tfinger); break;
            case SDL_EventType.SDL_EVENT_FINGER_CANCELED:
                // Frees all slots, so a finger that is still down is ignored until it goes down
                // again.
                fingers.Clear();
                Send(InputKind.Cancel, e.tfinger.timestamp, new());
                break;

            case SDL_EventType.SDL_EVENT_KEY_DOWN or SDL_EventType.SDL_EVENT_KEY_UP when Keys.From(e.key.key) is not Key.None and var key:
                Send(e.key.down ? InputKind.KeyDown : InputKind.KeyUp, e.key.timestamp, new() { Key = key, Repeat = e.key.repeat });
                // SDL sends no text yet if a click earlier in this frame is about to start text input.
                if (!Typing && e.key.down && Keys.TextOf(e.key) is { } text) Send(InputKind.Text, e.key.timestamp, new() { Text = text });
                break;
            case SDL_EventType.SDL_EVENT_TEXT_INPUT:
                Send(InputKind.Text, e.text.timestamp, new() { Text = Marshal.PtrToStringUTF8((nint)e.text.text) });
                break;
            case SDL_EventType.SDL_EVENT_TEXT_EDITING:
                // A negative start becomes caret 0, and missing text the empty string that ends a
                // composition.
                Send(InputKind.Compose, e.edit.timestamp,
                    new() { Text = Marshal.PtrToStringUTF8((nint)e.edit.text) ?? "", Caret = Math.Max(0, e.edit.start) });
                break;
        }
    }

    static void Send(InputKind kind, ulong timestampNs, InputEvent e)
    {
        e.Kind = kind;
        e.Time = Clock.At(timestampNs);
        Input.Send(e);
    }

    // The bottom pixel row is 0, so that the pointer's position is inside the window on all four edges.
    static Vector2 ToPixels(float x, float y) => new(x * Density, SizePx.Y - 1 - y * Density);

    static int Button(SDLButton button) => button switch
    {
        SDLButton.SDL_BUTTON_LEFT => 0,
        SDLButton.SDL_BUTTON_RIGHT => 1,
        SDLButton.SDL_BUTTON_MIDDLE => 2,
        _ => -1,
    };

    // SDL's finger ids are large and arbitrary. Ours are the slot in the list plus 1.
    static void SendTouch(InputKind kind, in SDL_TouchFingerEvent e)
    {
        var id = (e.touchID, e.fingerID);
        var slot = fingers.IndexOf(id);
        if (slot < 0)
        {
            if (kind != InputKind.Down) return;
            // The lowest free slot comes first. With pointers 1 and 2 down, lifting 1 makes the
            // next finger pointer 1 again.
            slot = fingers.IndexOf(null);
            if (slot < 0)
            {
                slot = fingers.Count;
                fingers.Add(null);
            }
            fingers[slot] = id;
        }
        // Only the list entry is freed; the local slot still gives the release its pointer id.
        if (kind == InputKind.Up) fingers[slot] = null;
        var position = new Vector2(e.x * (SizePx.X - 1), (1 - e.y) * (SizePx.Y - 1));   // SDL reports normalized coordinates.
        Send(kind, e.timestamp, new() { Pointer = slot + 1, Position = position });
    }

    static void SetFocused(bool focused)
    {
        if (Focused == focused || Offscreen) return;
        Focused = focused;
        // Releases may now go to another window, so Input forgets the held keys and buttons.
        if (!focused) Input.Send(new() { Kind = InputKind.Cancel });
        Loop.RaisePaused(!focused);
    }
}
