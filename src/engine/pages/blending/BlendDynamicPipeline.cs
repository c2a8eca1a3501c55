namespace Tovix3.Painting;

/// <summary>
/// Brings a page that <see cref="BlendFinPagePipeline"/> has drawn up to date with a new camera image, which changes the active panel
/// only.
/// </summary>
public sealed class BlendDynamicPipeline : PipelineBase
{
    public override void Blend(PipelineContext ctx, TovixLayer2D root) => BlendCameraRTWithTop(ctx, root, isPanelOnly: true);
}
