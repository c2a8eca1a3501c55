using Tovix.Platform;

namespace Tovix3.Painting;

/// <summary>Flattens what lies above the 3D image inside the active panel. Without their backdrop, all layers blend as normal.</summary>
public sealed class BlendTopPipeline : PipelineBase
{
    public override void Blend(PipelineContext ctx, TovixLayer2D root)
    {
        FillTexture(ctx, null);
        BlendUpperLayers(ctx, root);
    }

    protected override void DoBlendTovixLayer(PipelineContext ctx, TovixLayer2D root, TovixLayer2D layer, Texture image)
    {
        Log.Info($"渲染图片 : {layer.Path} ==> ");
        BlendImage(ctx, layer, image, NormalMode);
    }
}
