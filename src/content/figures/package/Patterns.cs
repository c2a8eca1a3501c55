using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>Textures for a figure's parts. They are light, so that the part's colour shows through.</summary>
static class Patterns
{
    const int Size = 64;

    public static readonly Texture[] All =
    [
        Make("stripes", (_, y) => y % 0.25f < 0.125f),
        Make("checks", (x, y) => x % 0.5f < 0.25f != y % 0.5f < 0.25f),
        Make("dots", (x, y) => new Vector2(x % 0.25f - 0.125f, y % 0.25f - 0.125f).Length() < 0.06f),
    ];

    public static Pixels Plain(Vector3 color)
    {
        var pixels = new Pixels(4, 4);
        for (var i = 0; i < 16; i++) pixels[i % 4, i / 4] = new(color, 1);
        return pixels;
    }

    /// <param name="isDark">Takes x and y from 0 to 1. Each pixel averages 4 × 4 samples for antialiasing.</param>
    static Texture Make(string name, Func<float, float, bool> isDark)
    {
        var pixels = new Pixels(Size, Size);
        for (var y = 0; y < Size; y++)
            for (var x = 0; x < Size; x++)
            {
                var dark = Enumerable.Range(0, 16)
                    .Count(i => isDark((x + (i % 4 + 0.5f) / 4) / Size, (y + (i / 4 + 0.5f) / 4) / Size)) / 16f;
                pixels[x, y] = new(new Vector3(1 - 0.55f * dark), 1);
            }
        return new(pixels, mips: true, name);
    }
}
