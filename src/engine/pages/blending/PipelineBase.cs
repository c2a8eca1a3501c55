using System.Numerics;
using System.Runtime.InteropServices;
using Tovix.Platform;
using Tovix3.Tools;
using static Tovix3.TovixLayer2D.Types;

namespace Tovix3.Painting;

/// <summary>
/// A fixed sequence of blend steps. Unless a step says otherwise, it applies inside the current mask and leaves its result in
/// <see cref="PipelineContext.rtDstBlend"/>.
/// </summary>
public abstract class PipelineBase : IPipeline
{
    protected const int NormalMode = 0;

    static readonly Kernel blendKernel = new("BlendMode", "Blend");
    static readonly Kernel blendColorKernel = new("BlendMode", "BlendColor");
    static readonly Kernel blendRTKernel = new("BlendMode", "BlendRT");
    static readonly Kernel blendRTKernel2 = new("BlendMode", "BlendRT2");
    static readonly Kernel blendFocusRTKernel = new("BlendMode", "BlendFocusRT");
    static readonly Kernel blendTopFocusKernel = new("BlendMode", "BlendTopFocus");
    static readonly Kernel maskQuadKernel = new("CreateMask", "Quad");
    static readonly Kernel fillMaskKernel = new("FillColor", "FillColorMask");
    static readonly Kernel renderTexQuadKernel = new("CreateRenderTex", "Quad");
    static readonly Kernel cutByMaskKernel = new("CreateRenderTex", "CutByMask");
    static readonly Kernel cutByMaskFocusKernel = new("CreateRenderTex", "CutByMaskFocus");
    static readonly Kernel gamaKernel = new("Black2Trans", "Gama");

    public abstract void Blend(PipelineContext ctx, TovixLayer2D root);

    /// <summary>Limits the following steps to the node's quadrilateral. Null or any other shape lets everything through.</summary>
    protected static void CreateMask(PipelineContext ctx, TovixLayer2D? node)
    {
        var outline = MaskQuad.Of(node);
        if (ctx.Outline == outline) return;
        ctx.Outline = outline;
        maskQuadKernel.With("ab", outline.Ab).With("cd", outline.Cd).Run(ctx.rtMask);
    }

    /// <summary>Fills the whole page, regardless of the mask. Null is transparent.</summary>
    protected static void FillTexture(PipelineContext ctx, Color256? color) =>
        ctx.rtDstBlend.Clear(color == null ? default : ProtocalTools.Color256ToColor(color));

    /// <summary>Replaces what is there, so a transparent colour cuts a hole.</summary>
    protected static void FillTextureMask(PipelineContext ctx, Color256 color) =>
        Step(ctx, fillMaskKernel.With("bgColor", ProtocalTools.Color256ToFloat01(color)));

    /// <summary>Tints what is there.</summary>
    static void BlendColor(PipelineContext ctx, Color256 color) =>
        Step(ctx, blendColorKernel.Blending(1, NormalMode).With("bgColor", ProtocalTools.Color256ToFloat01(color)));

    /// <summary>Blends up to three images of the page's size, in order.</summary>
    static void BlendTextures(PipelineContext ctx, params ReadOnlySpan<(Texture Texture, int BlendMode, float Opacity)> images)
    {
        if (images.IsEmpty) return;
        var second = images.Length > 1 ? images[1] : (null, Kernel.NoLayer, 0);
        var third = images.Length > 2 ? images[2] : (null, Kernel.NoLayer, 0);
        var kernel = blendKernel.Blending(images[0].Opacity, images[0].BlendMode, second.BlendMode, third.BlendMode)
            .With("opacity2", second.Opacity).With("opacity3", third.Opacity);
        Step(ctx, kernel, images[0].Texture, second.Texture, third.Texture);
    }

    /// <summary>Blends an image at its own size, with its lower left corner at a page position.</summary>
    protected static void BlendTexOnTexByPos(PipelineContext ctx, Texture src, int blendMode, float opacity, Vector2 position) =>
        Step(ctx, blendRTKernel2.Blending(opacity, blendMode).At(new(position, default)), src);

    /// <summary>Puts the camera image between the layers of the page, into <see cref="PipelineContext.rtTemp"/>.</summary>
    /// <param name="isPanelOnly">True if the rest of the page is already there.</param>
    protected static void BlendCameraRTWithTop(PipelineContext ctx, TovixLayer2D root, bool isPanelOnly)
    {
        Rect? area = null;
        if (isPanelOnly && ctx.rtCamera is { } image)
        {
            var corner = ActiveRect(ctx, root).Min;
            var change = ctx.CameraChange ?? new(0, 0, image.Width, image.Height);
            area = new(change.Min + new Vector2(MathF.Ceiling(corner.X), MathF.Ceiling(corner.Y)), change.Size);
        }
        BlendCamera(ctx, root, blendRTKernel, blendKernel, area == null ? ctx.topTex : ctx.topTexOfPanel, area);
    }

    /// <summary>The same for the active panel alone, which fills <see cref="PipelineContext.rtTemp"/>.</summary>
    protected static void BlendCameraRTWithTopFocus(PipelineContext ctx, TovixLayer2D root) =>
        BlendCamera(ctx, root, blendFocusRTKernel, blendTopFocusKernel, ctx.topTexOfPanel);

