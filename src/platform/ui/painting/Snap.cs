using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Puts the edges of what is painted on whole pixels; the numbers in the tree stay exact. Equal things come out equal: what
/// has a size of its own is rounded in size, and children follow the edge that they are anchored to, so that the text, the
/// dot and the line of every cell in a row lie alike.
/// </summary>
readonly record struct Snap(Vector2 Low, Vector2 High)
{
    /// <summary>How far the anchors of a child have moved with its parent's edges.</summary>
    public Snap For(RectNode node) => new(Low + (High - Low) * node.AnchorMin, Low + (High - Low) * node.AnchorMax);

    public Rect Apply(Rect box) => new(box.Min + Low, box.Size + High - Low);

    public Snap Whole(RectNode node, Rect box)
    {
        if (node.LocalToWorld is not { M12: 0, M21: 0 }) return default;
        var (low, high) = (Round(box.Min + Low), Round(box.Max + High));
        var size = Vector2.Max(Round(box.Size), Vector2.Min(box.Size, Vector2.One));
        if (node.AnchorMin.X == node.AnchorMax.X) high.X = low.X + size.X;
        if (node.AnchorMin.Y == node.AnchorMax.Y) high.Y = low.Y + size.Y;
        return new(low - box.Min, high - box.Max);
    }

    static Vector2 Round(Vector2 v) => new(MathF.Floor(v.X + 0.5f), MathF.Floor(v.Y + 0.5f));
}
