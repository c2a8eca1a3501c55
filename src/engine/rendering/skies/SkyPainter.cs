using System.Numerics;
using System.Runtime.CompilerServices;
using Tovix.Platform;
using static Tovix3.Skies.Speed;

namespace Tovix3.Skies;

/// <summary>Paints a sky, layer over layer, as an equirectangular picture: its middle +Z, right of it +X, the bottom row first.</summary>
public static class SkyPainter
{
    const float Brightest = 16;
    const float Stage = -11;   // degrees: land lower than this is the flat, smooth ground around the eye

    // Four samples a pixel, turned against its sides so that edges of any direction get four steps.
    static readonly (float X, float Y)[] four = [(0.1f, 0.35f), (0.65f, 0.1f), (0.9f, 0.65f), (0.35f, 0.9f)], one = [(0.5f, 0.5f)], none = [];

    /// <summary>Display values, RGBA. Width and height are even.</summary>
    public static Half[] Paint(SkyDesign sky, int width, int height)
    {
        var (soft, crisp) = Layers(sky);
        var behind = new SoftPicture(width / 2, height / 2);
        var lowest = crisp.Length == 0 ? -90 : -1;   // under the horizon land or a room hides everything
        if (soft.Length > 0)
            Parallel.For(0, height / 2, y =>
            {
                if (ElevationOf(y + 1, height / 2) > lowest) PaintRow(soft, one, null, behind.Row(y), y, height / 2);
            });

        var picture = new Vector3[width * height];
        var top = crisp.Select(l => l.Top).Append(-90).Max();
        Parallel.For(0, height, y =>
        {
            var samples = ElevationOf(y, height) > top ? none : sky.Room == null && ElevationOf(y, height) < Stage ? one : four;
            var row = picture.AsSpan(y * width, width);
            PaintRow(crisp, samples, behind, row, y, height);
            ToDisplay(row);
        });
        return Sharpened(picture, width, height);
    }

    static float ElevationOf(float y, int height) => (y / height - 0.5f) * 180;

    /// <summary>Back to front. Air, stars, disc and clouds are soft: half the size will do for them.</summary>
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

    /// <summary>As light. Without samples the row shows what lies behind.</summary>
    [MethodImpl(Hot)]
    static void PaintRow(ISkyLayer[] layers, (float X, float Y)[] samples, SoftPicture? background, Span<Vector3> row, int y, int height)
    {
        for (var x = 0; x < row.Length; x++)
        {
            var behind = background == null ? default : background.Between(x, y);
            var sum = samples.Length == 0 ? behind : default;
            foreach (var sample in samples)
            {
                var sight = Sight.Toward(((x + sample.X) / row.Length - 0.5f) * 360, ElevationOf(y + sample.Y, height));
                var light = behind;
                foreach (var layer in layers) light = layer.Over(light, sight);
                sum += Vector3.Min(light, new(Brightest)) / samples.Length;
            }
            row[x] = sum;
        }
    }

    [MethodImpl(Hot)]
    static void ToDisplay(Span<Vector3> row)
    {
        foreach (ref var color in row) color = ColorSpace.ToDisplay(color);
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
