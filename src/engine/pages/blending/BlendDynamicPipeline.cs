namespace Tovix3.Painting;

/// <summary>The live page: the camera image and the flattened upper layers, in a single step.</summary>
public sealed class BlendDynamicPipeline : PipelineBase
{
    public override void Blend(PipelineContext ctx, TovixLayer2D root)
    {
        CreateMask(ctx, ActivePanel(ctx, root));
        BlendCameraRTWithTop(ctx, ActiveRect(ctx, root));
    }
}
