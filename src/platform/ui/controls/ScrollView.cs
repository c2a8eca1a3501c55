using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Moves its content behind a viewport, by drag or wheel, and stops at the ends. Switched off it lets drags pass.
/// A fine bar shows where one is while there is more than fits.
/// </summary>
public sealed class ScrollView : Component, IDragBegin, IDrag, IWheel, IAfterLayout
{
    [Template] ScrollBar? bar;
    float start;

    /// <summary>Clips the content.</summary>
    [Template] public RectNode? Viewport { get; set { field = value; if (value != null) value.Clips = true; } }
    [Template] public RectNode? Content { get; set; }
    [Template] public bool Horizontal { get; set; }

    public event Action? Scrolled;

    /// <summary>How much of the content lies before the viewport, in units: at its left, or above it.</summary>
    public float Offset
    {
        get => Measure(out var view, out var content) ? Horizontal ? view.Min.X - content.Min.X : content.Max.Y - view.Max.Y : 0;
        set
        {
            if (!Measure(out var view, out var content)) return;
            // Shorter content may stand anywhere in the viewport: columns that grow upward rest on its lower edge.
            var room = Horizontal ? content.Size.X - view.Size.X : content.Size.Y - view.Size.Y;
            var step = Math.Clamp(value, Math.Min(0, room), Math.Max(0, room)) - Offset;
            if (Math.Abs(step) < 1e-4f) return;
            Content!.LocalPosition += Horizontal ? new Vector3(-step, 0, 0) : new(0, step, 0);
            Listeners.Call(Scrolled);
        }
    }

    /// <summary>How far it can go.</summary>
    public float Room => Measure(out var view, out var content) ? Math.Max(0, Horizontal ? content.Size.X - view.Size.X : content.Size.Y - view.Size.Y) : 0;

    /// <summary>Brings a part of the content into sight, with no more movement than needed.</summary>
    public void Reveal(RectNode part)
    {
        if (!Measure(out var view, out _) || !part.IsWithin(Content!)) return;
        var box = In(part);
        var (before, after) = Horizontal ? (view.Min.X - box.Min.X, box.Max.X - view.Max.X) : (box.Max.Y - view.Max.Y, view.Min.Y - box.Min.Y);
        if (before > 0) Offset -= before;
        else if (after > 0) Offset += after;
    }

    // Both in the viewport's own units.
    bool Measure(out Rect view, out Rect content)
    {
        (view, content) = (default, default);
        if (!Viewport.Alive() || !Content.Alive()) return false;
        (view, content) = (Viewport.Box, In(Content));
        return true;
    }

    Rect In(RectNode part)
    {
        var (low, high) = (part.Box.Min, part.Box.Max);
        var (a, b) = (Viewport!.ToLocal(part.ToWorld(new(low, 0))), Viewport.ToLocal(part.ToWorld(new(high, 0))));
        return Rect.Between(new(a.X, a.Y), new(b.X, b.Y));
    }

    void IDragBegin.DragBegin(PointerEvent e) => start = Offset;

    void IDrag.Drag(PointerEvent e)
    {
        var way = (e.Position - e.PressPosition) / new Vector2(Viewport!.WorldScale.X, Viewport.WorldScale.Y);
        Offset = start + (Horizontal ? -way.X : way.Y);
    }

    void IWheel.Wheel(PointerEvent e) => Offset -= (e.Wheel.Y != 0 ? e.Wheel.Y : -e.Wheel.X) * Grid.Step;

    protected override void TurnedOn() => Layout.Enter(this);
    protected override void TurnedOff() => Layout.Leave(this);

    void IAfterLayout.AfterLayout()
    {
        if (!Measure(out var view, out var content)) return;
        Offset = Offset;   // the content may have become shorter
        var (seen, all) = Horizontal ? (view.Size.X, content.Size.X) : (view.Size.Y, content.Size.Y);
        var overflows = all > seen + 0.5f;
        if (bar == null && overflows) bar = ScrollBar.Make(Viewport!, Horizontal);
        bar?.Show(overflows, seen / Math.Max(all, 1), overflows ? Offset / (all - seen) : 0);
    }
}
