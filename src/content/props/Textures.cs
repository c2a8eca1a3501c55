using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>Textures of materials. They are one metre wide and light, so that the material's colour shows through.</summary>
static class Textures
{
    const int Size = 256;

    static readonly Dictionary<string, Texture> made = new() { ["leaves"] = Leaves(), ["wood"] = Wood() };

    public static Texture Get(string name) => made[name];

    /// <summary>The grain runs upward.</summary>
    static Texture Wood()
    {
        var random = new SeededRandom(9);
        var tones = new float[Size * Size];
        Array.Fill(tones, 0.96f);
        for (var i = 0; i < 170; i++)
        {
            var column = random.Next() * Size;
            var start = (int)(random.Next() * Size);
            var length = (int)((0.2f + 0.6f * random.Next()) * Size);
            var width = 0.6f + 1.6f * random.Next();
            var depth = 0.12f * random.NextSigned() - 0.04f;
            for (var y = 0; y < length; y++)
            {
                var along = (float)y / length;
                var row = (start + y) % Size;
                // All streaks sway alike, so that they do not cross.
                var center = column + 3 * MathF.Sin(MathF.Tau * row / Size);
                for (var x = (int)(center - 3 * width); x <= center + 3 * width; x++)
                {
                    var offset = (x - center) / width;
                    ref var pixel = ref tones[row * Size + (x + Size) % Size];
                    pixel = Math.Clamp(pixel + depth * 4 * along * (1 - along) * MathF.Exp(-offset * offset), 0.72f, 1);
                }
            }
        }
        return ToTexture(tones, "wood");
    }

    static Texture Leaves()
    {
        const int Count = 620;
        var random = new SeededRandom(4);
        var tones = new float[Size * Size];
        Array.Fill(tones, 0.7f);
        for (var i = 0; i < Count; i++)
        {
            var center = new Vector2(random.Next(), random.Next()) * Size;
            var (sin, cos) = MathF.SinCos(random.NextSigned() * 1.1f);
            AddLeaf(tones, center, new(sin, -cos), tone: 0.76f + 0.2f * i / Count + 0.04f * random.Next());
        }
        return ToTexture(tones, "leaves");
    }

    /// <summary>Later leaves lie over earlier ones. At the borders they continue on the opposite side.</summary>
    static void AddLeaf(float[] tones, Vector2 center, Vector2 direction, float tone)
    {
        const float Length = 13;   // Half a leaf, in pixels.
        for (var y = -(int)Length; y <= Length; y++)
            for (var x = -(int)Length; x <= Length; x++)
            {
                var along = (x * direction.X + y * direction.Y) / Length;
                var across = (x * direction.Y - y * direction.X) / Length;
                var inside = 0.42f * (1 - along * along) - MathF.Abs(across);
                if (inside <= 0) continue;
                var column = ((int)center.X + x + Size) % Size;
                var row = ((int)center.Y + y + Size) % Size;
                ref var pixel = ref tones[row * Size + column];
                // Half of the leaf is lighter, and its rim blends with what lies below.
                pixel = float.Lerp(pixel, tone + (across > 0 ? 0.04f : 0), MathF.Min(1, inside * 8));
            }
    }

    static Texture ToTexture(float[] tones, string name)
    {
        const float Steps = 40;   // Fewer tones make smaller files.
        var pixels = new Pixels(Size, Size);
        for (var i = 0; i < tones.Length; i++) pixels[i % Size, i / Size] = new(new Vector3(MathF.Round(tones[i] * Steps) / Steps), 1);
        return new(pixels, mips: true, name);
    }
}
