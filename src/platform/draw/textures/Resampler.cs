/*
 * Computes the filter weights once for each output column and row, then resizes strips of output
 * rows in parallel. Each strip filters the source rows it needs horizontally into its own buffer,
 * then combines those vertically into the target. Strips share the weights, which they only read,
 * and write disjoint rows.
 */
using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Resizes an image with a triangle filter whose radius is one pixel of the coarser grid, so thin lines survive downscaling.
/// </summary>
static class Resampler
{
    // The intermediate rows of a whole photograph would take gigabytes.
    const int RowsPerStrip = 32;

    /// <summary>
    /// Weights apply to consecutive source pixels from First on, and sum to 1.
    /// </summary>
    readonly record struct Tap(int First, float[] Weights);

    public static void Run(Pixels from, Pixels to)
    {
        var horizontal = Taps(from.Width, to.Width);
        var vertical = Taps(from.Height, to.Height);
        // Rounds up so that a partial strip counts: 70 rows give 3 strips, the last with 6.
        Parallel.For(0, (to.Height + RowsPerStrip - 1) / RowsPerStrip, strip =>
        {
            var top = strip * RowsPerStrip;
            Resize(from, to, horizontal, vertical.AsSpan(top, Math.Min(RowsPerStrip, to.Height - top)), top);
        });
    }

    static void Resize(Pixels from, Pixels to, Tap[] horizontal, ReadOnlySpan<Tap> vertical, int top)
    {
        var first = vertical[0].First;
        // Tap ranges never move backwards from row to row, so the first and last taps bound the
        // source rows needed.
        var intermediate = new Vector4[(vertical[^1].First + vertical[^1].Weights.Length - first) * to.Width];
        for (var i = 0; i < intermediate.Length; i++)
        {
            var sum = Vector4.Zero;
            var (x, y) = (i % to.Width, first + i / to.Width);
            var tap = horizontal[x];
            for (var k = 0; k < tap.Weights.Length; k++) sum += Premultiplied(from[tap.First + k, y]) * tap.Weights[k];
            intermediate[i] = sum;
        }
        for (var row = 0; row < vertical.Length; row++)
        {
            var tap = vertical[row];
            for (var x = 0; x < to.Width; x++)
            {
                var sum = Vector4.Zero;
                for (var k = 0; k < tap.Weights.Length; k++) sum += intermediate[(tap.First - first + k) * to.Width + x] * tap.Weights[k];
                // Back to straight alpha; zero alpha would divide by zero.
                to[x, top + row] = sum.W > 0 ? new Vector4(sum.X / sum.W, sum.Y / sum.W, sum.Z / sum.W, sum.W) : Vector4.Zero;
            }
        }
    }

    // Premultiplying keeps the colour of transparent pixels from bleeding into their neighbours.
    static Vector4 Premultiplied(Vector4 c) => new(c.X * c.W, c.Y * c.W, c.Z * c.W, c.W);

    static Tap[] Taps(int from, int to)
    {
        var step = (float)from / to;
        var radius = Math.Max(step, 1);
        var taps = new Tap[to];
        for (var i = 0; i < to; i++)
        {
            // Pixel centres lie at half units. From 4 to 2 pixels, output 0 has centre 0.5 and
            // radius 2, so it takes pixels 0 to 2.
            var center = (i + 0.5f) * step - 0.5f;
            var first = Math.Max(0, (int)MathF.Ceiling(center - radius));
            var last = Math.Min(from - 1, (int)MathF.Floor(center + radius));
            var weights = new float[last - first + 1];
            for (var k = 0; k < weights.Length; k++) weights[k] = Math.Max(0, 1 - Math.Abs(first + k - center) / radius);
            // Normalizing keeps brightness even where the image edge cuts the triangle: 0.75,
            // 0.75, 0.25 become 3/7, 3/7, 1/7.
            var sum = weights.Sum();
            for (var k = 0; k < weights.Length; k++) weights[k] /= sum;
            taps[i] = new(first, weights);
        }
        return taps;
    }
}
