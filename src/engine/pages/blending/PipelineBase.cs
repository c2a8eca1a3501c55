using System.Numerics;
using Tovix.Platform;
using Tovix3.Tools;
using static Tovix3.TovixLayer2D.Types;

namespace Tovix3.Painting;

/// <summary>
/// A fixed sequence of blend steps. Unless a step says otherwise, it applies inside the current mask and leaves its result in
/// <see cref="PipelineContext.rtDstBlend"/>. Pipelines have no state.
/// </summary>
public abstract class PipelineBase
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

    public abstract void Blend(PipelineContext ctx, TovixLayer2D root);

    /// <summary>Limits the following steps to the node's quadrilateral. A node of any other shape lets everything through.</summary>
    protected static void CreateMask(PipelineContext ctx, TovixLayer2D node)
    {
        if (node is not { Shape: ShapeType.Quad, Mask.Count: >= 8 }) CreateDefaultMask(ctx);
        else DrawMask(ctx, RoundedUp(0), RoundedUp(4));

        Vector4 RoundedUp(int first) => Vector4.Round(
            new(node.Mask[first], node.Mask[first + 1], node.Mask[first + 2], node.Mask[first + 3]), MidpointRounding.ToPositiveInfinity);
    }

    protected static void CreateDefaultMask(PipelineContext ctx) => DrawMask(ctx, default, default);

    static void DrawMask(PipelineContext ctx, Vector4 ab, Vector4 cd)
    {
        if (ctx.MaskCorners == (ab, cd)) return;
        ctx.MaskCorners = (ab, cd);
        maskQuadKernel.With("ab", ab.X, ab.Y, ab.Z, ab.W).With("cd", cd.X, cd.Y, cd.Z, cd.W).Run(ctx.rtMask);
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

    protected static void BlendCameraRTWithTop(PipelineContext ctx, Rect panel) =>
        Step(ctx, blendRTKernel.Blending(NormalMode, 1).At(panel), ctx.rtCamera, ctx.rtSrcBlend);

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

    /// <summary>Makes everything outside the mask transparent.</summary>
    protected static void CutByMask(PipelineContext ctx) => Step(ctx, cutByMaskKernel, ctx.Backdrop);

    /// <summary>Places the camera image on a transparent page, in <see cref="PipelineContext.rtTempBlend"/>.</summary>
    protected static void BlendCameraRT2Shotcut(PipelineContext ctx, Rect panel) =>
        renderTexQuadKernel.At(panel).Run(ctx.rtTempBlend, ctx.rtCamera, mask: ctx.rtMask);

    static void Step(PipelineContext ctx, Kernel kernel, Texture? src = null, Texture? src2 = null)
    {
        kernel.Run(ctx.rtTempBlend, src, ctx.Backdrop, ctx.rtMask, src2);
        ctx.SwitchRT();
    }

    /// <summary>Draws one layer: its colour if it has no path, otherwise its image.</summary>
    protected void BlendTovixLayer(PipelineContext ctx, TovixLayer2D root, TovixLayer2D layer)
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

    /// <summary>Draws every layer that follows the 3D image, each inside its own panel.</summary>
    protected void BlendUpperLayers(PipelineContext ctx, TovixLayer2D root)
    {
        for (var i = ctx.activeIndex; i < root.Nodes.Count; i++)
        {
            var isAbove = i > ctx.activeIndex;
            foreach (var layer in LayerTree.ListTovixLayer2D(root.Nodes[i]))
            {
                if (isAbove)
                {
                    CreateMask(ctx, root.Nodes[i]);
                    BlendTovixLayer(ctx, root, layer);
                }
                isAbove |= layer.LayerType == LayerType.Render;
            }
        }
    }

    protected static TovixLayer2D ActivePanel(PipelineContext ctx, TovixLayer2D root) => root.Nodes[ctx.activeIndex];
    protected static Rect ActiveRect(PipelineContext ctx, TovixLayer2D root) => ProtocalTools.MaskToRect(ActivePanel(ctx, root));
}
