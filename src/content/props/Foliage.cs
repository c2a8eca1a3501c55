using System.Numerics;
using Tovix.Platform;

namespace Tovix.Content;

/// <summary>A texture of leaves. It is one metre wide and light, so that the material's colour shows through.</summary>
static class Foliage
{
    const int Size = 256;
    const int Leaves = 620;
    const float Length = 13;   // Half a leaf, in pixels.

    public static Texture Make()
    {
        var random = new SeededRandom(4);
        var tones = new float[Size * Size];
        Array.Fill(tones, 0.7f);
        for (var i = 0; i < Leaves; i++)
        {
            var center = new Vector2(random.Next(), random.Next()) * Size;
            var (sin, cos) = MathF.SinCos(random.NextSigned() * 1.1f);
            AddLeaf(tones, center, new(sin, -cos), tone: 0.76f + 0.2f * i / Leaves + 0.04f * random.Next());
        }
        var pixels = new Pixels(Size, Size);
        for (var i = 0; i < tones.Length; i++) pixels[i % Size, i / Size] = new(new Vector3(tones[i]), 1);
        return new(pixels, mips: true, "leaves");
    }

    /// <summary>Later leaves lie over earlier ones. At the borders they continue on the opposite side.</summary>
    static void AddLeaf(float[] tones, Vector2 center, Vector2 direction, float tone)
    {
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
}
