/*
 * Computes the images for a figure's materials pixel by pixel. The patterns in All are grey
 * factors made once, when the class is first used, while Plain and Strands return pixels in a
 * given colour, which FigurePackage wraps in a texture.
 */
using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>Textures for a figure's parts. They are light, so that the part's colour shows through.</summary>
static class Patterns
{
    const int Size = 64;

    /// <summary>
    /// Each period divides 1, so the patterns repeat without a break at the border. Stripes are 8
    /// pixels dark, then 8 light.
    /// </summary>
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

    /// <summary>Strands of hair along v, in lighter and darker tones of a colour. Repeats in both directions.</summary>
    public static Pixels Strands(Vector3 color)
    {
        const int Width = 256;
        const int Height = 32;
        const int Count = 190;
        var random = new Random(5);
        var tones = new float[Width * Height];
        for (var strand = 0; strand < Count; strand++)
        {
            var start = new Vector2(random.NextSingle() * Width, random.NextSingle() * Height);
            var halfWidth = 1 + 2 * random.NextSingle();
            var tone = random.NextSingle() - 0.5f;
            for (var y = 0; y < Height; y++)
                for (var x = (int)-halfWidth; x <= halfWidth; x++)
                {
                    // A strand fades out at both ends and wraps around vertically. With start.Y 8,
                    // it is strongest at y 8 and vanishes at y 24.
                    var along = MathF.Sin(MathF.PI * ((y + start.Y) % Height) / Height);
                    // Width is added before the remainder because start.X + x can be negative: −2
                    // becomes 254. Overlapping strands add up, which is why the colour is clamped
                    // below.
                    tones[y * Width + ((int)start.X + x + Width) % Width] += tone * along * (1 - MathF.Abs(x) / (halfWidth + 1));
                }
        }
        var pixels = new Pixels(Width, Height);
        for (var y = 0; y < Height; y++)
            for (var x = 0; x < Width; x++)
                pixels[x, y] = new(Vector3.Clamp(color * (1 + 0.24f * tones[y * Width + x]), Vector3.Zero, Vector3.One), 1);
        return pixels;
    }

    /// <param name="isDark">Takes x and y from 0 to 1. Each pixel averages 4 × 4 samples for antialiasing.</param>
    static Texture Make(string name, Func<float, float, bool> isDark)
    {
        var pixels = new Pixels(Size, Size);
        for (var y = 0; y < Size; y++)
            for (var x = 0; x < Size; x++)
            {
                // The share of dark samples softens edges: 8 of 16 give 0.5, hence a grey of
                // 0.725.
                var dark = Enumerable.Range(0, 16)
                    .Count(i => isDark((x + (i % 4 + 0.5f) / 4) / Size, (y + (i / 4 + 0.5f) / 4) / Size)) / 16f;
                pixels[x, y] = new(new Vector3(1 - 0.55f * dark), 1);
            }
        return new(pixels, mips: true, name);
    }
}
