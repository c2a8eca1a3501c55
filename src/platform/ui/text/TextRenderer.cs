using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Draws text on a quad centred on its object. It reads correctly when viewed along the local +Z and mirrored from behind.
/// </summary>
public sealed class TextRenderer : Renderer
{
    const int LinePx = 64;   // the font size for rasterizing; larger text on screen looks soft
    // Long texts are rasterized at a lower resolution to stay within these limits; the longest are also cut.
    const int MaxCharacters = 2000;
    const float MaxSidePx = 16000;
    const float MaxAreaPx = 4_000_000;

    static readonly Mesh quad = Shapes.Quad();
    Texture? texture;   // created on demand; null for blank text
    int fontSizePx;     // at which the texture was rasterized

    public TextRenderer() => Materials = [new Material("Tovix/Picture", "text")];

    [Template]
    public string Text
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            texture = null;
            Touch();
        }
    } = "";

    /// <summary>The font size in metres. The line spacing is 1.2 times as large.</summary>
    [Template] public float Size { get; set => SetField(ref field, value); } = 0.1f;
    [Template] public Vector4 Color { get; set => SetField(ref field, value); } = Vector4.One;

    /// <summary>The width and height in metres, before the object's scale; zero for blank text.</summary>
    public Vector2 Extent
    {
        get
        {
            if (string.IsNullOrWhiteSpace(Text)) return Vector2.Zero;
            texture ??= Rasterize();
            return new Vector2(texture.Width, texture.Height) * Size / fontSizePx;
        }
    }

    public override Bounds WorldBounds => string.IsNullOrWhiteSpace(Text) ? Bounds.Empty : quad.Bounds.Transformed(QuadToWorld);

    Matrix4x4 QuadToWorld
    {
        get
        {
            var extent = Extent;
            return Matrix4x4.CreateScale(extent.X, extent.Y, 1) * Transform.LocalToWorld;
        }
    }

    internal override void Collect(in ViewPoint from, List<DrawItem> to)
    {
        if (string.IsNullOrWhiteSpace(Text)) return;
        var quadToWorld = QuadToWorld;
        Overrides.Set("_MainTex", texture);
        Overrides.Set("_Color", Color);
        Collect(quad, quadToWorld, level: 0, mirrored: false, to);
    }

    Texture Rasterize()
    {
        var visible = Text[..Math.Min(Text.Length, MaxCharacters)];
        fontSizePx = FontSizeToFit(visible);
        var result = TextPainter.ToTexture(visible, fontSizePx, Vector4.One);
        result.Wrap = Wrap.Clamp;
        return result;
    }

    static int FontSizeToFit(string text)
    {
        var width = TextPainter.Width(text, LinePx);
        var height = (text.AsSpan().Count('\n') + 1) * TextBlock.LineHeight * LinePx;
        var scale = Math.Min(MaxSidePx / Math.Max(width, height), MathF.Sqrt(MaxAreaPx / (width * height)));
        return (int)Math.Clamp(LinePx * scale, 1, LinePx);
    }
}
