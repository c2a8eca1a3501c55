using System.Numerics;

namespace Tovix.Platform;

/// <summary>The fine bar over the content's edge. It takes no presses.</summary>
sealed class ScrollBar : Component
{
    const float Thick = 4, Inset = 0, Shortest = 40;
    [Template] bool horizontal;

    public static ScrollBar Make(RectNode viewport, bool horizontal)
    {
        var node = viewport.New("scroll bar");
        node.Add<Image>(i => { i.Color = new(1, 1, 1, 0.3f); i.Corner = Thick / 2; });
        return node.Add<ScrollBar>(b => b.horizontal = horizontal);
    }

    public void Show(bool needed, float length, float at)
    {
        Object.Active = needed;
        if (!needed) return;
        var node = (RectNode)Transform;
        if (node.Parent is RectNode view) length = Math.Min(1, Math.Max(length, Shortest / Math.Max(1, horizontal ? view.Size.X : view.Size.Y)));
        var low = at * (1 - length);
        // A column's bar begins at the top.
        node.AnchorMin = horizontal ? new(low, 0) : new(1, 1 - low - length);
        node.AnchorMax = horizontal ? new(low + length, 0) : new(1, 1 - low);
        node.Pivot = horizontal ? Vector2.Zero : new(1, 0);
        node.SizeDelta = horizontal ? new(0, Thick) : new(Thick, 0);
        node.Anchored = horizontal ? new(0, Inset) : new(-Inset, 0);
    }
}
