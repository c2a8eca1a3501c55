using System.Numerics;
using SkiaSharp;

namespace Tovix.Platform;

/// <summary>A plain area, or a picture tinted by <see cref="Graphic.Color"/>.</summary>
public class Image : Graphic
{
    [Template]
    public Texture? Texture
    {
        get;
        set
        {
            if (field == value) return;
            // Pictures of cameras are laid by the graphics card, between what is painted.
            if (field is RenderTexture || value is RenderTexture) Canvas.PlacesVersion = Changes.Next();
            field = value;
            Redraw();
        }
    }

    /// <summary>The part of the texture that is shown, 0 to 1 from its lower left; null: all.</summary>
    [Template] public Rect? Region { get; set { if (field != value) { field = value; Redraw(); } } }

    /// <summary>The radius of the corners in units. A rounded face that takes presses also has a fine line inside its edge.</summary>
    [Template] public float Corner { get; set { if (field != value) { field = value; Redraw(); } } }

    /// <summary>White laid over the face by the control that it belongs to, until somebody gives it another colour.</summary>
    internal float Veil { get; set { if (field != value) { field = value; Redraw(); } } }

    /// <summary>The violet ring round a face that is being edited.</summary>
    internal bool Ring { get; set { if (field != value) { field = value; Redraw(); } } }

    internal override long Version => Texture == null ? base.Version : Math.Max(base.Version, Texture.Version);
    internal override bool Blank => Color.W <= 0 && Veil <= 0 && !Ring;

    /// <summary>One unit for each pixel of what is shown of the texture.</summary>
    public void NativeSize()
    {
        if (Texture != null) Node.Size = new Vector2(Texture.Width, Texture.Height) * (Region?.Size ?? Vector2.One);
    }

    private protected override void Recoloured() => Veil = 0;

    public override void Paint(SKCanvas c, SKRect box)
    {
        if (Texture == null) Brush.Face(c, box, Corner, Color);
        else PaintTexture(c, box, Texture);
        if (Corner > 0 && HitTarget && Texture == null) Brush.Outline(c, box, Corner, Look.Line, 1 / Brush.ScaleOf(c));
        if (Veil > 0) Brush.Face(c, box, Corner, new(1, 1, 1, Veil));
        if (Ring) Brush.Outline(c, box, Corner, Look.Violet, 2 / Brush.ScaleOf(c));
    }

    void PaintTexture(SKCanvas c, SKRect box, Texture texture)
    {
        if (Pictures.Of(texture) is not { } picture) return;
        var part = Region ?? new(0, 0, 1, 1);
        var from = new SKRect(part.Min.X * picture.Width, (1 - part.Max.Y) * picture.Height, part.Max.X * picture.Width, (1 - part.Min.Y) * picture.Height);
        if (Corner > 0) c.ClipRoundRect(new(box, Corner), antialias: true);
        Brush.Picture(c, picture, from, box, Color);
    }
}
