using System.Numerics;
using System.Runtime.CompilerServices;
using Tovix.Platform;
using static Tovix3.Skies.JitOptions;

namespace Tovix3.Skies;

/// <summary>Composites the layers of a sky into an equirectangular image: +Z in the centre, +X to its right, bottom row first.</summary>
public static class SkyPainter
{
    const float MaxBrightness = 16;
    const float FlatGroundElevation = -11;   // degrees; below this the land is flat and needs no antialiasing

    // Sample offsets within a pixel. The rotated grid gives edges of any direction four coverage levels.
    static readonly (float X, float Y)[] fourSamples = [(0.1f, 0.35f), (0.65f, 0.1f), (0.9f, 0.65f), (0.35f, 0.9f)];
    static readonly (float X, float Y)[] oneSample = [(0.5f, 0.5f)];
    static readonly (float X, float Y)[] noSamples = [];

    /// <summary>Returns sRGB RGBA values. Width and height must be even.</summary>
    public static Half[] Paint(SkyDesign sky, int width, int height)
    {
        var (soft, crisp) = Layers(sky);
        var behind = new HalfSizeImage(width / 2, height / 2);
        var lowest = crisp.Length == 0 ? -90 : -1;   // below the horizon the background is hidden by land or a room
        if (soft.Length > 0)
            Parallel.For(0, height / 2, y =>
            {
                if (ElevationOf(y + 1, height / 2) > lowest) PaintRow(soft, oneSample, null, behind.Row(y), y, height / 2);
            });

        var image = new Vector3[width * height];
        var top = crisp.Select(l => l.Top).Append(-90).Max();
        Parallel.For(0, height, y =>
        {
            var samples = ElevationOf(y, height) > top
                ? noSamples
                : sky.Room == null && ElevationOf(y, height) < FlatGroundElevation ? oneSample : fourSamples;
            var row = image.AsSpan(y * width, width);
            PaintRow(crisp, samples, behind, row, y, height);
            ToDisplay(row);
        });
        return Sharpened(image, width, height);
    }

    static float ElevationOf(float y, int height) => (y / height - 0.5f) * 180;

    /// <summary>Returns the layers back to front. The soft ones (air, stars, disc, clouds) are painted at half resolution.</summary>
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

    /// <summary>Paints one row in linear space. With no samples it only copies the background.</summary>
    [MethodImpl(Hot)]
    static void PaintRow(ISkyLayer[] layers, (float X, float Y)[] samples, HalfSizeImage? background, Span<Vector3> row, int y, int height)
    {
        for (var x = 0; x < row.Length; x++)
        {
            var behind = background == null ? default : background.SampleUpscaled(x, y);
            var sum = samples.Length == 0 ? behind : default;
            foreach (var sample in samples)
            {
                var ray = ViewRay.Toward(((x + sample.X) / row.Length - 0.5f) * 360, ElevationOf(y + sample.Y, height));
                var light = behind;
                foreach (var layer in layers) light = layer.Composite(light, ray);
                sum += Vector3.Min(light, new(MaxBrightness)) / samples.Length;
            }
            row[x] = sum;
        }
    }

    [MethodImpl(Hot)]
    static void ToDisplay(Span<Vector3> row)
    {
        foreach (ref var color in row) color = ColorSpace.ToDisplay(color);
    }

    /// <summary>Pre-sharpens the image to compensate for the blur of the sky shader's cubic B-spline filter.</summary>
    [MethodImpl(Hot)]
    static Half[] Sharpened(Vector3[] image, int width, int height)
    {
        var rgba = new Half[width * height * 4];
        Parallel.For(0, height, [MethodImpl(Hot)] (y) =>
        {
            var rows = (Up: Math.Min(y + 1, height - 1) * width, Here: y * width, Down: Math.Max(y - 1, 0) * width);
            for (var x = 0; x < width; x++)
            {
                int left = (x + width - 1) % width, right = (x + 1) % width;
                var up = Row(image, rows.Up, left, x, right);
                var here = Row(image, rows.Here, left, x, right);
                var down = Row(image, rows.Down, left, x, right);
                var blurred = (up.Blurred + 4 * here.Blurred + down.Blurred) / 6;
                var sharp = Vector3.Clamp(2 * image[rows.Here + x] - blurred,   // clamped to avoid ringing around stars
                    Vector3.Min(up.Min, Vector3.Min(here.Min, down.Min)), Vector3.Max(up.Max, Vector3.Max(here.Max, down.Max)));
                var at = (rows.Here + x) * 4;
                rgba[at] = (Half)sharp.X;
                rgba[at + 1] = (Half)sharp.Y;
                rgba[at + 2] = (Half)sharp.Z;
                rgba[at + 3] = Half.One;
            }
        });
        return rgba;
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static (Vector3 Blurred, Vector3 Min, Vector3 Max) Row(Vector3[] image, int row, int left, int x, int right)
    {
        Vector3 a = image[row + left], b = image[row + x], c = image[row + right];
        return ((a + 4 * b + c) / 6, Vector3.Min(a, Vector3.Min(b, c)), Vector3.Max(a, Vector3.Max(b, c)));
    }
}
