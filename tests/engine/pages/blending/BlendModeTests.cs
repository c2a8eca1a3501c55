using System.Numerics;
using SkiaSharp;
using Tovix.Platform;
using Tovix3;
using Tovix3.Painting;
using Xunit;

namespace Tovix.Tests;

/// <summary>Compares the blend kernels with Skia, and with a plain loop for the modes that Skia lacks.</summary>
public sealed class BlendModeTests : EngineTest
{
    // Neither side is a multiple of the kernels' work group size.
    const int Width = 61;
    const int Height = 43;

    // The colour of a nearly transparent pixel is invisible, and Skia does not keep it, so colours are compared premultiplied.
    const float Tolerance = 2 / 255f;

    static readonly float[] opacities = [0, 0.25f, 0.6f, 1];

    static readonly Dictionary<int, SKBlendMode> skiaModes = new()
    {
        [0] = SKBlendMode.SrcOver,
        [1] = SKBlendMode.Darken,
        [2] = SKBlendMode.Multiply,
        [3] = SKBlendMode.ColorBurn,
        [6] = SKBlendMode.Lighten,
        [7] = SKBlendMode.Screen,
        [8] = SKBlendMode.ColorDodge,
        [11] = SKBlendMode.Overlay,
        [12] = SKBlendMode.SoftLight,
        [13] = SKBlendMode.HardLight,
        [18] = SKBlendMode.Difference,
        [19] = SKBlendMode.Exclusion,
        [22] = SKBlendMode.Hue,
        [23] = SKBlendMode.Saturation,
        [24] = SKBlendMode.Color,
        [25] = SKBlendMode.Luminosity,
        [99] = SKBlendMode.SrcOver,   // an unknown mode
    };

    // Functions of the backdrop and the source, with channels from 0 to 255.
    static readonly Dictionary<int, Func<Vector3, Vector3, Vector3>> plainModes = new()
    {
        [4] = PerChannel(static (b, s) => b + s - 255),
        [5] = static (b, s) => Luminosity(s) < Luminosity(b) ? s : b,
        [9] = PerChannel(static (b, s) => b + s),
        [10] = static (b, s) => Luminosity(s) > Luminosity(b) ? s : b,
        [14] = PerChannel(static (b, s) => s < 128 ? 255 - Divide(255 - b, 2 * s) : Divide(b, 2 * (255 - s))),
        [15] = PerChannel(static (b, s) => b + 2 * s - 255),
        [16] = PerChannel(static (b, s) => s < 128 ? Math.Min(b, 2 * s) : Math.Max(b, 2 * s - 255)),
        [17] = PerChannel(static (b, s) => b + s >= 255 ? 255 : 0),
        [20] = PerChannel(static (b, s) => b - s),
        [21] = PerChannel(Divide),
    };

    public static TheoryData<int> Modes => [.. Enumerable.Range(0, 26), 99];

    [Theory, MemberData(nameof(Modes))]
    public void A_mode_agrees_with_its_reference_at_every_opacity(int mode) => Run(() =>
    {
        var backdrop = Noise(seed: 1);
        var source = Noise(seed: 2);
        foreach (var opacity in opacities)
        {
            var actual = BlendByKernels(backdrop, source, mode, opacity);
            var expected = skiaModes.TryGetValue(mode, out var skiaMode)
                ? BlendBySkia(backdrop, source, skiaMode, opacity)
                : BlendByLoop(backdrop, source, plainModes[mode], opacity);
            for (var i = 0; i < expected.Length; i++)
            {
                var (x, y) = (i % Width, i / Width);
                var error = Vector4.Abs(Premultiplied(actual[x, y]) - expected[i]);
                if (Vector4.LessThanOrEqualAll(error, new(Tolerance))) continue;
                Assert.Fail($"{source[x, y] * 255} over {backdrop[x, y] * 255} at opacity {opacity} is off by {error * 255}");
            }
        }
    });

    /// <summary>Random colours and alphas. A third of the channels have values at which formulas switch or divide by zero.</summary>
    static Pixels Noise(int seed)
    {
        var random = new Random(seed);
        byte[] critical = [0, 127, 128, 255, 255];
        var image = new Pixels(Width, Height);
        for (var i = 0; i < image.Bytes.Length; i++)
            image.Bytes[i] = random.Next(3) == 0 ? critical[random.Next(critical.Length)] : (byte)random.Next(256);
        return image;
    }

    static Pixels BlendByKernels(Pixels backdrop, Pixels source, int mode, float opacity)
    {
        var panel = new TovixLayer2D { Visible = true };
        panel.Nodes.Add(new TovixLayer2D { Visible = true, Path = "backdrop", Opacity = 1 });
        panel.Nodes.Add(new TovixLayer2D { Visible = true, Path = "source", Opacity = opacity, BlendMode = mode });
        var context = new PipelineContext();
        context.Init(Width, Height, new Dictionary<string, Texture> { ["backdrop"] = new(backdrop), ["source"] = new(source) });
        new BlendPagePipeline().Blend(context, new() { Nodes = { new TovixLayer2D(), panel } });
        var result = context.rtDstBlend.Read();
        context.Release();
        return result;
    }

    static Vector4[] BlendBySkia(Pixels backdrop, Pixels source, SKBlendMode mode, float opacity)
    {
        using var result = new SKBitmap(new SKImageInfo(Width, Height, SKColorType.RgbaF32, SKAlphaType.Premul));
        using var canvas = new SKCanvas(result);
        Draw(backdrop, SKBlendMode.Src, 1);
        Draw(source, mode, opacity);
        return System.Runtime.InteropServices.MemoryMarshal.Cast<byte, Vector4>(result.GetPixelSpan()).ToArray();

        void Draw(Pixels layer, SKBlendMode layerMode, float alpha)
        {
            using var image = SKImage.FromPixelCopy(new(Width, Height, SKColorType.Rgba8888, SKAlphaType.Unpremul), layer.Bytes);
            using var paint = new SKPaint { BlendMode = layerMode, ColorF = new(1, 1, 1, alpha) };
            canvas.DrawImage(image, 0, 0, SKSamplingOptions.Default, paint);
        }
    }

    static Vector4[] BlendByLoop(Pixels backdrop, Pixels source, Func<Vector3, Vector3, Vector3> blend, float opacity)
    {
        var result = new Vector4[Width * Height];
        for (var i = 0; i < result.Length; i++)
        {
            var below = backdrop[i % Width, i / Width];
            var above = source[i % Width, i / Width];
            var blended = blend(Vector3.Round(below.AsVector3() * 255), Vector3.Round(above.AsVector3() * 255)) / 255;
            var color = new Vector4(Vector3.Lerp(above.AsVector3(), blended, below.W), 1);
            result[i] = Vector4.Lerp(Premultiplied(below), color, above.W * opacity);
        }
        return result;
    }

    static Func<Vector3, Vector3, Vector3> PerChannel(Func<float, float, float> blend) =>
        (b, s) => Vector3.Clamp(new(blend(b.X, s.X), blend(b.Y, s.Y), blend(b.Z, s.Z)), Vector3.Zero, new(255));

    static float Divide(float value, float by) => value == 0 ? 0 : Math.Min(255, 255 * value / by);
    static float Luminosity(Vector3 color) => Vector3.Dot(color, new(30, 59, 11));
    static Vector4 Premultiplied(Vector4 color) => new(color.AsVector3() * color.W, color.W);
}
