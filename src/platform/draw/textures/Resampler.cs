using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Resizes an image with a triangle filter whose radius is one pixel of the coarser grid, so thin lines survive downscaling.
/// </summary>
static class Resampler
{
    readonly record struct Tap(int First, float[] Weights);

    public static void Run(Pixels from, Pixels to)
    {
        var horizontal = Taps(from.Width, to.Width);
        var vertical = Taps(from.Height, to.Height);
        var intermediate = new Vector4[from.Height * to.Width];
        Parallel.For(0, from.Height, y =>
        {
            for (var x = 0; x < to.Width; x++)
            {
                var sum = Vector4.Zero;
                var tap = horizontal[x];
                for (var i = 0; i < tap.Weights.Length; i++) sum += Premultiplied(from[tap.First + i, y]) * tap.Weights[i];
                intermediate[y * to.Width + x] = sum;
            }
        });
        Parallel.For(0, to.Height, y =>
        {
            var tap = vertical[y];
            for (var x = 0; x < to.Width; x++)
            {
                var sum = Vector4.Zero;
                for (var i = 0; i < tap.Weights.Length; i++) sum += intermediate[(tap.First + i) * to.Width + x] * tap.Weights[i];
                to[x, y] = sum.W > 0 ? new Vector4(sum.X / sum.W, sum.Y / sum.W, sum.Z / sum.W, sum.W) : Vector4.Zero;
            }
        });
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
            var center = (i + 0.5f) * step - 0.5f;
            var first = Math.Max(0, (int)MathF.Ceiling(center - radius));
            var last = Math.Min(from - 1, (int)MathF.Floor(center + radius));
            var weights = new float[last - first + 1];
            for (var k = 0; k < weights.Length; k++) weights[k] = Math.Max(0, 1 - Math.Abs(first + k - center) / radius);
            var sum = weights.Sum();
            for (var k = 0; k < weights.Length; k++) weights[k] /= sum;
            taps[i] = new(first, weights);
        }
        return taps;
    }
}
