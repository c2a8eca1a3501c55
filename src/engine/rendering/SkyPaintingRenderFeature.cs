using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>Draws the background and the grid of the scene over the sky, under everything transparent.</summary>
public sealed class SkyPaintingRenderFeature : RenderFeature
{
    public SkyPaintingRenderFeature() => When = When.AfterSky;

    /// <summary>For whatever alters the grid or the background, or whether they are shown.</summary>
    public static void Invalidate() => RenderFeatureUtils.GetRendererFeature<SkyPaintingRenderFeature>()?.Redraw();

    public override void Draw(CameraFrame frame)
    {
        if (!Drawing.Volumes.Get<SkyPainting>().isOpen.Value || !LayerCom.Get.CheckRenderCamera(frame.Camera)) return;
        if (Ring.Get.GetGoEntities<SceneLine>() is not [.., var entity] || entity.Get<SceneLine>() is not { } lines) return;
        lines.RenderSkyboxObject(frame);
        lines.RenderObject(frame);
    }
}
