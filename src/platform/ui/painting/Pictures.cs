/*
 * Turns a texture into a Skia image that can be drawn on the CPU. Of returns the cached image
 * while the texture's version matches; otherwise Read fetches the pixels and Premultiply converts
 * them row by row to Skia's layout.
 */
using System.Runtime.CompilerServices;
using SkiaSharp;

namespace Tovix.Platform;

/// <summary>Caches textures as Skia images. A texture is read back again only when its version changes.</summary>
static class Pictures
{
    sealed record Entry(SKImage? Picture, long Version);

    /// <summary>
    /// Keyed by the texture object itself and held weakly, so an entry does not keep its texture
    /// alive.
    /// </summary>
    static readonly ConditionalWeakTable<Texture, Entry> cache = [];

    public static SKImage? Of(Texture texture)
    {
        if (cache.TryGetValue(texture, out var entry) && entry.Version == texture.Version) return entry.Picture;
        entry = new(Read(texture), texture.Version);
        cache.AddOrUpdate(texture, entry);
        return entry.Picture;
    }

    static SKImage? Read(Texture texture)
    {
        var pixels = texture.Read();
        var rows = new byte[pixels.Width * pixels.Height * 4];
        // Row 0 of the source is the bottom one, while Skia expects the top row first.
        for (var y = 0; y < pixels.Height; y++)
            Premultiply(pixels, pixels.Height - 1 - y, rows.AsSpan(y * pixels.Width * 4, pixels.Width * 4));
        var info = new SKImageInfo(pixels.Width, pixels.Height, Sheet.Order, SKAlphaType.Premul);
        using var data = SKData.CreateCopy(rows);
        return SKImage.FromPixels(info, data, pixels.Width * 4);
    }

    static void Premultiply(Pixels from, int row, Span<byte> to)
    {
        var (red, blue) = Sheet.Order == SKColorType.Bgra8888 ? (2, 0) : (0, 2);
        for (var x = 0; x < from.Width; x++)
        {
            var color = from[x, row];
            var alpha = Math.Clamp(color.W, 0, 1);
            to[x * 4 + red] = Part(color.X);
            to[x * 4 + 1] = Part(color.Y);
            to[x * 4 + blue] = Part(color.Z);
            to[x * 4 + 3] = (byte)(alpha * 255 + 0.5f);

            // Adding 0.5 rounds to nearest: value 0.5 at alpha 0.5 gives 64.25, stored as 64.
            byte Part(float value) => (byte)(Math.Clamp(value, 0, 1) * alpha * 255 + 0.5f);
        }
    }
}
