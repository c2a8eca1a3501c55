/*
 * Draws the fills, outlines and pictures that Image.Paint layers onto a Skia canvas. Each method
 * sets the state it needs on a shared paint just before drawing, so calls can come in any order.
 * Dividing a pixel width by ScaleOf gives Outline a constant thickness on screen.
 */
using System.Numerics;
using SkiaSharp;

namespace Tovix.Platform;

/// <summary>The drawing primitives of the UI. Painting is single-threaded, so the paint objects are shared.</summary>
static class Brush
{
    static readonly SKPaint fill = new() { IsAntialias = true };
    static readonly SKPaint line = new() { IsAntialias = true, IsStroke = true };
    static readonly SKPaint picture = new() { IsAntialias = true };
    static readonly SKSamplingOptions smooth = new(SKFilterMode.Linear, SKMipmapMode.Nearest);

    /// <summary>Pixels per canvas unit under the current transform.</summary>
    public static float ScaleOf(SKCanvas c) => Math.Max(1e-3f, Math.Abs(c.TotalMatrix.ScaleY));

    public static void Face(SKCanvas c, SKRect box, float corner, Vector4 color)
    {
        if (color.W <= 0) return;
        fill.ColorF = Of(color);
        if (corner > 0) c.DrawRoundRect(box, corner, corner, fill);
        else c.DrawRect(box, fill);
    }

    /// <summary>Strokes the inside of the rectangle's edge.</summary>
    public static void Outline(SKCanvas c, SKRect box, float corner, Vector4 color, float width)
    {
        line.ColorF = Of(color);
        line.StrokeWidth = width;
        // Skia centres a stroke on its path, so the path moves in by half the width: width 2 and
        // corner 8 give an inset of 1 and radius 7.
        box.Inflate(-width / 2, -width / 2);
        c.DrawRoundRect(box, Math.Max(0, corner - width / 2), Math.Max(0, corner - width / 2), line);
    }

    public static void Picture(SKCanvas c, SKImage image, SKRect from, SKRect to, Vector4 tint)
    {
        if (tint == Vector4.One)
        {
            c.DrawImage(image, from, to, smooth, null);
            return;
        }
        // Each row of five yields one output channel, so the diagonal multiplies red, green, blue
        // and alpha separately.
        using var tinted = SKColorFilter.CreateColorMatrix(
            [tint.X, 0, 0, 0, 0, 0, tint.Y, 0, 0, 0, 0, 0, tint.Z, 0, 0, 0, 0, 0, tint.W, 0]);
        picture.ColorFilter = tinted;
        c.DrawImage(image, from, to, smooth, picture);
        // The filter is disposed on return, so the shared paint must not keep it.
        picture.ColorFilter = null;
    }

    public static SKColorF Of(Vector4 color) => new(color.X, color.Y, color.Z, color.W);
}
