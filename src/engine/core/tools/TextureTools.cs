using System.Numerics;
using RuruzAdi;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Changes the size of textures; their holders keep the same object.</summary>
public static class TextureTools
{
    /// <summary>Takes the nearest pixel to the lower left.</summary>
    public static void Point(Texture texture, int width, int height) => Resize(texture, width, height,
        static (from, x, y, to) => from[(int)((long)x * from.Width / to.Width), (int)((long)y * from.Height / to.Height)]);

    /// <summary>Mixes the four pixels around; the outer pixels stay where they are.</summary>
    public static void Bilinear(Texture texture, int width, int height) => Resize(texture, width, height, static (from, x, y, to) =>
    {
        var (left, right, across) = Between(x, from.Width, to.Width);
        var (low, high, up) = Between(y, from.Height, to.Height);
        return Vector4.Lerp(Vector4.Lerp(from[left, low], from[right, low], across), Vector4.Lerp(from[left, high], from[right, high], across), up);
    });

    /// <summary>A new texture; the source stays as it is.</summary>
    public static Texture ScaleTexture(Texture source, float width, float height) =>
        new(source.Read().Resize((int)width, (int)height), name: source.Name);

    /// <summary>The height of an upright picture of 9 to 16.</summary>
    public static int Get16t9Height(int width) => width * 16 / 9;

    static (int Low, int High, float Part) Between(int at, int from, int to)
    {
        var place = at * ((from - 1) / (float)to);
        var low = (int)place;
        return (low, Math.Min(low + 1, from - 1), place - low);
    }

    static void Resize(Texture texture, int width, int height, Func<Pixels, int, int, Pixels, Vector4> pick)
    {
        try
        {
            var from = texture.Read();
            var to = from.Halves == null ? new Pixels(width, height) : new Pixels(width, height, new Half[width * height * 4]);
            Parallel.For(0, height, y =>
            {
                for (var x = 0; x < width; x++) to[x, y] = pick(from, x, y, to);
            });
            texture.Upload(to);
        }
        catch (Exception e) { LogTools.LogError(e, $"{texture} could not be brought to {width} x {height}"); }
    }
}
