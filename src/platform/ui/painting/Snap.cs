using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// The offsets that snap a node's lower left and upper right corners to whole pixels for painting; the layout stays exact.
/// Fixed-size nodes have their size rounded and children follow the edges they are anchored to, so that equal cells in a row
/// are painted identically.
/// </summary>
readonly record struct Snap(Vector2 Low, Vector2 High)
{
    /// <summary>The offsets that a child inherits through its anchors.</summary>
    public Snap For(RectNode node) => new(Low + (High - Low) * node.AnchorMin, Low + (High - Low) * node.AnchorMax);

    public Rect Apply(Rect box) => new(box.Min + Low, box.Size + High - Low);

    public Snap RoundToPixels(RectNode node, Rect box)
    {
        if (node.LocalToWorld is not { M12: 0, M21: 0 }) return default;
        var low = Round(box.Min + Low);
        var high = Round(box.Max + High);
        var size = Vector2.Max(Round(box.Size), Vector2.Min(box.Size, Vector2.One));
        if (node.AnchorMin.X == node.AnchorMax.X) high.X = low.X + size.X;
        if (node.AnchorMin.Y == node.AnchorMax.Y) high.Y = low.Y + size.Y;
        return new(low - box.Min, high - box.Max);
    }

    static Vector2 Round(Vector2 v) => new(MathF.Floor(v.X + 0.5f), MathF.Floor(v.Y + 0.5f));
}
