using System.Numerics;

namespace Tovix.Platform;

/// <summary>Follows one pointer: who took its press, who would get the click, who is being dragged, what it is over.</summary>
sealed class UiPointer(int id)
{
    const float DragPx = 10;

    readonly List<RectNode> over = [], now = [];
    PointerEvent e = new(id);
    RectNode? pressed, downBy, clickBy, dragBy;
    bool isDown, dragSought;
    Image? bright;   // the face that shows hover or press

    public int Id => id;

    public void Press(RectNode? hit, in InputEvent input)
    {
        if (isDown) Cancel();
        e = new(id) { Position = input.Position, PressPosition = input.Position, Clicks = input.Clicks };
        Hover(hit);
        (isDown, dragSought, dragBy, pressed) = (true, false, null, hit);
        Brighten(hit, Look.Pressed);   // before anybody hears of it: who repaints the face has the last word
        clickBy = UiEvents.Receiver<IPointerClick>(hit);
        downBy = UiEvents.Receiver<IPointerDown>(hit);
        UiEvents.Send<IPointerDown>(downBy, static (r, e) => r.PointerDown(e), e);
    }

    /// <summary>True when it is nobody else's: pressed on the interface, or over it all the way.</summary>
    public bool Move(Vector2 position)
    {
        (e.Moved, e.Position) = (position - e.Position, position);
        var (hit, wasOver) = (UiEvents.Hit(position), over.Count > 0);
        Hover(hit);
        if (!isDown)
        {
            if (id == 0) Brighten(hit, Look.Hover);
            return wasOver && hit != null;
        }
        e.Dragged |= Vector2.Distance(position, e.PressPosition) > DragPx;
        if ((e.Dragged || e.DragsAtOnce) && !dragSought) BeginDrag();
        UiEvents.Send<IDrag>(dragBy, static (r, e) => r.Drag(e), e);
        return pressed != null;
    }

    void BeginDrag()
    {
        dragSought = true;
        dragBy = UiEvents.Receiver<IDrag>(pressed.Alive() ? pressed : null);
        if (dragBy == null) return;
        if (e.DragKept && downBy != null && dragBy != downBy && downBy.IsWithin(dragBy)) { dragBy = null; return; }
        UiEvents.Send<IDragBegin>(dragBy, static (r, e) => r.DragBegin(e), e);
        if (dragBy == downBy) return;
        // Somebody else has the pointer now: a row that scrolls under a pressed button.
        Brighten(null, 0);
        Up();
        clickBy = null;
    }

    /// <inheritdoc cref="Move"/>
    public bool Release(Vector2 position)
    {
        if (!isDown) return false;
        (e.Moved, e.Position) = (position - e.Position, position);
        isDown = false;
        Brighten(null, 0);
        Up();
        var hit = UiEvents.Hit(position);
        if (clickBy.Alive() && UiEvents.Receiver<IPointerClick>(hit) == clickBy)
            UiEvents.Send<IPointerClick>(clickBy, static (r, e) => r.PointerClick(e), e, e.Dragged ? SurvivesDrag : null);
        EndDrag();
        if (id > 0) Hover(null);   // a lifted finger hovers over nothing
        return pressed != null;
    }

    // A shaky pen must not lose a tap, and a dragged value must not open for typing.
    static readonly Func<Component, bool> SurvivesDrag = static c => c is PushButton or Toggle;

    /// <summary>The window lost the pointer: everybody is told, nobody is clicked.</summary>
    public void Cancel()
    {
        isDown = false;
        Brighten(null, 0);
        Up();
        EndDrag();
        Hover(null);
    }

    public void Wheel(RectNode? hit, in InputEvent input)
    {
        (e.Position, e.Wheel) = (input.Position, input.Wheel);
        UiEvents.Send<IWheel>(UiEvents.Receiver<IWheel>(hit), static (r, e) => r.Wheel(e), e);
    }

    void Up()
    {
        var receiver = downBy;
        downBy = null;
        UiEvents.Send<IPointerUp>(receiver, static (r, e) => r.PointerUp(e), e);
    }

    void EndDrag()
    {
        var receiver = dragBy;
        dragBy = null;
        UiEvents.Send<IDragEnd>(receiver, static (r, e) => r.DragEnd(e), e);
    }

    void Brighten(RectNode? hit, float veil)
    {
        var face = UiEvents.ControlAt(hit) is { Interactable: true } control ? control.Face : null;
        if (bright != face && bright.Alive()) bright.Veil = 0;
        bright = face;
        if (face.Alive()) face.Veil = veil;
    }

    void Hover(RectNode? hit)
    {
        now.Clear();
        for (Transform? t = hit; t is RectNode node; t = t.Parent) now.Add(node);
        for (var i = 0; i < over.Count; i++)
            if (!now.Contains(over[i])) UiEvents.Send<IPointerExit>(over[i], static (r, e) => r.PointerExit(e), e);
        for (var i = now.Count - 1; i >= 0; i--)
            if (!over.Contains(now[i])) UiEvents.Send<IPointerEnter>(now[i], static (r, e) => r.PointerEnter(e), e);
        over.Clear();
        over.AddRange(now);
    }
}
