using System.Numerics;

namespace Tovix.Platform;

/// <summary>The state of one pointer during a press or hover. Positions are window pixels from the lower left.</summary>
public sealed class PointerEvent
{
    public Vector2 Position { get; internal set; }
    public Vector2 PressPosition { get; internal set; }
    /// <summary>The movement since the previous event.</summary>
    public Vector2 Moved { get; internal set; }
    /// <summary>True once the pointer has moved more than 10 pixels from the press.</summary>
    public bool Dragged { get; internal set; }
    /// <summary>The click count: 2 for a double click, and so on.</summary>
    public int Clicks { get; internal set; }
    /// <summary>The keys that were held at the press.</summary>
    public Modifiers Modifiers { get; internal set; }
    /// <summary>Wheel steps; positive X is to the right, positive Y away from the user.</summary>
    public Vector2 Wheel { get; internal set; }

    internal bool DragKept { get; private set; }
    internal bool DragsAtOnce { get; private set; }

    /// <summary>Call on pointer down to prevent an ancestor, such as a scroll view, from taking over the drag.</summary>
    public void KeepDrag() => DragKept = true;

    /// <summary>Call on pointer down to start dragging without the usual threshold, for pixel-precise controls such as sliders.</summary>
    public void DragAtOnce() => DragsAtOnce = true;
}

// A component receives an event by implementing its interface. The event bubbles up from the hit object to the first object with
// an enabled handler, and all handlers on that object are called in order.

public interface IPointerDown { void PointerDown(PointerEvent e); }
public interface IPointerUp { void PointerUp(PointerEvent e); }
public interface IPointerClick { void PointerClick(PointerEvent e); }
public interface IDragBegin { void DragBegin(PointerEvent e); }
public interface IDrag { void Drag(PointerEvent e); }
public interface IDragEnd { void DragEnd(PointerEvent e); }
public interface IWheel { void Wheel(PointerEvent e); }

/// <summary>Sent to the hit object and all its ancestors.</summary>
public interface IPointerEnter { void PointerEnter(PointerEvent e); }
/// <inheritdoc cref="IPointerEnter"/>
public interface IPointerExit { void PointerExit(PointerEvent e); }

/// <summary>Offers a key to the selected control while no text is edited. Returning true keeps it from everything else.</summary>
public interface IKeyDown { bool KeyDown(Key key); }

/// <summary>Sent when the object gains or loses the UI selection.</summary>
public interface ISelect { void Selected(bool selected); }
