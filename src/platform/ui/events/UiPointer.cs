using System.Numerics;

namespace Tovix.Platform;

/// <summary>Tracks one pointer's press, click, drag and hover targets, and sends them their events.</summary>
sealed class UiPointer(int id)
{
    const float DragThresholdPx = 10;

    readonly List<RectNode> hovered = [];
    readonly List<RectNode> nextHovered = [];
    PointerEvent e = new();
    RectNode? pressed;
    RectNode? downTarget;
    RectNode? clickTarget;
    RectNode? dragTarget;
    bool isDown;
    bool dragResolved;
    Image? highlighted;   // The image that currently shows the hover or press highlight.

    public int Id => id;

    public void Press(RectNode? hit, in InputEvent input)
    {
        if (isDown) Cancel();
        e = new() { Position = input.Position, PressPosition = input.Position, Clicks = input.Clicks, Modifiers = input.Modifiers };
        Hover(hit);
        isDown = true;
        dragResolved = false;
        dragTarget = null;
        pressed = hit;
        SetHighlight(hit, Look.Pressed);   // Before the handlers run, so that one that recolours the image overrides the highlight.
        clickTarget = UiEvents.Receiver<IPointerClick>(hit);
        downTarget = UiEvents.Receiver<IPointerDown>(hit);
        UiEvents.Send<IPointerDown>(downTarget, static (r, e) => r.PointerDown(e), e);
    }

    /// <summary>Returns true if the UI consumes the event: the press began on the UI, or the pointer hovers entirely within it.</summary>
    public bool Move(Vector2 position)
    {
        e.Moved = position - e.Position;
        e.Position = position;
        var hit = UiEvents.Hit(position);
        var wasOver = hovered.Count > 0;
        Hover(hit);
        if (!isDown)
        {
            if (id == 0) SetHighlight(hit, Look.Hover);
            return wasOver && hit != null;
        }
        e.Dragged |= Vector2.Distance(position, e.PressPosition) > DragThresholdPx;
        if ((e.Dragged || e.DragsAtOnce) && !dragResolved) BeginDrag();
        UiEvents.Send<IDrag>(dragTarget, static (r, e) => r.Drag(e), e);
        return pressed != null;
    }

    void BeginDrag()
    {
        dragResolved = true;
        dragTarget = UiEvents.Receiver<IDrag>(pressed.Alive() ? pressed : null);
        if (dragTarget == null) return;
        if (e.DragKept && downTarget != null && dragTarget != downTarget && downTarget.IsWithin(dragTarget))
        {
            dragTarget = null;
            return;
        }
        UiEvents.Send<IDragBegin>(dragTarget, static (r, e) => r.DragBegin(e), e);
        if (dragTarget == downTarget) return;
        // Another object took over the drag, such as a scroll view around a pressed button, so cancel the click.
        SetHighlight(null, 0);
        Up();
        clickTarget = null;
    }

    /// <inheritdoc cref="Move"/>
    public bool Release(Vector2 position)
    {
        if (!isDown) return false;
        e.Moved = position - e.Position;
        e.Position = position;
        isDown = false;
        SetHighlight(null, 0);
        Up();
        var hit = UiEvents.Hit(position);
        if (clickTarget.Alive() && UiEvents.Receiver<IPointerClick>(hit) == clickTarget)
            UiEvents.Send<IPointerClick>(clickTarget, static (r, e) => r.PointerClick(e), e, e.Dragged ? survivesDrag : null);
        EndDrag();
        if (id > 0) Hover(null);   // A lifted finger does not hover.
        return pressed != null;
    }

    // Buttons still click after a small drag, as with an unsteady pen. A dragged value field must not start editing.
    static readonly Func<Component, bool> survivesDrag = static c => c is PushButton or Toggle;

    /// <summary>Ends the press, drag and hover without a click, for when the window loses the pointer.</summary>
    public void Cancel()
    {
        isDown = false;
        SetHighlight(null, 0);
        Up();
        EndDrag();
        Hover(null);
    }

    public void Wheel(RectNode? hit, in InputEvent input)
    {
        e.Position = input.Position;
        e.Wheel = input.Wheel;
        UiEvents.Send<IWheel>(UiEvents.Receiver<IWheel>(hit), static (r, e) => r.Wheel(e), e);
    }

    void Up()
    {
        var receiver = downTarget;
        downTarget = null;
        UiEvents.Send<IPointerUp>(receiver, static (r, e) => r.PointerUp(e), e);
    }

    void EndDrag()
    {
        var receiver = dragTarget;
        dragTarget = null;
        UiEvents.Send<IDragEnd>(receiver, static (r, e) => r.DragEnd(e), e);
    }

    /// <summary>Moves the hover highlight to the control that is now below the pointer.</summary>
    public void UpdateHighlight()
    {
        if (!isDown && highlighted.Alive()) SetHighlight(UiEvents.Hit(e.Position), Look.Hover);
    }

    void SetHighlight(RectNode? hit, float opacity)
    {
        var face = UiEvents.ControlAt(hit) is { Interactable: true } control ? control.Face : null;
        if (highlighted != face && highlighted.Alive()) highlighted.Highlight = 0;
        highlighted = face;
        if (face.Alive()) face.Highlight = opacity;
    }

    void Hover(RectNode? hit)
    {
        nextHovered.Clear();
        for (Transform? t = hit; t is RectNode node; t = t.Parent) nextHovered.Add(node);
        for (var i = 0; i < hovered.Count; i++)
            if (!nextHovered.Contains(hovered[i])) UiEvents.Send<IPointerExit>(hovered[i], static (r, e) => r.PointerExit(e), e);
        for (var i = nextHovered.Count - 1; i >= 0; i--)
            if (!hovered.Contains(nextHovered[i])) UiEvents.Send<IPointerEnter>(nextHovered[i], static (r, e) => r.PointerEnter(e), e);
        hovered.Clear();
        hovered.AddRange(nextHovered);
    }
}
