/*
 * Composites layers one after another onto a picture that starts fully transparent. Draw chooses
 * the route by mode number: modes in the first table go through a Skia canvas, the others through
 * a per-pixel loop that calls a function from the second table. Both routes start from the picture
 * that the previous Draw left and store the new one in Result, so the order of calls decides the
 * outcome.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;
using Tovix.Platform;

namespace Tovix.Tests;

/// <summary>Blends layers with Skia, and with a plain loop for the modes that Skia lacks.</summary>
sealed class ReferenceBlender(int width, int height)
{
    static readonly Dictionary<int, SKBlendMode> skiaModes = new()
    {
        [0] = SKBlendMode.SrcOver,
        [1] = SKBlendMode.Darken,
        [2] = SKBlendMode.Multiply,
        [3] = SKBlendMode.ColorBurn,
        [6] = SKBlendMode.Lighten,
        [7] = SKBlendMode.Screen,
        [8] = SKBlendMode.ColorDodge,
        [11] = SKBlendMode.Overlay,
        [12] = SKBlendMode.SoftLight,
        [13] = SKBlendMode.HardLight,
        [18] = SKBlendMode.Difference,
        [19] = SKBlendMode.Exclusion,
        [22] = SKBlendMode.Hue,
        [23] = SKBlendMode.Saturation,
        [24] = SKBlendMode.Color,
        [25] = SKBlendMode.Luminosity,
        [99] = SKBlendMode.SrcOver,   // an unknown mode
    };

    // Functions of the backdrop and the source, with channels from 0 to 255.
    static readonly Dictionary<int, Func<Vector3, Vector3, Vector3>> plainModes = new()
    {
        [4] = PerChannel(static (b, s) => b + s - 255),
        [5] = static (b, s) => Luminosity(s) < Luminosity(b) ? s : b,
        [9] = PerChannel(static (b, s) => b + s),
        [10] = static (b, s) => Luminosity(s) > Luminosity(b) ? s : b,
        [14] = PerChannel(static (b, s) => s < 128 ? 255 - Divide(255 - b, 2 * s) : Divide(b, 2 * (255 - s))),
        [15] = PerChannel(static (b, s) => b + 2 * s - 255),
        [16] = PerChannel(static (b, s) => s < 128 ? Math.Min(b, 2 * s) : Math.Max(b, 2 * s - 255)),
        [17] = PerChannel(static (b, s) => b + s >= 255 ? 255 : 0),
        [20] = PerChannel(static (b, s) => b - s),
        [21] = PerChannel(Divide),
    };

    /// <summary>The picture so far: premultiplied colours, bottom row first.</summary>
    public Vector4[] Result { get; private set; } = new Vector4[width * height];

    public void Draw(Pixels source, int mode = 0, float opacity = 1)
    {
        // A mode that is in neither table makes the lookup in plainModes throw, so a new mode
        // needs an entry in one of them.
        if (skiaModes.TryGetValue(mode, out var skiaMode)) DrawBySkia(source, skiaMode, opacity);
        else DrawByLoop(source, plainModes[mode], opacity);
    }

    void DrawBySkia(Pixels source, SKBlendMode mode, float opacity)
    {
        using var bitmap = new SKBitmap(new SKImageInfo(width, height, SKColorType.RgbaF32, SKAlphaType.Premul));
        // Four premultiplied floats per pixel match the layout of Vector4, so the picture goes in
        // and out without being rounded to bytes.
        Result.CopyTo(MemoryMarshal.Cast<byte, Vector4>(bitmap.GetPixelSpan()));
        using var canvas = new SKCanvas(bitmap);
        using var image = SKImage.FromPixelCopy(new(width, height, SKColorType.Rgba8888, SKAlphaType.Unpremul), source.Bytes);
        using var paint = new SKPaint { BlendMode = mode, ColorF = new(1, 1, 1, opacity) };
        canvas.DrawImage(image, 0, 0, SKSamplingOptions.Default, paint);
        // ToArray must copy the pixels before the bitmap is disposed. Result becomes a new array
        // here, while the loop changes the existing one in place.
        Result = MemoryMarshal.Cast<byte, Vector4>(bitmap.GetPixelSpan()).ToArray();
    }

    void DrawByLoop(Pixels source, Func<Vector3, Vector3, Vector3> blend, float opacity)
    {
        for (var i = 0; i < Result.Length; i++)
        {
            var below = Result[i];
            var above = source[i % width, i / width];
            // The blend functions take colours without alpha: a premultiplied 0.25 at alpha 0.5
            // becomes 0.5. The check avoids 0 / 0 where nothing has been drawn.
            var belowColor = below.W > 0 ? below.AsVector3() / below.W : Vector3.Zero;
            // Rounding to whole steps makes thresholds such as s < 128 and b + s >= 255 compare
            // exact values.
            var blended = blend(Vector3.Round(belowColor * 255), Vector3.Round(above.AsVector3() * 255)) / 255;
            // The blend counts only as far as the backdrop is opaque; over alpha 0 the source
            // keeps its own colour.
            var color = new Vector4(Vector3.Lerp(above.AsVector3(), blended, below.W), 1);
            Result[i] = Vector4.Lerp(below, color, above.W * opacity);
        }
    }

    /// <summary>
    /// The clamp lets the functions leave the range: 200 + 100 becomes 255, and 50 - 80 becomes 0.
    /// </summary>
    static Func<Vector3, Vector3, Vector3> PerChannel(Func<float, float, float> blend) =>
        (b, s) => Vector3.Clamp(new(blend(b.X, s.X), blend(b.Y, s.Y), blend(b.Z, s.Z)), Vector3.Zero, new(255));

    /// <summary>
    /// Zero comes first because 0 / 0 would give NaN; any positive value divided by 0 is infinite
    /// and ends at 255.
    /// </summary>
    static float Divide(float value, float by) => value == 0 ? 0 : Math.Min(255, 255 * value / by);
    static float Luminosity(Vector3 color) => Vector3.Dot(color, new(30, 59, 11));
}
