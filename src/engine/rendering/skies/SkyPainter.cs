using System.Numerics;
using System.Runtime.CompilerServices;
using Tovix.Platform;
using static Tovix3.Skies.JitOptions;

namespace Tovix3.Skies;

/// <summary>Composites the layers of a sky into an equirectangular image: +Z in the centre, +X to its right, bottom row first.</summary>
public static class SkyPainter
{
    const float FlatGroundElevation = -4;   // degrees; below this the land is flat and needs no antialiasing

    // Sample offsets within a pixel. Two are enough for edges, because still pictures show the horizon band there.
    static readonly (float X, float Y)[] twoSamples = [(0.25f, 0.25f), (0.75f, 0.75f)];
    internal static readonly (float X, float Y)[] OneSample = [(0.5f, 0.5f)];
    static readonly (float X, float Y)[] noSamples = [];

    /// <summary>Width and height must be even.</summary>
    public static Pixels Paint(SkyDesign sky, int width, int height)
    {
        var (soft, crisp) = SkyLayers.Of(sky, width / 2);
        var behind = new HalfSizeImage(width / 2, height / 2);
        var lowest = crisp.Length == 0 ? -90 : -1;   // below the horizon the background is hidden by land or a room
        if (soft.Length > 0)
            Parallel.For(0, height / 2, y =>
            {
                if (ElevationOf(y + 1, height / 2) > lowest) PaintRow(soft, OneSample, null, behind.Row(y), y, height / 2);
            });

        var image = new Vector3[width * height];
        var top = crisp.Select(l => l.Top).Append(-90).Max();
        Parallel.For(0, height, y =>
        {
            var samples = ElevationOf(y, height) > top
                ? noSamples
                : sky.Room == null && ElevationOf(y, height) < FlatGroundElevation ? OneSample : twoSamples;
            var row = image.AsSpan(y * width, width);
            PaintRow(crisp, samples, behind, row, y, height);
            ToDisplay(row);
        });
        return Sharpened(image, width, height);
    }

    static float ElevationOf(float y, int height) => (y / height - 0.5f) * 180;

    /// <summary>Paints one row in linear space. With no samples it only copies the background.</summary>
    [MethodImpl(Hot)]
    static void PaintRow(ISkyLayer[] layers, (float X, float Y)[] samples, HalfSizeImage? background, Span<Vector3> row, int y, int height)
    {
        for (var x = 0; x < row.Length; x++)
        {
            var behind = background == null ? default : background.SampleUpscaled(x, y);
            var sum = samples.Length == 0 ? behind : default;
            foreach (var sample in samples)
            {
                var ray = ViewRay.Toward(((x + sample.X) / row.Length - 0.5f) * 360, ElevationOf(y + sample.Y, height));
                sum += SkyLayers.Composite(layers, behind, ray) / samples.Length;
            }
            row[x] = sum;
        }
    }

    [MethodImpl(Hot)]
    static void ToDisplay(Span<Vector3> row)
    {
        foreach (ref var color in row) color = ColorSpace.ToDisplay(color);
    }

    /// <summary>Pre-sharpens the image to compensate for the blur of the sky shader's cubic B-spline filter.</summary>
    [MethodImpl(Hot)]
    static Pixels Sharpened(Vector3[] image, int width, int height)
    {
        var pixels = new uint[width * height];
        Parallel.For(0, height, [MethodImpl(Hot)] (y) =>
        {
            var rows = (Up: Math.Min(y + 1, height - 1) * width, Here: y * width, Down: Math.Max(y - 1, 0) * width);
            for (var x = 0; x < width; x++)
            {
                int left = (x + width - 1) % width, right = (x + 1) % width;
                var up = Row(image, rows.Up, left, x, right);
                var here = Row(image, rows.Here, left, x, right);
                var down = Row(image, rows.Down, left, x, right);
                var blurred = (up.Blurred + 4 * here.Blurred + down.Blurred) / 6;
                var sharp = Vector3.Clamp(2 * image[rows.Here + x] - blurred,   // clamped to avoid ringing
                    Vector3.Min(up.Min, Vector3.Min(here.Min, down.Min)), Vector3.Max(up.Max, Vector3.Max(here.Max, down.Max)));
                pixels[rows.Here + x] = SharedExponent.Pack(sharp);
            }
        });
        return new(width, height, pixels);
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static (Vector3 Blurred, Vector3 Min, Vector3 Max) Row(Vector3[] image, int row, int left, int x, int right)
    {
        Vector3 a = image[row + left], b = image[row + x], c = image[row + right];
        return ((a + 4 * b + c) / 6, Vector3.Min(a, Vector3.Min(b, c)), Vector3.Max(a, Vector3.Max(b, c)));
    }
}
