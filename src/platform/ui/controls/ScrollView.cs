using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Scrolls its content within a viewport by drag or wheel, and shows a scroll bar while the content overflows.
/// While it is disabled, drags bubble past it.
/// </summary>
public sealed class ScrollView : Component, IDragBegin, IDrag, IWheel, IAfterLayout
{
    [Template] ScrollBar? bar;
    float start;

    /// <summary>The node that clips the content.</summary>
    [Template]
    public RectNode? Viewport
    {
        get;
        set
        {
            field = value;
            if (value != null) value.Clips = true;
        }
    }

    [Template] public RectNode? Content { get; set; }
    [Template] public bool Horizontal { get; set; }

    public event Action? Scrolled;

    /// <summary>The length of content scrolled out at the left or top, in canvas units.</summary>
    public float Offset
    {
        get => Measure(out var view, out var content) ? Horizontal ? view.Min.X - content.Min.X : content.Max.Y - view.Max.Y : 0;
        set => ScrollTo(value);
    }

    void ScrollTo(float offset)
    {
        if (!Measure(out var view, out var content)) return;
        // Content shorter than the viewport may be anywhere inside it; columns that grow upward sit at the bottom.
        var overflow = Horizontal ? content.Size.X - view.Size.X : content.Size.Y - view.Size.Y;
        var step = Math.Clamp(offset, Math.Min(0, overflow), Math.Max(0, overflow)) - Offset;
        if (Math.Abs(step) < 1e-4f) return;
        Content!.LocalPosition += Horizontal ? new Vector3(-step, 0, 0) : new(0, step, 0);
        Guard.Raise(Scrolled);
    }

    /// <summary>The largest possible offset; 0 if the content fits.</summary>
    public float MaxOffset => Measure(out var view, out var content)
        ? Math.Max(0, Horizontal ? content.Size.X - view.Size.X : content.Size.Y - view.Size.Y)
        : 0;

    /// <summary>Scrolls by the least amount that makes a part of the content visible.</summary>
    public void Reveal(RectNode part)
    {
        if (!Measure(out var view, out _) || !part.IsWithin(Content!)) return;
        var box = BoundsInViewport(part);
        var before = Horizontal ? view.Min.X - box.Min.X : box.Max.Y - view.Max.Y;
        var after = Horizontal ? box.Max.X - view.Max.X : view.Min.Y - box.Min.Y;
        if (before > 0) Offset -= before;
        else if (after > 0) Offset += after;
    }

    // Both rectangles are in the viewport's local space.
    bool Measure(out Rect view, out Rect content)
    {
        view = default;
        content = default;
        if (!Viewport.Alive() || !Content.Alive()) return false;
        view = Viewport.Box;
        content = BoundsInViewport(Content);
        return true;
    }

    Rect BoundsInViewport(RectNode part)
    {
        var low = part.Box.Min;
        var high = part.Box.Max;
        var a = Viewport!.ToLocal(part.ToWorld(new(low, 0)));
        var b = Viewport.ToLocal(part.ToWorld(new(high, 0)));
        return Rect.Between(new(a.X, a.Y), new(b.X, b.Y));
    }

    void IDragBegin.DragBegin(PointerEvent e) => start = Offset;

    void IDrag.Drag(PointerEvent e)
    {
        var distance = (e.Position - e.PressPosition) / new Vector2(Viewport!.WorldScale.X, Viewport.WorldScale.Y);
        Offset = start + (Horizontal ? -distance.X : distance.Y);
    }

    void IWheel.Wheel(PointerEvent e) => Offset -= (e.Wheel.Y != 0 ? e.Wheel.Y : -e.Wheel.X) * Grid.Step;

    protected override void TurnedOn() => Layout.Enter(this);
    protected override void TurnedOff() => Layout.Leave(this);

    // The content may have shrunk since the offset was set.
    void ClampOffset() => ScrollTo(Offset);

    void IAfterLayout.AfterLayout()
    {
        if (!Measure(out var view, out var content)) return;
        ClampOffset();
        var (visibleLength, contentLength) = Horizontal ? (view.Size.X, content.Size.X) : (view.Size.Y, content.Size.Y);
        var overflows = contentLength > visibleLength + 0.5f;
        if (bar == null && overflows) bar = ScrollBar.Make(Viewport!, Horizontal);
        bar?.Show(overflows, visibleLength / Math.Max(contentLength, 1), overflows ? Offset / (contentLength - visibleLength) : 0);
    }
}
