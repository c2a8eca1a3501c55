using System.Numerics;

namespace Tovix.Platform;

/// <summary>A graphic's position on the sheets, both current and as last painted, in window pixels.</summary>
sealed class Placement
{
    public Rect Box { get; private set; }
    /// <summary>The intersection of all clipping ancestors.</summary>
    public Rect Clip { get; private set; }
    /// <summary>The box plus the bleed, clipped.</summary>
    public Rect Visible { get; private set; }
    /// <summary>Null for an image that is a separate layer.</summary>
    public Sheet? Sheet { get; private set; }
    /// <summary>The number of the latest arrangement pass that included it.</summary>
    public long Pass { get; private set; }

    public Rect PaintedBox { get; private set; }
    public Rect PaintedVisible { get; private set; }
    public Sheet? PaintedSheet { get; private set; }
    /// <summary>The index in painting order, or -1 if it has not been painted.</summary>
    public int PaintedOrder { get; private set; } = -1;
    public long PaintedVersion { get; set; }

    public void Move(Rect box, Rect clip, float bleed)
    {
        Box = box;
        Clip = clip;
        Visible = new Rect(box.Min - new Vector2(bleed), box.Size + new Vector2(2 * bleed)).Intersect(clip);
    }

    public void Next(long pass, Sheet? sheet)
    {
        Pass = pass;
        Sheet = sheet;
    }

    public void MarkPainted(int order)
    {
        PaintedBox = Box;
        PaintedVisible = Visible;
        PaintedSheet = Sheet;
        PaintedOrder = order;
    }

    public void Reset()
    {
        PaintedOrder = -1;
        PaintedSheet = null;
        Sheet = null;
    }
}