    // A run takes the camera image with two layers, which is enough for most pages; each further layer takes another run.
    static void BlendCamera(
        PipelineContext ctx, TovixLayer2D root, Kernel cameraKernel, Kernel topKernel, IReadOnlyList<TopLayer> top, Rect? area = null)
    {
        var panel = ActivePanel(ctx, root);
        var place = ActiveRect(ctx, root);
        CreateMask(ctx, panel);
        var runsLeft = Math.Max(0, top.Count - 2);
        var result = ctx.rtTemp!;
        var other = runsLeft > 0 ? RenderTexture.Take(result.Width, result.Height, result.Format, "page step") : result;
        // The runs take turns, so that the last one writes the result.
        var (to, from) = runsLeft % 2 == 0 ? (result, other) : (other, result);
        var first = top.Count > 0 ? top[0] : TopLayer.None;
        var second = top.Count > 1 ? top[1] : TopLayer.None;
        cameraKernel.Blending(panel.Opacity, ToMode(panel.BlendMode), first.BlendMode, second.BlendMode).At(place)
            .Run(to, ctx.rtCamera, ctx.bomTex, ctx.rtMask, first.Texture, second.Texture, area);
        for (; runsLeft > 0; runsLeft--)
        {
            (to, from) = (from, to);
            var layer = top[^runsLeft];
            topKernel.Blending(1, layer.BlendMode).At(place).Run(to, layer.Texture, from, area: area);
        }
        if (other != result) other.Release();
    }

    /// <summary>Places the camera image on a transparent page, in <see cref="PipelineContext.rtTempBlend"/>.</summary>
    protected static void BlendCameraRT2Shotcut(PipelineContext ctx, Rect panel) =>
        renderTexQuadKernel.At(panel).Run(ctx.rtTempBlend, ctx.rtCamera, mask: ctx.rtMask);

    /// <summary>Makes the page transparent outside the mask.</summary>
    protected static void CutByMask(PipelineContext ctx) => Step(ctx, cutByMaskKernel, ctx.rtDstBlend);

    /// <summary>Enlarges the panel's part of the page into <see cref="PipelineContext.rtTemp"/>, transparent outside the mask.</summary>
    protected static void CreateFocusRTByMask(PipelineContext ctx, Rect panel) =>
        cutByMaskFocusKernel.At(panel).Run(ctx.rtTemp!, ctx.rtDstBlend, mask: ctx.rtMask);

    /// <summary>
    /// Encodes a page of linear colours for display, into <see cref="PipelineContext.rtTempBlend"/>. Layer files and camera images are
    /// already encoded, and would be washed out.
    /// </summary>
    protected static void GamaRT(PipelineContext ctx) => gamaKernel.Run(ctx.rtTempBlend, ctx.rtDstBlend);

    static void Step(PipelineContext ctx, Kernel kernel, Texture? src = null, Texture? src2 = null, Texture? src3 = null)
    {
        kernel.Run(ctx.rtTempBlend, src, ctx.rtDstBlend, ctx.rtMask, src2, src3);
        ctx.SwitchRT();
    }

    /// <summary>
    /// Draws layers, each within its panel. Several images in the same panel are blended in one run, because reading and writing the
    /// composite takes longer than blending.
    /// </summary>
    protected static void BlendTovixLayers(PipelineContext ctx, List<PageLayer> layers)
    {
        var images = new List<(Texture, int, float)>();
        foreach (var (layer, panel) in layers)
        {
            var image = layer.LayerType == LayerType.QuadStable ? null : ctx.GetTex(layer.Path);
            if (image == null || MaskQuad.Of(panel) != ctx.Outline) BlendImages();
            CreateMask(ctx, panel);
            if (image == null) BlendTovixLayer(ctx, layer, ModeOf(layer));
            else images.Add((image, ModeOf(layer), layer.Opacity));
            if (images.Count == ctx.ImagesAtOnce) BlendImages();
        }
        BlendImages();

        void BlendImages()
        {
            BlendTextures(ctx, CollectionsMarshal.AsSpan(images));
            images.Clear();
        }
    }

    /// <summary>Draws one layer: its colour if it has no path, otherwise its image.</summary>
    protected static void BlendTovixLayer(PipelineContext ctx, TovixLayer2D layer, int blendMode)
    {
        if (layer is { Path: "", BgColor: { } color }) BlendColor(ctx, color);
        else if (ctx.GetTex(layer.Path) is not { } image) return;
        else if (layer.LayerType != LayerType.QuadStable) BlendTextures(ctx, (image, blendMode, layer.Opacity));
        else BlendTexOnTexByPos(ctx, image, blendMode, layer.Opacity, new(layer.Mask[0], layer.Mask[1]));
    }

    /// <summary>The mode that a layer is blended in. A colour is always normal.</summary>
    protected static int ModeOf(TovixLayer2D layer) => layer.Path == "" ? NormalMode : ToMode(layer.BlendMode);

    // A number that modes.glsl does not know blends as normal there. A negative one would leave the layer out.
    static int ToMode(int stored) => Math.Max(stored, NormalMode);

    static TovixLayer2D ActivePanel(PipelineContext ctx, TovixLayer2D root) => root.Nodes[ctx.activeIndex];
    protected static Rect ActiveRect(PipelineContext ctx, TovixLayer2D root) => ProtocalTools.MaskToRect(ActivePanel(ctx, root));
}
