namespace Tovix3.Painting;

/// <summary>Puts the camera image and the layers above it on the page, each with its own blend mode.</summary>
public sealed class BlendFinPagePipeline : PipelineBase
{
    public override void Blend(PipelineContext ctx, TovixLayer2D root)
    {
        var panel = ActivePanel(ctx, root);
        CreateMask(ctx, panel);
        BlendCameraRT(ctx, panel.BlendMode, panel.Opacity, ActiveRect(ctx, root));
        BlendUpperLayers(ctx, root);
    }
}
