namespace Tovix3.Painting;

/// <summary>Draws the active panel alone, enlarged to fill <see cref="PipelineContext.rtTemp"/>.</summary>
public sealed class BlendFocusPipeline : PipelineBase
{
    public override void Blend(PipelineContext ctx, TovixLayer2D root) => BlendCameraRTWithTopFocus(ctx, root);
}
