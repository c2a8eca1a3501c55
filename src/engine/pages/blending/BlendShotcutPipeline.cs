using Tovix3.Tools;

namespace Tovix3.Painting;

/// <summary>Cuts the camera image to a panel on a transparent page, in <see cref="PipelineContext.rtTempBlend"/>.</summary>
public sealed class BlendShotcutPipeline : PipelineBase
{
    public override void Blend(PipelineContext ctx, TovixLayer2D panel)
    {
        CreateMask(ctx, panel);
        BlendCameraRT2Shotcut(ctx, ProtocalTools.MaskToRect(panel));
    }
}
