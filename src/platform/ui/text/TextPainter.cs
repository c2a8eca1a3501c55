using System.Numerics;
using System.Text;
using SkiaSharp;

namespace Tovix.Platform;

/// <summary>Draws laid-out text. Lines are one and a fifth of the type size high.</summary>
public static class TextPainter
{
    // From a line's middle down to its baseline, in parts of the size: the middle of Chinese characters.
    const float Baseline = 0.38f;

    static readonly SKPaint paint = new() { IsAntialias = true };
    static readonly TextBlock shared = new();

    /// <summary>Reads the fonts, which takes a while: for another thread, while the window opens.</summary>
    public static void LoadFonts() => Fonts.Load();

    /// <summary>How wide a text is on one line.</summary>
    public static float Width(string text, float size)
    {
        shared.Lay(text, size, float.MaxValue);
        return shared.Width;
    }

    /// <summary>A clear picture with the text on it, for the 3D scene.</summary>
    public static Texture ToTexture(string text, float size, Vector4 color) => new(ToPixels(text, size, color), mips: true, name: text);

    internal static unsafe Pixels ToPixels(string text, float size, Vector4 color)
    {
        shared.Lay(text, size, float.MaxValue);
        var (width, height) = (Math.Max(1, (int)MathF.Ceiling(shared.Width) + 2), Math.Max(1, (int)MathF.Ceiling(shared.Height)));
        var rows = new byte[width * height * 4];
        fixed (byte* first = rows)
        {
            using var surface = SKSurface.Create(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul), (nint)first, width * 4);
            surface.Canvas.Clear(SKColors.Transparent);
            Paint(surface.Canvas, shared, new(0, 0, width, height), Align.Middle, Vector4.One);
        }
        // White text is its own coverage: any colour may lie under it, so its edges have no dark rim.
        var result = new Pixels(width, height);
        for (var y = 0; y < height; y++)
            for (var x = 0; x < width; x++)
                result[x, height - 1 - y] = color with { W = color.W * rows[(y * width + x) * 4 + 3] / 255f };
        return result;
    }

    /// <summary>One line in the middle of the box.</summary>
    public static void Paint(SKCanvas c, string text, float size, SKRect box, Vector4 color)
    {
        shared.Lay(text, size, float.MaxValue);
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

    /// <summary>Where a line begins, and its middle; y down.</summary>
    internal static (float X, float Middle) Place(TextBlock block, int index, SKRect box, Align align)
    {
        var (column, row) = ((int)align % 3, (int)align / 3);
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
            var (end, count) = (at, 0);
            while (end < line.End && GlyphAt(block.Text, end, out var length).Face == face) (end, count) = (end + length, count + 1);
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
