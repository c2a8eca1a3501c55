using Tovix.Platform;
using static Tovix3.TovixLayer2D.Types;

namespace Tovix3.Painting;

/// <summary>The active panel of the final page, enlarged into <see cref="PipelineContext.rtTemp"/>.</summary>
public sealed class BlendFinPageFocusPipeline : PipelineBase
{
    public override void Blend(PipelineContext ctx, TovixLayer2D root)
    {
        var panel = ActivePanel(ctx, root);
        CreateMask(ctx, panel);
        BlendCameraFocusRT(ctx, panel.BlendMode, panel.Opacity, ActiveRect(ctx, root));
        BlendUpperLayers(ctx, root);
    }

    // A fill or a placed image is first drawn on an empty page, which can then be enlarged like any other layer.
    protected override void BlendTovixLayer(PipelineContext ctx, TovixLayer2D root, TovixLayer2D layer)
    {
        if (layer is { Path: "", BgColor: { } color })
        {
            FillTexture(ctx, color);
            BlendTextureTopFocus(ctx, ctx.rtDstBlend, NormalMode, 1, ActiveRect(ctx, root));
        }
        else base.BlendTovixLayer(ctx, root, layer);
    }

    protected override void DoBlendTovixLayer(PipelineContext ctx, TovixLayer2D root, TovixLayer2D layer, Texture image)
    {
        if (layer.LayerType == LayerType.QuadStable)
        {
            FillTexture(ctx, null);
            BlendTexOnTexByPos(ctx, image, NormalMode, 1, new(layer.Mask[0], layer.Mask[1]));
            image = ctx.rtDstBlend;
        }
        BlendTextureTopFocus(ctx, image, layer.BlendMode, layer.Opacity, ActiveRect(ctx, root));
    }
}
