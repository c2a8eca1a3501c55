using System.Numerics;

namespace Tovix.Platform;

public enum InputKind { Down, Up, Move, Wheel, KeyDown, KeyUp, Text, Compose, Cancel, Close }

[Flags]
public enum Modifiers { None, Shift = 1, Ctrl = 2, Alt = 4 }

/// <summary>
/// One input event from the user or a script. The UI sees <see cref="Input.Events"/> first and sets <see cref="Taken"/> on those that it
/// consumes.
/// </summary>
public struct InputEvent
{
    public InputKind Kind;
    /// <summary>0 for the mouse or pen, 1 and up for fingers on a touch screen.</summary>
    public int Pointer;
    /// <summary>0 left (fingers too), 1 right, 2 middle.</summary>
    public int Button;
    /// <summary>Pixels from the lower left.</summary>
    public Vector2 Position;
    /// <summary>Wheel notches: x to the right, y away from the user.</summary>
    public Vector2 Wheel;
    /// <summary>The click count of a press or release: 2 for a double click.</summary>
    public int Clicks;
    public Key Key;
    /// <summary>True for a keyboard auto-repeat.</summary>
    public bool Repeat;
    /// <summary>The modifier keys that were down at the time of the event.</summary>
    public Modifiers Modifiers;
    /// <summary>The typed text, or the input method's whole composition string, which is empty when composition ends.</summary>
    public string? Text;
    /// <summary>The caret position within the composition string, in characters.</summary>
    public int Caret;
    /// <summary>
    /// The event's timestamp on the <see cref="Clock"/>, in seconds. More precise than the frame time at low frame rates.
    /// </summary>
    public double Time;
    /// <summary>Set by a script that acts by itself, and not in the place of a person.</summary>
    public bool IsScripted;
    /// <summary>
    /// Set when the UI consumed the event. A consumed right button, middle button or wheel event does not move the viewport.
    /// </summary>
    public bool Taken;
}
