/*
 * Holds a camera from Open to Close and hands on its newest picture at each Read; a missing camera
 * or denied permission ends in Fail.
 */
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The last camera that the system lists.</summary>
public sealed class WebCamSource : ImageSource
{
    public const string NoCamera = "没有找到摄像头，可以选择视频或照片";

    Webcam? camera;

    protected override void Open()
    {
        camera = Webcam.Open(Settings.ScreenWidth, Settings.ScreenHeight);
        if (camera != null) return;
        Log.Warn("如果尝试在电脑下打开，要有摄像头才会执行初始化");
        Fail(NoCamera);
    }

    protected override Pixels? Read()
    {
        if (!camera!.IsDenied) return camera.ReadNewest();
        Fail("没有使用摄像头的权限，可以选择视频或照片");
        return null;
    }

    protected override void Close()
    {
        // Still null when Open found no camera, because Fail gets here through Stop.
        camera?.Dispose();
        camera = null;
    }
}
