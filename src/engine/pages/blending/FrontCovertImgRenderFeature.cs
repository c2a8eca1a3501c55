using Tovix.Platform;

namespace Tovix3.Painting;

/// <summary>
/// Has the main and mini cameras draw without a background, and blends their images into the page after post-processing. For a depth shot
/// it also copies the main camera's depth.
/// </summary>
public sealed class FrontCovertImgRenderFeature : RenderFeature
{
    readonly Material depthOutput = new("tovix3/Painting/DepthOutput", "depth output");

    public FrontCovertImgRenderFeature() => When = When.AfterPost;

    // Not cut out by depth afterwards: that leaves jagged outlines with a fringe of the background's colour.
    public override bool HidesBackground(Camera camera) => Drawing.Volumes.Get<FrontCovertImg>().hasFrontCovert.Value
        && LayerCom.Get.CheckDepthCutNeededCamera(camera) && (PaintingCom.Get.IsShoting || ResCom.Get.IsPageTarget(camera.Target));

    public override bool AppliesTo(Camera camera) => HidesBackground(camera) && !PaintingCom.Get.IsShoting;

    public override void Draw(CameraFrame frame)
    {
        var camera = frame.Camera;
        if (PaintingCom.Get.IsDepthCopy && camera == LayerCom.Get.cameraMain && ResCom.Get.GetDepthCopyRT() is { } depth)
            Drawing.Blit(frame.Target, depth, depthOutput);
        if (PaintingCom.Get.preLoadTexDone) PaintingCom.Get.BlendPageAfterPost(camera);
    }
}
