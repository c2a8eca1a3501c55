using System.Numerics;
using System.Text;
using SkiaSharp;

namespace Tovix.Platform;

/// <summary>Paints laid-out text.</summary>
public static class TextPainter
{
    // The distance from a line's centre to its baseline, as a fraction of the font size. Chosen to centre Chinese characters.
    const float Baseline = 0.38f;

    static readonly SKPaint paint = new() { IsAntialias = true };
    static readonly TextBlock shared = new();

    /// <summary>Loads the fonts. This is slow, so call it on a background thread at startup.</summary>
    public static void LoadFonts() => Fonts.Load();

    /// <summary>The width of the text without wrapping.</summary>
    public static float Width(string text, float size)
    {
        shared.Wrap(text, size, float.MaxValue);
        return shared.Width;
    }

    /// <summary>Renders the text into a transparent texture, for use in the 3D scene.</summary>
    public static Texture ToTexture(string text, float size, Vector4 color) => new(ToPixels(text, size, color), mips: true, name: text);

    public static Pixels ToPixels(string text, float size, Vector4 color)
    {
        shared.Wrap(text, size, float.MaxValue);
        var width = Math.Max(1, (int)MathF.Ceiling(shared.Width) + 2);
        var height = Math.Max(1, (int)MathF.Ceiling(shared.Height));
        using var surface = SKSurface.Create(new SKImageInfo(width, height, SKColorType.Alpha8));
        Paint(surface.Canvas, shared, new(0, 0, width, height), Align.Middle, Vector4.One);
        using var coverage = surface.PeekPixels();
        var alphas = coverage.GetPixelSpan();
        // Transparent pixels get the text colour too, so filtering causes no dark fringe.
        var result = new Pixels(width, height);
        for (var y = 0; y < height; y++)
            for (var x = 0; x < width; x++)
                result[x, height - 1 - y] = color with { W = color.W * alphas[y * width + x] / 255f };
        return result;
    }

    /// <summary>Paints the text centred in the box, without wrapping.</summary>
    public static void Paint(SKCanvas c, string text, float size, SKRect box, Vector4 color)
    {
        shared.Wrap(text, size, float.MaxValue);
        Paint(c, shared, box, Align.Middle, color);
    }

    internal static void Paint(SKCanvas c, TextBlock block, SKRect box, Align align, Vector4 color)
    {
        if (color.W <= 0) return;
        paint.ColorF = Brush.Of(color);
        for (var i = 0; i < block.Lines.Count; i++)
        {
            var line = block.Lines[i];
            var (x, middle) = Place(block, i, box, align);
            PaintLine(c, block, line, x, middle + Baseline * block.Size);
        }
    }

    /// <summary>The left edge and vertical centre of a line, with Y down.</summary>
    internal static (float X, float Middle) Place(TextBlock block, int index, SKRect box, Align align)
    {
        var column = (int)align % 3;
        var row = (int)align / 3;
        var x = box.Left + (box.Width - block.Lines[index].Width) * column / 2;
        var top = box.Top + (box.Height - block.Height) * row / 2;
        return (x, top + (index + 0.5f) * block.Size * TextBlock.LineHeight);
    }

    static void PaintLine(SKCanvas c, TextBlock block, TextBlock.Line line, float x, float y)
    {
        var at = line.Start;
        while (at < line.End)
        {
            var face = GlyphAt(block.Text, at, out _).Face;
            var count = 0;
            for (var end = at; end < line.End && GlyphAt(block.Text, end, out var length).Face == face; end += length) count++;
            using var builder = new SKTextBlobBuilder();
            var run = builder.AllocateHorizontalRun(Fonts.Sized(face, block.Size), count, 0);
            for (var i = 0; i < count; i++)
            {
                run.Glyphs[i] = GlyphAt(block.Text, at, out var length).Id;
                run.Positions[i] = x;
                x += block.Advance(at);
                at += length;
            }
            using var blob = builder.Build();
            if (blob != null) c.DrawText(blob, 0, y, paint);
        }
    }

    static Fonts.Glyph GlyphAt(string text, int at, out int length)
    {
        Rune.DecodeFromUtf16(text.AsSpan(at), out var rune, out length);
        return Fonts.Of(rune.Value);
    }
}
