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

    protected override void DoBlendTovixLayer(PipelineContext ctx, TovixLayer2D root, TovixLayer2D layer, Texture image)
    {
        if (layer.LayerType != LayerType.QuadStable)
            BlendTextureTopFocus(ctx, image, layer.BlendMode, layer.Opacity, ActiveRect(ctx, root));
    }
}
