using System.Numerics;
using SkiaSharp;

namespace Tovix.Platform;

/// <summary>A visible UI component that paints into its node's rectangle.</summary>
public abstract class Graphic : Component
{
    long version = Changes.Next();
    bool blank;

    /// <summary>The tint applied to everything that is painted.</summary>
    [Template]
    public Vector4 Color
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            ColorChanged();
            Redraw();
        }
    } = Vector4.One;

    /// <summary>Whether it receives pointer events, which then bubble up to its ancestors.</summary>
    [Template] public bool HitTarget { get; set; }

    public RectNode Node => (RectNode)Transform;

    /// <summary>Paints into the box, which is in canvas units with the origin at the upper left and Y down.</summary>
    public abstract void Paint(SKCanvas c, SKRect box);

    /// <summary>Marks the graphic for repainting.</summary>
    public void Redraw()
    {
        version = Changes.Next();
        if (blank == Blank) return;
        blank = !blank;
        InvalidatePlacement();
    }

    /// <summary>Sets the backing field of a property that affects the appearance, and repaints if the value differs.</summary>
    protected void SetAndRedraw<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        field = value;
        Redraw();
    }

    /// <summary>The version of the latest change to its appearance.</summary>
    internal virtual long Version => version;

    /// <summary>The pixels of the window in which it may look different than in an earlier version.</summary>
    internal virtual Rect ChangeSince(long version) => Placement.Visible;

    /// <summary>True if it paints nothing.</summary>
    internal virtual bool Blank => Color.W <= 0;

    /// <summary>How far it may paint outside its box, in pixels.</summary>
    protected internal virtual float Bleed => 2;

    /// <summary>Its position on the canvas's sheets, maintained by <see cref="Canvas"/>.</summary>
    internal Placement Placement { get; } = new();

    internal virtual bool Hits(Vector2 pixel) => HitTarget && Node.ContainsPixel(pixel);

    private protected virtual void ColorChanged() { }

    // A graphic has no object yet while its initializer runs.
    private protected void InvalidatePlacement() => Canvas.InvalidatePlacement(Object?.Transform);

    protected override void TurnedOn()
    {
        blank = Blank;
        InvalidatePlacement();
    }

    protected override void TurnedOff() => InvalidatePlacement();
}
