using System.Numerics;

namespace Tovix.Platform;

/// <summary>A graphic's place on the sheets, now and when it was last painted. All in pixels of the window.</summary>
sealed class Showing
{
    /// <summary>How far a graphic may paint over its box.</summary>
    public const float Edge = 2;

    public Rect Box { get; private set; }
    /// <summary>What the viewports round it leave free.</summary>
    public Rect Clip { get; private set; }
    /// <summary>Where it can be seen.</summary>
    public Rect Seen { get; private set; }
    /// <summary>Null for a picture that is a layer of its own.</summary>
    public Sheet? Sheet { get; private set; }
    /// <summary>The arrangement that met it last.</summary>
    public long Walk { get; private set; }

    public Rect PaintedBox { get; private set; }
    public Rect PaintedSeen { get; private set; }
    public Sheet? PaintedSheet { get; private set; }
    /// <summary>-1: not painted.</summary>
    public int PaintedOrder { get; private set; } = -1;
    public long PaintedVersion { get; set; }

    public void Move(Rect box, Rect clip)
    {
        (Box, Clip) = (box, clip);
        Seen = new Rect(box.Min - new Vector2(Edge), box.Size + new Vector2(2 * Edge)).Intersect(clip);
    }

    public void Next(long walk, Sheet? sheet) => (Walk, Sheet) = (walk, sheet);
    public void Painted(int order) => (PaintedBox, PaintedSeen, PaintedSheet, PaintedOrder) = (Box, Seen, Sheet, order);
    public void Forget() => (PaintedOrder, PaintedSheet, Sheet) = (-1, null, null);
}
