using System.Numerics;

namespace Tovix.Platform;

/// <summary>Text on a plane in the scene: centred on its object, read by whoever looks along its +Z, and from behind in mirror writing.</summary>
public sealed class TextRenderer : Renderer
{
    const int LinePx = 64;   // sharp as long as a line is not taller than that on the screen
    // Long texts are rasterized at a lower resolution to stay within these limits; the longest are also cut.
    const int MaxCharacters = 2000;
    const float MaxSidePx = 16000;
    const float MaxAreaPx = 4_000_000;

    static readonly Mesh quad = Shapes.Quad();
    string text = "";
    float size = 0.1f;
    Vector4 color = Vector4.One;
    Texture? picture;   // of the text; none until it is needed, or when there is nothing to read
    int fontSizePx;     // at which the texture was rasterized

    public TextRenderer() => Materials = [new Material("Tovix/Picture", "text")];

    [Template] public string Text { get => text; set { if (text != value) { (text, picture) = (value, null); Touch(); } } }
    /// <summary>The height of the letters in metres; lines stand 1.2 times as far apart.</summary>
    [Template] public float Size { get => size; set { if (size != value) { size = value; Touch(); } } }
    [Template] public Vector4 Color { get => color; set { if (color != value) { color = value; Touch(); } } }

    /// <summary>Width and height in metres on its plane, before its object stretches it; zero when there is nothing to read.</summary>
    public Vector2 Extent
    {
        get
        {
            if (string.IsNullOrWhiteSpace(text)) return Vector2.Zero;
            picture ??= Paint();
            return new Vector2(picture.Width, picture.Height) * size / fontSizePx;
        }
    }

    public override Bounds WorldBounds => string.IsNullOrWhiteSpace(text) ? Bounds.Empty : quad.Bounds.Transformed(QuadToWorld);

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
        if (string.IsNullOrWhiteSpace(text)) return;
        var quadToWorld = QuadToWorld;
        Overrides.Set("_MainTex", picture);
        Overrides.Set("_Color", color);
        Collect(quad, quadToWorld, level: 0, mirrored: false, to);
    }

    Texture Paint()
    {
        var visible = text[..Math.Min(text.Length, MaxCharacters)];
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
