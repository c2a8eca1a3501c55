/*
 * Compares the blend modes of the page pipeline with ReferenceBlender, pixel by pixel. For each
 * mode and opacity, BlendByKernels and the reference draw the same two noise images, one over the
 * other. The pipeline's result has straight alpha and the reference's is premultiplied, so the
 * former is converted before comparing.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Tovix3.Painting;
using Xunit;

namespace Tovix.Tests;

public sealed class BlendModeTests : EngineTest
{
    // Neither side is a multiple of the kernels' work group size.
    const int Width = 61;
    const int Height = 43;

    // The colour of a nearly transparent pixel is invisible, and Skia does not keep it, so colours are compared premultiplied.
    const float Tolerance = 2 / 255f;

    static readonly float[] opacities = [0, 0.25f, 0.6f, 1];

    /// <summary>
    /// 99 lies outside the run of modes and has to agree with the reference as well.
    /// </summary>
    public static TheoryData<int> Modes => [.. Enumerable.Range(0, 26), 99];

    [Theory, MemberData(nameof(Modes))]
    public void A_mode_agrees_with_its_reference_at_every_opacity(int mode) => Run(() =>
    {
        // Fixed seeds make a failure repeatable, and different ones keep the two images from being
        // equal.
        var backdrop = Noise(seed: 1);
        var source = Noise(seed: 2);
        foreach (var opacity in opacities)
        {
            var actual = BlendByKernels(backdrop, source, mode, opacity);
            // Draws accumulate in the reference, so each opacity starts with a new one.
            var reference = new ReferenceBlender(Width, Height);
            reference.Draw(backdrop);
            reference.Draw(source, mode, opacity);
            for (var i = 0; i < reference.Result.Length; i++)
            {
                var (x, y) = (i % Width, i / Width);
                var color = actual[x, y];
                // At an alpha of 1/255 even a completely wrong colour counts for no more than
                // 1/255 here, which is within the tolerance.
                var error = Vector4.Abs(new Vector4(color.AsVector3() * color.W, color.W) - reference.Result[i]);
                // All four channels have to pass. A channel that is not a number fails the
                // comparison and is reported too.
                if (Vector4.LessThanOrEqualAll(error, new(Tolerance))) continue;
                Assert.Fail($"{source[x, y] * 255} over {backdrop[x, y] * 255} at opacity {opacity} is off by {error * 255}");
            }
        }
    });

    /// <summary>Random colours and alphas. A third of the channels have values at which formulas switch or divide by zero.</summary>
    static Pixels Noise(int seed)
    {
        var random = new Random(seed);
        // 255 is listed twice, so that full channels, and with them opaque pixels, come up more
        // often.
        byte[] critical = [0, 127, 128, 255, 255];
        var image = new Pixels(Width, Height);
        for (var i = 0; i < image.Bytes.Length; i++)
            image.Bytes[i] = random.Next(3) == 0 ? critical[random.Next(critical.Length)] : (byte)random.Next(256);
        return image;
    }

    static Pixels BlendByKernels(Pixels backdrop, Pixels source, int mode, float opacity)
    {
        var panel = new TovixLayer2D { Visible = true };
        panel.Nodes.Add(PageBuilder.Layer("backdrop"));
        panel.Nodes.Add(new TovixLayer2D { Visible = true, Path = "source", Opacity = opacity, BlendMode = mode });
        // The 3D image comes last, so both layers lie below it and end up in the bottom texture,
        // which is read here.
        panel.Nodes.Add(PageBuilder.Scene3D());
        var images = new Dictionary<string, Texture> { ["backdrop"] = new(backdrop), ["source"] = new(source) };
        var context = new PipelineContext();
        context.Init(Width, Height, images.GetValueOrDefault);
        new BlendPagePipeline().Blend(context, new() { Nodes = { new TovixLayer2D(), panel } });
        var result = context.bomTex!.Read();
        context.Release();
        return result;
    }
}
