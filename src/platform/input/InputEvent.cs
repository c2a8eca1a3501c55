using System.Numerics;

namespace Tovix.Platform;

public enum InputKind { Down, Up, Move, Wheel, KeyDown, KeyUp, Text, Compose, Cancel }

[Flags]
public enum Modifiers { None, Shift = 1, Ctrl = 2, Alt = 4 }

/// <summary>
/// One thing that a person, or a script in his place, did. The frame's events stand in <see cref="Input.Events"/>
/// in the order they came; the interface sees them first and marks what it <see cref="Taken"/> for itself.
/// </summary>
public struct InputEvent
{
    public InputKind Kind;
    /// <summary>Who points: 0 the mouse or pen, from 1 on the fingers on a touch screen.</summary>
    public int Pointer;
    /// <summary>0 left (fingers too), 1 right, 2 middle.</summary>
    public int Button;
    /// <summary>Pixels from the lower left.</summary>
    public Vector2 Position;
    /// <summary>Notches: x to the right, y away from the user.</summary>
    public Vector2 Wheel;
    /// <summary>Of a press and its release: which one it is in a quick row of presses at one place.</summary>
    public int Clicks;
    public Key Key;
    /// <summary>The key is held, and the keyboard repeats it.</summary>
    public bool Repeat;
    /// <summary>What was held when this happened.</summary>
    public Modifiers Modifiers;
    /// <summary>Typed text, or the whole text that the input method is composing (empty: none any more).</summary>
    public string? Text;
    /// <summary>The caret of the input method within the composed text, in characters.</summary>
    public int Caret;
    /// <summary>Seconds on the <see cref="Clock"/>, as the window measured them: at few frames a second more exact than the frame.</summary>
    public double Time;
    /// <summary>
    /// Set by the interface: nothing over the scene needs to follow it. Right button, middle button and wheel then move
    /// nothing in the 3D view.
    /// </summary>
    public bool Taken;
}
