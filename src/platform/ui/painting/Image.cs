using System.Numerics;
using SkiaSharp;

namespace Tovix.Platform;

/// <summary>A solid rectangle, or a texture tinted by <see cref="Graphic.Color"/>.</summary>
public class Image : Graphic
{
    [Template]
    public Texture? Texture
    {
        get;
        set
        {
            if (field == value) return;
            // A render texture is composited on the GPU as a separate layer, so the layers must be rebuilt.
            if (field is RenderTexture || value is RenderTexture) InvalidatePlacement();
            field = value;
            Redraw();
        }
    }

    /// <summary>The visible part of the texture in UV coordinates, or null for all of it.</summary>
    [Template] public Rect? Region { get; set => SetAndRedraw(ref field, value); }

    /// <summary>The corner radius in canvas units. A rounded, untextured hit target also gets a thin inner outline.</summary>
    [Template] public float Corner { get; set => SetAndRedraw(ref field, value); }

    /// <summary>The opacity of the white hover or press highlight. Changing the colour resets it.</summary>
    internal float Highlight { get; set => SetAndRedraw(ref field, value); }

    /// <summary>Whether to draw the violet outline that marks the field being edited.</summary>
    internal bool FocusRing { get; set => SetAndRedraw(ref field, value); }

    internal override long Version => Texture == null ? base.Version : Math.Max(base.Version, Texture.Version);
    internal override Rect ChangeSince(long version) =>
        Texture is RenderTexture texture && texture.Change.Since == version && base.Version <= version && IsOneToOne(texture)
            ? new Rect(Placement.Box.Min + texture.Change.Area.Min, texture.Change.Area.Size).Intersect(Placement.Visible)
            : Placement.Visible;

    /// <summary>Whether each of the texture's pixels fills one of the window.</summary>
    internal bool IsOneToOne(Texture texture) => Region == null && IsUpright
        && Placement.Box.Size == new Vector2(texture.Width, texture.Height) && Placement.Box.Min == Vector2.Round(Placement.Box.Min);

    /// <summary>Whether it is neither turned nor flipped.</summary>
    internal bool IsUpright => Node.LocalToWorld is { M11: > 0, M12: 0, M21: 0, M22: > 0 };

    protected internal override float Bleed => Texture is RenderTexture ? 0 : base.Bleed;
    internal override bool Blank => Color.W <= 0 && Highlight <= 0 && !FocusRing;

    /// <summary>Sizes the node to one canvas unit per pixel of the visible texture region.</summary>
    public void NativeSize()
    {
        if (Texture != null) Node.Size = new Vector2(Texture.Width, Texture.Height) * (Region?.Size ?? Vector2.One);
    }

    private protected override void ColorChanged() => Highlight = 0;

    public override void Paint(SKCanvas c, SKRect box)
    {
        if (Texture == null) Brush.Face(c, box, Corner, Color);
        else PaintTexture(c, box, Texture);
        if (Corner > 0 && HitTarget && Texture == null) Brush.Outline(c, box, Corner, Look.Line, 1 / Brush.ScaleOf(c));
        if (Highlight > 0) Brush.Face(c, box, Corner, new(1, 1, 1, Highlight));
        if (FocusRing) Brush.Outline(c, box, Corner, Look.Violet, 2 / Brush.ScaleOf(c));
    }

    void PaintTexture(SKCanvas c, SKRect box, Texture texture)
    {
        if (Pictures.Of(texture) is not { } picture) return;
        var part = Region ?? new(0, 0, 1, 1);
        var from = new SKRect(
            part.Min.X * picture.Width, (1 - part.Max.Y) * picture.Height, part.Max.X * picture.Width, (1 - part.Min.Y) * picture.Height);
        if (Corner > 0) c.ClipRoundRect(new(box, Corner), antialias: true);
        Brush.Picture(c, picture, from, box, Color);
    }
}
