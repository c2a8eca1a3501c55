using System.Numerics;
using RuruzAdi;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Resizes textures in place, so that existing references stay valid.</summary>
public static class TextureTools
{
    /// <summary>Resizes with nearest-neighbour sampling, rounding toward the lower left.</summary>
    public static void Point(Texture texture, int width, int height) => Resize(texture, width, height,
        static (from, x, y, to) => from[(int)((long)x * from.Width / to.Width), (int)((long)y * from.Height / to.Height)]);

    /// <summary>Resizes with bilinear filtering, clamped at the edges.</summary>
    public static void Bilinear(Texture texture, int width, int height) => Resize(texture, width, height, static (from, x, y, to) =>
    {
        var (left, right, across) = SourceTexels(x, from.Width, to.Width);
        var (low, high, up) = SourceTexels(y, from.Height, to.Height);
        var lower = Vector4.Lerp(from[left, low], from[right, low], across);
        var upper = Vector4.Lerp(from[left, high], from[right, high], across);
        return Vector4.Lerp(lower, upper, up);
    });

    /// <summary>Returns a bilinearly resized copy and leaves the source unchanged.</summary>
    public static Texture ScaleTexture(Texture source, float width, float height)
    {
        var copy = new Texture(source.Read(), name: source.Name);
        Resize(copy, (int)width, (int)height, static (from, x, y, to) => from.Sample((float)x / to.Width, (float)y / to.Height));
        return copy;
    }

    /// <summary>The height of a 9:16 portrait picture of that width.</summary>
    public static int Get16t9Height(int width) => width * 16 / 9;

    static (int Low, int High, float Fraction) SourceTexels(int at, int from, int to)
    {
        var position = at * ((from - 1) / (float)to);
        var low = (int)position;
        return (low, Math.Min(low + 1, from - 1), position - low);
    }

    static void Resize(Texture texture, int width, int height, Func<Pixels, int, int, Pixels, Vector4> sample)
    {
        try
        {
            var from = texture.Read();
            var to = from.Empty(width, height);
            Parallel.For(0, height, y =>
            {
                for (var x = 0; x < width; x++) to[x, y] = sample(from, x, y, to);
            });
            texture.Upload(to);
        }
        catch (Exception e) { LogTools.LogError(e, $"{texture} could not be resized to {width} x {height}"); }
    }
}
