namespace Tovix3.Painting;

/// <summary>Draws the whole page, with the camera image between its layers, into <see cref="PipelineContext.rtTemp"/>.</summary>
public sealed class BlendFinPagePipeline : PipelineBase
{
    public override void Blend(PipelineContext ctx, TovixLayer2D root) => BlendCameraRTWithTop(ctx, root, isPanelOnly: false);
}
