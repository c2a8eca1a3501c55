using Tovix.Platform;

namespace Tovix3.Painting;

/// <summary>
/// After post-processing, removes the background from the main and mini cameras' images and blends them into the page. For a depth shot
/// it also copies the main camera's depth.
/// </summary>
public sealed class FrontCovertImgRenderFeature : RenderFeature
{
    readonly Material depthCut = new("tovix3/Painting/DepthCut", "depth cut");
    readonly Material depthOutput = new("tovix3/Painting/DepthOutput", "depth output");

    public FrontCovertImgRenderFeature() => When = When.AfterPost;

    public override void Draw(CameraFrame frame)
    {
        var camera = frame.Camera;
        if (!Drawing.Volumes.Get<FrontCovertImg>().hasFrontCovert.Value || !LayerCom.Get.CheckDepthCutNeededCamera(camera)) return;
        if (PaintingCom.Get.IsDepthCopy && camera == LayerCom.Get.cameraMain && ResCom.Get.GetDepthCopyRT() is { } depth)
            Drawing.Blit(frame.Target, depth, depthOutput);
        if (ResCom.Get.GetLayerRT(camera) is not { } layer) return;
        Drawing.Blit(frame.Target, layer, depthCut);
        if (PaintingCom.Get.preLoadTexDone) PaintingCom.Get.BlendPageAfterPost(camera);
    }
}
