using System.Numerics;
using Tovix.Platform;
using Tovix3.Tools;
using static Tovix3.TovixLayer2D.Types;

namespace Tovix3.Painting;

/// <summary>
/// A fixed sequence of blend steps. Unless a step says otherwise, it applies inside the current mask and leaves its result in
/// <see cref="PipelineContext.rtDstBlend"/>. Pipelines have no state.
/// </summary>
public abstract class PipelineBase : IPipeline
{
    protected const int NormalMode = 0;

    static readonly Kernel blendKernel = new("BlendMode", "Blend");
    static readonly Kernel blendRTKernel = new("BlendMode", "BlendRT");
    static readonly Kernel blendRTKernel2 = new("BlendMode", "BlendRT2");
    static readonly Kernel blendFocusRTKernel = new("BlendMode", "BlendFocusRT");
    static readonly Kernel blendFocusRTKernel2 = new("BlendMode", "BlendFocusRT2");
    static readonly Kernel blendTopFocusKernel = new("BlendMode", "BlendTopFocus");
    static readonly Kernel maskQuadKernel = new("CreateMask", "Quad");
    static readonly Kernel fillMaskKernel = new("FillColor", "FillColorMask");
    static readonly Kernel renderTexQuadKernel = new("CreateRenderTex", "Quad");
    static readonly Kernel cutByMaskKernel = new("CreateRenderTex", "CutByMask");
    static readonly Kernel cutByMaskFocusKernel = new("CreateRenderTex", "CutByMaskFocus");
    static readonly Kernel gamaKernel = new("Black2Trans", "Gama");

    public abstract void Blend(PipelineContext ctx, TovixLayer2D root);

    /// <summary>Limits the following steps to the node's quadrilateral. A node of any other shape lets everything through.</summary>
    protected static void CreateMask(PipelineContext ctx, TovixLayer2D node) => DrawMask(ctx, new(MaskQuad.Of(node)));

    protected static void CreateDefaultMask(PipelineContext ctx) => DrawMask(ctx, default);

    /// <summary>Limits the following steps to the part of the node's quadrilateral on one side of the active panel's outline.</summary>
    protected static void CreateClippedMask(PipelineContext ctx, TovixLayer2D root, TovixLayer2D node, bool isOutside) =>
        DrawMask(ctx, new(MaskQuad.Of(node), MaskQuad.Of(ActivePanel(ctx, root)), isOutside));

    static void DrawMask(PipelineContext ctx, MaskShape shape)
    {
        if (ctx.MaskShape == shape) return;
        ctx.MaskShape = shape;
        maskQuadKernel.With("ab", shape.Quad.Ab).With("cd", shape.Quad.Cd).With("clipAb", shape.Clip.Ab).With("clipCd", shape.Clip.Cd)
            .With("isOutsideClip", shape.IsOutsideClip ? 1 : 0).Run(ctx.rtMask);
    }

    /// <summary>Fills the whole page, regardless of the mask. Null is transparent.</summary>
    protected static void FillTexture(PipelineContext ctx, Color256? color)
    {
        ctx.rtTempBlend.Clear(color == null ? default : ProtocalTools.Color256ToColor(color));
        ctx.SwitchRT();
    }

    protected static void FillTextureMask(PipelineContext ctx, Color256 color) =>
        Step(ctx, fillMaskKernel.With("bgColor", ProtocalTools.Color256ToFloat01(color)));

    /// <summary>Blends an image of the page's size.</summary>
    protected static void BlendTexture(PipelineContext ctx, Texture src, int blendMode, float opacity) =>
        Step(ctx, blendKernel.Blending(blendMode, opacity), src);

    /// <summary>Blends an image at its own size, with its lower left corner at a page position.</summary>
    protected static void BlendTexOnTexByPos(PipelineContext ctx, Texture? src, int blendMode, float opacity, Vector2 position) =>
        Step(ctx, blendRTKernel2.Blending(blendMode, opacity).At(new(position, default)), src);

    protected static void BlendCameraRT(PipelineContext ctx, int blendMode, float opacity, Rect panel) =>
        BlendTexOnTexByPos(ctx, ctx.rtCamera, blendMode, opacity, panel.Min);

    /// <summary>Draws the page, the camera image and the layers above it into <see cref="PipelineContext.rtTemp"/>.</summary>
    protected static void BlendCameraRTWithTop(PipelineContext ctx, Rect panel)
    {
        Rect? area = null;
        if (ctx is { TempHoldsLivePage: true, rtCamera: { } image })
            area = new(MathF.Ceiling(panel.Min.X), MathF.Ceiling(panel.Min.Y), image.Width, image.Height);
        blendRTKernel.Blending(NormalMode, 1).At(panel).Run(ctx.rtTemp!, ctx.rtCamera, ctx.Backdrop, ctx.rtMask, ctx.rtSrcBlend, area);
    }

