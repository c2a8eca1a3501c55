namespace Tovix3.Painting;

/// <summary>Draws the live page, with the flattened upper layers, in a single step into <see cref="PipelineContext.rtTemp"/>.</summary>
public sealed class BlendDynamicPipeline : PipelineBase
{
    public override void Blend(PipelineContext ctx, TovixLayer2D root)
    {
        CreateMask(ctx, ActivePanel(ctx, root));
        BlendCameraRTWithTop(ctx, ActiveRect(ctx, root));
    }
}
