/*
 * Places a bar through anchors that are fractions of the viewport, so its size follows the
 * viewport; ScrollView makes it at the first overflow and calls Show after layout.
 */
using System.Numerics;

namespace Tovix.Platform;

/// <summary>The thin scroll position indicator at the edge of a viewport. It is not interactive.</summary>
sealed class ScrollBar : Component
{
    const float Thickness = 4;
    const float MinLength = 40;
    [Template] bool horizontal;

    public static ScrollBar Make(RectNode viewport, bool horizontal)
    {
        var node = viewport.New("scroll bar");
        node.AddImage(new(1, 1, 1, 0.3f), Thickness / 2);
        return node.Add<ScrollBar>(b => b.horizontal = horizontal);
    }

    public void Show(bool needed, float length, float at)
    {
        Object.Active = needed;
        if (!needed) return;
        var node = (RectNode)Transform;
        // Keeps the bar at least MinLength long: in a 200-unit view, 0.1 becomes 40 / 200 = 0.2.
        // The outer Min stops it from outgrowing a tiny view.
        if (node.Parent is RectNode view)
            length = Math.Min(1, Math.Max(length, MinLength / Math.Max(1, horizontal ? view.Size.X : view.Size.Y)));
        // Spreads at, from 0 to 1, over the space the bar leaves free: length 0.2 and at 0.5 span
        // 0.4 to 0.6.
        var low = at * (1 - length);
        // A vertical bar starts at the top.
        node.AnchorMin = horizontal ? new(low, 0) : new(1, 1 - low - length);
        node.AnchorMax = horizontal ? new(low + length, 0) : new(1, 1 - low);
        node.Pivot = horizontal ? Vector2.Zero : new(1, 0);
        node.SizeDelta = horizontal ? new(0, Thickness) : new(Thickness, 0);
        node.Anchored = Vector2.Zero;
    }
}