    /// <summary>Draws the panel and the camera image into <see cref="PipelineContext.rtTemp"/>.</summary>
    protected static void BlendCameraFocusRT(PipelineContext ctx, int blendMode, float opacity, Rect panel) =>
        blendFocusRTKernel2.Blending(blendMode, opacity).At(panel).Run(ctx.rtTemp!, ctx.rtCamera, ctx.Backdrop, ctx.rtMask);

    /// <summary>Draws the panel, the camera image and the layers above it into <see cref="PipelineContext.rtTemp"/>.</summary>
    protected static void BlendCameraRTWithTopFocus(PipelineContext ctx, Rect panel) =>
        blendFocusRTKernel.Blending(NormalMode, 1).At(panel).Run(ctx.rtTemp!, ctx.rtCamera, ctx.Backdrop, ctx.rtMask, ctx.rtSrcBlend);

    /// <summary>Blends the panel's part of a page-sized image onto <see cref="PipelineContext.rtTemp"/>.</summary>
    protected static void BlendTextureTopFocus(PipelineContext ctx, Texture src, int blendMode, float opacity, Rect panel)
    {
        var view = ctx.rtTemp!;
        var result = RenderTexture.Take(view.Width, view.Height, Format.Half, "focus step");
        blendTopFocusKernel.Blending(blendMode, opacity).At(panel).Run(result, src, view, ctx.rtMask);
        Drawing.Blit(result, view);
        result.Release();
    }

    /// <summary>Places the camera image on a transparent page, in <see cref="PipelineContext.rtTempBlend"/>.</summary>
    protected static void BlendCameraRT2Shotcut(PipelineContext ctx, Rect panel) =>
        renderTexQuadKernel.At(panel).Run(ctx.rtTempBlend, ctx.rtCamera, mask: ctx.rtMask);

    /// <summary>Makes the page transparent outside the mask.</summary>
    protected static void CutByMask(PipelineContext ctx) => Step(ctx, cutByMaskKernel, ctx.Backdrop);

    /// <summary>Enlarges the panel's part of the page into <see cref="PipelineContext.rtTemp"/>, transparent outside the mask.</summary>
    protected static void CreateFocusRTByMask(PipelineContext ctx, Rect panel) =>
        cutByMaskFocusKernel.At(panel).Run(ctx.rtTemp!, ctx.Backdrop, mask: ctx.rtMask);

    /// <summary>
    /// Encodes a page of linear colours for display, into <see cref="PipelineContext.rtTempBlend"/>. Layer files and camera images are
    /// already encoded, and would be washed out.
    /// </summary>
    protected static void GamaRT(PipelineContext ctx) => gamaKernel.Run(ctx.rtTempBlend, ctx.Backdrop);

    static void Step(PipelineContext ctx, Kernel kernel, Texture? src = null)
    {
        kernel.Run(ctx.rtTempBlend, src, ctx.Backdrop, ctx.rtMask);
        ctx.SwitchRT();
    }

    /// <summary>Draws one layer: its colour if it has no path, otherwise its image.</summary>
    protected virtual void BlendTovixLayer(PipelineContext ctx, TovixLayer2D root, TovixLayer2D layer)
    {
        if (layer is { Path: "", BgColor: { } color }) FillTextureMask(ctx, color);
        else if (ctx.GetTex(layer.Path) is { } image && layer.LayerType != LayerType.Render) DoBlendTovixLayer(ctx, root, layer, image);
    }

    protected virtual void DoBlendTovixLayer(PipelineContext ctx, TovixLayer2D root, TovixLayer2D layer, Texture image) =>
        BlendImage(ctx, layer, image, layer.BlendMode);

    protected static void BlendImage(PipelineContext ctx, TovixLayer2D layer, Texture image, int blendMode)
    {
        if (layer.LayerType != LayerType.QuadStable) BlendTexture(ctx, image, blendMode, layer.Opacity);
        else BlendTexOnTexByPos(ctx, image, blendMode, layer.Opacity, new(layer.Mask[0], layer.Mask[1]));
    }

    /// <summary>Draws every layer that follows the 3D image, where its own panel overlaps the active one.</summary>
    protected void BlendUpperLayers(PipelineContext ctx, TovixLayer2D root)
    {
        for (var i = ctx.activeIndex; i < root.Nodes.Count; i++)
        {
            var isAbove = i > ctx.activeIndex;
            foreach (var layer in LayerTree.ListTovixLayer2D(root.Nodes[i]))
            {
                if (isAbove)
                {
                    CreateClippedMask(ctx, root, root.Nodes[i], isOutside: false);
                    BlendTovixLayer(ctx, root, layer);
                }
                isAbove |= layer.LayerType == LayerType.Render;
            }
        }
    }

    protected static TovixLayer2D ActivePanel(PipelineContext ctx, TovixLayer2D root) => root.Nodes[ctx.activeIndex];
    protected static Rect ActiveRect(PipelineContext ctx, TovixLayer2D root) => ProtocalTools.MaskToRect(ActivePanel(ctx, root));
}
