using System.Numerics;

namespace Tovix.Platform;

/// <summary>One pointer, from its press on or while it hovers. Pixels of the window, from the lower left.</summary>
public sealed class PointerEvent
{
    internal PointerEvent(int pointer) => Pointer = pointer;

    /// <summary>0 mouse or pen, from 1 on the fingers of a touch screen.</summary>
    public int Pointer { get; }
    public Vector2 Position { get; internal set; }
    public Vector2 PressPosition { get; internal set; }
    /// <summary>Since the last event.</summary>
    public Vector2 Moved { get; internal set; }
    /// <summary>Has been more than 10 pixels from the press.</summary>
    public bool Dragged { get; internal set; }
    /// <summary>Which one of a quick row of presses at one place.</summary>
    public int Clicks { get; internal set; }
    /// <summary>Notches: x to the right, y away from the user.</summary>
    public Vector2 Wheel { get; internal set; }

    internal bool DragKept { get; private set; }
    internal bool DragsAtOnce { get; private set; }

    /// <summary>Said in a down: nothing above the pressed object, such as the row that scrolls, may take the drag.</summary>
    public void KeepDrag() => DragKept = true;

    /// <summary>Said in a down: the drag begins with the first movement. A slider is set by single pixels, too.</summary>
    public void DragAtOnce() => DragsAtOnce = true;
}

// A component takes part by implementing the interface. An event climbs from what was hit to the first object that has a
// switched-on component for it; all such components there get it, in order.

public interface IPointerDown { void PointerDown(PointerEvent e); }
public interface IPointerUp { void PointerUp(PointerEvent e); }
public interface IPointerClick { void PointerClick(PointerEvent e); }
public interface IDragBegin { void DragBegin(PointerEvent e); }
public interface IDrag { void Drag(PointerEvent e); }
public interface IDragEnd { void DragEnd(PointerEvent e); }
public interface IWheel { void Wheel(PointerEvent e); }

/// <summary>Goes to every object between the hit and the root.</summary>
public interface IPointerEnter { void PointerEnter(PointerEvent e); }
/// <inheritdoc cref="IPointerEnter"/>
public interface IPointerExit { void PointerExit(PointerEvent e); }

/// <summary>The object became the selected one, or is it no longer.</summary>
public interface ISelect { void Selected(bool selected); }
