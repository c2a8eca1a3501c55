using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>Draws the scene's background and grid after the sky and before transparent objects.</summary>
public sealed class SkyPaintingRenderFeature : RenderFeature
{
    public SkyPaintingRenderFeature() => When = When.AfterSky;

    /// <summary>Requests a redraw. Call it when the grid, the background or their visibility changes.</summary>
    public static void Invalidate() => RenderFeatureUtils.GetRendererFeature<SkyPaintingRenderFeature>()?.Redraw();

    public override bool RisesAboveGround => Lines is { showXYZLine: true } lines && (lines.showY || lines.showZ);

    static SceneLine? Lines => Ring.Get.GetGoEntities<SceneLine>() is [.., var entity] ? entity.Get<SceneLine>() : null;

    public override void Draw(CameraFrame frame)
    {
        if (!Drawing.Volumes.Get<SkyPainting>().isOpen.Value || !LayerCom.Get.CheckRenderCamera(frame.Camera)) return;
        if (Lines is not { } lines) return;
        lines.RenderSkyboxObject(frame);
        lines.RenderObject(frame);
    }
}
