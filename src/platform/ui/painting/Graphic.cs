using System.Numerics;
using SkiaSharp;

namespace Tovix.Platform;

/// <summary>Something seen in an interface: it paints into the box of its object.</summary>
public abstract class Graphic : Component
{
    long version = Changes.Next();
    bool blank;

    /// <summary>Tints what is painted.</summary>
    [Template]
    public Vector4 Color
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            Recoloured();
            Redraw();
        }
    } = Vector4.One;

    /// <summary>Takes presses, for itself or for what stands above it.</summary>
    [Template] public bool HitTarget { get; set; }

    public RectNode Node => (RectNode)Transform;

    /// <summary>Paints into the box: units, from its upper left corner, y down.</summary>
    public abstract void Paint(SKCanvas c, SKRect box);

    /// <summary>What it shows has changed.</summary>
    public void Redraw()
    {
        version = Changes.Next();
        if (blank == Blank) return;
        blank = !blank;
        Canvas.PlacesVersion = version;
    }

    /// <summary>The change number of the last change of what it shows.</summary>
    internal virtual long Version => version;

    /// <summary>Nothing of it is seen.</summary>
    internal virtual bool Blank => Color.W <= 0;

    /// <summary>Where it stands on its canvas's sheets; kept by <see cref="Canvas"/>.</summary>
    internal Showing Showing { get; } = new();

    internal virtual bool Hits(Vector2 pixel) => HitTarget && Node.Holds(pixel);

    private protected virtual void Recoloured() { }

    protected override void TurnedOn()
    {
        blank = Blank;
        Canvas.PlacesVersion = Changes.Next();
    }

    protected override void TurnedOff() => Canvas.PlacesVersion = Changes.Next();
}
