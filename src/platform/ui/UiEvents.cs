using System.Numerics;

namespace Tovix.Platform;

/// <summary>Gives pointer and keys to the interface.</summary>
public static class UiEvents
{
    /// <summary>Everything under a pixel of the window that takes presses, topmost first.</summary>
    public static void HitAll(Vector2 pixel, List<RectNode> into)
    {
        into.Clear();
        for (var i = Canvas.All.Count - 1; i >= 0; i--)
        {
            var graphics = Canvas.All[i].Graphics;
            for (var k = graphics.Count - 1; k >= 0; k--)
                if (graphics[k].Showing.Clip.Contains(pixel) && graphics[k].Hits(pixel)) into.Add(graphics[k].Node);
        }
    }

    internal static void Deliver()
    {
        if (Window.IsOpen) Canvas.Follow(Window.SizePx);
    }
}
