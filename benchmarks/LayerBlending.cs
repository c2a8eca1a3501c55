/*
 * Compares Skia with the page pipeline on the same ten noise layers. Cases makes the layers, and
 * WithSkia and WithPipeline each prepare their images once and return an action that only blends,
 * so that set-up is not timed. Only the pipeline's page has a Render layer on top. Before its
 * action is returned, CheckLayers proves that each noise layer has an effect on the page.
 */
using SkiaSharp;
using Tovix.Platform;
using Tovix3;
using Tovix3.Painting;

namespace Tovix.Benchmarks;

/// <summary>
/// Blends ten half-transparent layers onto white paper, below a 3D image, with the page pipeline and with Skia's software renderer.
/// </summary>
static class LayerBlending
{
    const int Width = 1080;
    const int Height = 1920;
    const int LayerCount = 10;
    const float Opacity = 0.8f;

    /// <summary>
    /// Each pair names one blend mode twice, by the page's number and by Skia's value. Both must
    /// mean the same mode, or the rows would time different work.
    /// </summary>
    static readonly (int Page, SKBlendMode Skia)[] modes =
    [
        (0, SKBlendMode.SrcOver), (1, SKBlendMode.Darken), (2, SKBlendMode.Multiply), (7, SKBlendMode.Screen),
        (8, SKBlendMode.ColorDodge), (11, SKBlendMode.Overlay), (12, SKBlendMode.SoftLight), (18, SKBlendMode.Difference),
        (22, SKBlendMode.Hue), (25, SKBlendMode.Luminosity),
    ];

    public static Case[] Cases(int modeCount, double goal)
    {
        // The modes repeat in order: a modeCount of 1 gives all ten layers SrcOver, and 3 would
        // give them the modes 0, 1, 2, 0, 1, 2 and so on. Zero would divide by zero.
        var layers = Enumerable.Range(0, LayerCount).Select(i => (Pixels: Noise(seed: i), Mode: modes[i % modeCount])).ToArray();
        return
        [
            new("Skia, 8 bits a channel, one thread", WithSkia(SKColorType.Rgba8888, layers)),
            new("Skia, half floats, one thread", WithSkia(SKColorType.RgbaF16, layers)),
            new("page pipeline, half floats", WithPipeline(layers), Goal: goal),
        ];
    }

    /// <summary>
    /// The seed makes the bytes the same whenever the layer is built, alpha included.
    /// </summary>
    static Pixels Noise(int seed)
    {
        var pixels = new Pixels(Width, Height);
        new Random(seed).NextBytes(pixels.Bytes);
        return pixels;
    }

    static Action WithSkia(SKColorType colorType, (Pixels Pixels, (int Page, SKBlendMode Skia) Mode)[] layers)
    {
        var surface = SKSurface.Create(new SKImageInfo(Width, Height, colorType));
        var layout = new SKImageInfo(Width, Height, SKColorType.Rgba8888, SKAlphaType.Premul);   // its fast path
        // Skia multiplies an image by the alpha of its paint, which is how the layer's opacity
        // gets in. The black of the colour does not tint the image.
        var draws = Array.ConvertAll(layers, layer => (
            Image: SKImage.FromPixelCopy(layout, layer.Pixels.Bytes),
            Paint: new SKPaint { BlendMode = layer.Mode.Skia, ColorF = new(0, 0, 0, Opacity) }));
        return () =>
        {
            // Without this, each run would blend onto the result of the run before.
            surface.Canvas.Clear(SKColors.White);
            foreach (var (image, paint) in draws) surface.Canvas.DrawImage(image, 0, 0, SKSamplingOptions.Default, paint);
        };
    }

    static Action WithPipeline((Pixels Pixels, (int Page, SKBlendMode Skia) Mode)[] layers)
    {
        var images = new Dictionary<string, Texture>();
        var panel = new TovixLayer2D
        {
            Visible = true,
            Opacity = 1,
            Shape = TovixLayer2D.Types.ShapeType.Quad,
            Mask = { 0, 0, Width, 0, Width, Height, 0, Height },
        };
        foreach (var (pixels, mode) in layers)
        {
            // The count is read before the image is added, so the paths run from "layer 0" to
            // "layer 9". The context finds the textures by these paths.
            var path = $"layer {images.Count}";
            images[path] = new(pixels, mips: false);
            panel.Nodes.Add(new TovixLayer2D { Path = path, Visible = true, BlendMode = mode.Page, Opacity = Opacity });
        }
        // This layer must stay the last node of the panel, because CheckLayers leaves out the last
        // one.
        panel.Nodes.Add(new TovixLayer2D { LayerType = TovixLayer2D.Types.LayerType.Render, Visible = true });
        var paper = new TovixLayer2D { Visible = true, BgColor = new() { R = 255, G = 255, B = 255, A = 255 } };
        var root = new TovixLayer2D { Visible = true, Nodes = { paper, panel } };
        var context = new PipelineContext();
        context.Init(Width, Height, images.GetValueOrDefault);
        CheckLayers();
        return Blend;

        void Blend()
        {
            new BlendPagePipeline().Blend(context, root);
            // A case must not return before the graphics device has finished, or only the issuing
            // of commands would be timed.
            Gpu.Finish();
        }

        Half[] Page()
        {
            Blend();
            return context.bomTex!.Read().Halves!;
        }

        void CheckLayers()
        {
            var whole = Page();
            foreach (var layer in panel.Nodes.SkipLast(1))
            {
                // Only one layer is hidden at a time, and it is shown again before the next, since
                // the page it is compared with has all of them.
                layer.Visible = false;
                if (Page().SequenceEqual(whole)) throw new InvalidOperationException($"{layer.Path} does not change the page");
                layer.Visible = true;
            }
        }
    }
}
