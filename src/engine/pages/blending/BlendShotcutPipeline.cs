using Tovix3.Tools;

namespace Tovix3.Painting;

/// <summary>The camera image alone, cut to a panel on a transparent page. The result is <see cref="PipelineContext.rtTempBlend"/>.</summary>
public sealed class BlendShotcutPipeline : PipelineBase
{
    public override void Blend(PipelineContext ctx, TovixLayer2D panel)
    {
        CreateMask(ctx, panel);
        BlendCameraRT2Shotcut(ctx, ProtocalTools.MaskToRect(panel));
    }
}
