using System.Numerics;
using System.Runtime.CompilerServices;
using Tovix.Platform;
using static Tovix3.Skies.JitOptions;

namespace Tovix3.Skies;

/// <summary>
/// The range of elevations in which a sky has sharp edges. It is painted a second time at about the resolution of the screen, which for
/// the whole sphere would take too much time and memory. Colours above 1 are stored divided by their peak, with its reciprocal in alpha.
/// </summary>
sealed record HorizonBand(float Bottom, float Top, int Width)
{
    const int SoftStep = 8;        // pixels between the samples of the soft layers
    const int EdgeContrast = 10;   // of 255; a pixel that differs more from a neighbour is antialiased

    // Degrees, with those over which the shader fades to the smaller image. The ground further down shows no difference between the two.
    const float LandBottom = -7.5f;
    const float FadeAtTop = 1;

    // Sample offsets within a pixel. The rotated grid gives edges of any direction four coverage levels.
    static readonly (float X, float Y)[] fourSamples = [(0.1f, 0.35f), (0.65f, 0.1f), (0.9f, 0.65f), (0.35f, 0.9f)];

    public int Height => (int)((Top - Bottom) / 360 * Width);

    /// <summary>Returns null for a plain sky.</summary>
    public static HorizonBand? Of(SkyDesign sky) => sky switch
    {
        { Room: not null } => new(-16, 32, 4096),
        { Disc: { Moon: true } moon } => new(LandBottom, moon.Elevation + moon.Size + 2, 8192),
        { Town: not null } => new(-3, 13, 8192),
        { Land: { } land } => new(LandBottom, land.Top + FadeAtTop, 8192),
        _ => null,
    };

    public Pixels Paint(SkyLayers layers)
    {
        var aliased = new Pixels(Width, Height);
        var soft = new Vector3[Height][];
        Parallel.For(0, Height, y =>
        {
            soft[y] = new Vector3[Width / SoftStep + 1];
            for (var i = 0; i < soft[y].Length; i++) soft[y][i] = SkyLayers.Composite(layers.Soft, default, RayAt(i * SoftStep, y + 0.5f));
            for (var x = 0; x < Width; x++) PaintPixel(aliased, x, y, layers, soft[y], SkyPainter.OneSample);
        });
        var picture = new Pixels(Width, Height, [.. aliased.Bytes]);
        Parallel.For(1, Height - 1, [MethodImpl(Hot)] (y) =>
        {
            for (var x = 0; x < Width; x++)
                if (IsEdge(aliased.Bytes, x, y)) PaintPixel(picture, x, y, layers, soft[y], fourSamples);
        });
        return picture;
    }

    ViewRay RayAt(float x, float y) => ViewRay.Toward((x / Width - 0.5f) * 360, float.Lerp(Bottom, Top, y / Height));

    [MethodImpl(Hot)]
    void PaintPixel(Pixels picture, int x, int y, SkyLayers layers, Vector3[] soft, (float X, float Y)[] samples)
    {
        var behind = Vector3.Lerp(soft[x / SoftStep], soft[x / SoftStep + 1], (x % SoftStep + 0.5f) / SoftStep);
        var sum = Vector3.Zero;
        foreach (var sample in samples) sum += SkyLayers.Composite(layers.Crisp, behind, RayAt(x + sample.X, y + sample.Y));
        var color = ColorSpace.ToDisplay(sum / samples.Length);
        var stored = new Vector4(color, 1) * (255 / Math.Max(1, Math.Max(color.X, Math.Max(color.Y, color.Z))));
        for (var channel = 0; channel < 4; channel++) picture.Bytes[(y * Width + x) * 4 + channel] = (byte)(stored[channel] + 0.5f);
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    bool IsEdge(byte[] rgba, int x, int y)
    {
        var green = (y * Width + x) * 4 + 1;
        bool Differs(int offset) => Math.Abs(rgba[green + offset] + rgba[green - offset] - 2 * rgba[green]) > EdgeContrast;
        return Differs(4) || Differs(4 * Width);
    }
}
