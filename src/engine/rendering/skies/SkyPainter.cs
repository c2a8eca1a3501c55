using System.Numerics;
using System.Runtime.CompilerServices;
using Tovix.Platform;
using static Tovix3.Skies.Speed;

namespace Tovix3.Skies;

/// <summary>Paints a sky, layer over layer, as an equirectangular picture: its middle +Z, right of it +X, the bottom row first.</summary>
public static class SkyPainter
{
    const float Brightest = 16;

    // Four samples a pixel, turned against its sides so that edges of any direction get four steps.
    static readonly (float X, float Y)[] Turned = [(0.1f, 0.35f), (0.65f, 0.1f), (0.9f, 0.65f), (0.35f, 0.9f)];
    static readonly (float X, float Y)[] Middle = [(0.5f, 0.5f)];

    /// <summary>Display values, RGBA.</summary>
    public static Half[] Paint(SkyDesign sky, int width = 1024, int height = 512)
    {
        var (soft, crisp) = Layers(sky);
        var picture = new Vector3[width * height];
        // Below the horizon land hides everything, and up to eight metres from the eye it is flat and smooth.
        var (horizon, stage) = sky.Land == null ? (0, 0) : (height / 2 - 1, height * 7 / 16);
        Parallel.For(0, height, [MethodImpl(Hot)] (y) =>
        {
            for (var x = 0; x < width; x++)
            {
                var behind = y < horizon ? default : See(soft, default, Middle, x, y, width, height);
                picture[y * width + x] = ColorSpace.ToDisplay(See(crisp, behind, y < stage ? Middle : Turned, x, y, width, height));
            }
        });
        return Sharpened(picture, width, height);
    }

    /// <summary>Back to front: air, stars, disc and clouds are soft; land and houses have edges.</summary>
    static (ISkyLayer[] Soft, ISkyLayer[] Crisp) Layers(SkyDesign sky)
    {
        if (sky.Room != null) return ([], [new RoomLayer(sky.Room)]);
        var air = new AirLayer(sky);
        List<ISkyLayer> soft = [air], crisp = [];
        if (sky.Stars != null) soft.Add(new StarLayer(sky.Stars, sky));
        if (sky.Disc != null) soft.Add(new DiscLayer(sky.Disc, sky));
        foreach (var cloud in sky.Clouds ?? []) soft.Add(new CloudLayer(cloud, sky));
        if (sky.Land != null) crisp.Add(new LandLayer(sky.Land, sky, air));
        foreach (var town in sky.Town ?? []) crisp.Add(new TownLayer(town));
        return ([.. soft], [.. crisp]);
    }

    [MethodImpl(Hot)]
    static Vector3 See(ISkyLayer[] layers, Vector3 behind, (float X, float Y)[] samples, int x, int y, int width, int height)
    {
        if (layers.Length == 0) return behind;
        var sum = Vector3.Zero;
        foreach (var sample in samples)
        {
            var sight = Sight.Toward(((x + sample.X) / width - 0.5f) * 360, ((y + sample.Y) / height - 0.5f) * 180);
            var light = behind;
            foreach (var layer in layers) light = layer.Over(light, sight);
            sum += Vector3.Min(light, new(Brightest));
        }
        return sum / samples.Length;
    }

    /// <summary>The sky shader reads through a cubic B-spline, which blurs: that much is taken away beforehand.</summary>
    [MethodImpl(Hot)]
    static Half[] Sharpened(Vector3[] picture, int width, int height)
    {
        var rgba = new Half[width * height * 4];
        Parallel.For(0, height, [MethodImpl(Hot)] (y) =>
        {
            var rows = (Up: Math.Min(y + 1, height - 1) * width, Here: y * width, Down: Math.Max(y - 1, 0) * width);
            for (var x = 0; x < width; x++)
            {
                int left = (x + width - 1) % width, right = (x + 1) % width;
                var up = Row(picture, rows.Up, left, x, right);
                var here = Row(picture, rows.Here, left, x, right);
                var down = Row(picture, rows.Down, left, x, right);
                var blurred = (up.Blurred + 4 * here.Blurred + down.Blurred) / 6;
                var sharp = Vector3.Clamp(2 * picture[rows.Here + x] - blurred,   // clamped: no dark rings around stars
                    Vector3.Min(up.Least, Vector3.Min(here.Least, down.Least)), Vector3.Max(up.Most, Vector3.Max(here.Most, down.Most)));
                var at = (rows.Here + x) * 4;
                (rgba[at], rgba[at + 1], rgba[at + 2], rgba[at + 3]) = ((Half)sharp.X, (Half)sharp.Y, (Half)sharp.Z, Half.One);
            }
        });
        return rgba;
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static (Vector3 Blurred, Vector3 Least, Vector3 Most) Row(Vector3[] picture, int row, int left, int x, int right)
    {
        Vector3 a = picture[row + left], b = picture[row + x], c = picture[row + right];
        return ((a + 4 * b + c) / 6, Vector3.Min(a, Vector3.Min(b, c)), Vector3.Max(a, Vector3.Max(b, c)));
    }
}
