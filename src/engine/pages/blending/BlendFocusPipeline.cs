namespace Tovix3.Painting;

/// <summary>The active panel of the live page, enlarged into <see cref="PipelineContext.rtTemp"/>.</summary>
public sealed class BlendFocusPipeline : PipelineBase
{
    public override void Blend(PipelineContext ctx, TovixLayer2D root)
    {
        CreateMask(ctx, ActivePanel(ctx, root));
        BlendCameraRTWithTopFocus(ctx, ActiveRect(ctx, root));
    }
}
