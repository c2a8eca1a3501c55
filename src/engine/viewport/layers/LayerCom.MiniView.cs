using Tovix.Platform;
using static Tovix3.SetMiniView.Types;

namespace Tovix3;

// The mini view: a picture-in-picture of the free view or of another scene camera.
public sealed partial class LayerCom : ISettle
{
    ArchiveCamera? miniCamera;
    (SceneLook, string Effects) miniLook;   // of the mini view's camera
    SceneLook? lookOfView;   // while the mini view is drawn with another one

    public bool isMiniVOpen { get; private set; }
    /// <summary>The camera that the mini view shows: 0 for the deputy camera, n for "c_n", and -1 before one is chosen.</summary>
    public int miniCameraIndex { get; private set; } = -1;
    public string miniVCameraID => "c_" + Math.Max(miniCameraIndex, 0);

    public RectNode miniFrame => (RectNode)layers!.miniView.Transform.Parent!;

    void SetMiniViewRecv(SetMiniView message)
    {
        Log.Info($"SetMiniView : [{message.Oper}] ==> {message.CameraIndex}");
        if (!layers.Alive()) return;
        if (message.Oper is OperType.Open or OperType.Close) isMiniVOpen = message.Oper == OperType.Open;
        SetMiniViewActive(isMiniVOpen);
        if (!isMiniVOpen || message.CameraIndex >= 0 && !ShowInMini(message.CameraIndex)) return;
        // Placement waits for the end of the frame, when the painting service has chosen the texture to show.
        if (message.Position is { Z: > 0 } rect) Start(PlaceAtFrameEnd(rect));
    }

    IEnumerator<Wait> PlaceAtFrameEnd(Position rect)
    {
        yield return Wait.FrameEnd;
        if (layers.Alive()) SetMiniViewRect(rect.X, rect.Y, rect.Z, rect.W);
    }

    bool ShowInMini(int index)
    {
        var camera = CameraCom.FindByIndex(index);
        if (camera == null && index > 0)
        {
            Log.Error($"There is no camera \"c_{index}\"; GetCameraNodeList has them");
            return false;
        }
        miniCameraIndex = index;
        miniCamera = camera;
        var pageTarget = index == 0 ? null : ResCom.Get.GetMiniShotRT();
        cameraMini.Target = pageTarget ?? ResCom.Get.CreateDeputyMiniCameraRT();
        SetMiniCameraRT(cameraMini.Target);
        SyncMiniCamera();
        return true;
    }

    public void SetMiniViewActive(bool active) =>
        layers!.miniView.Object.Active = miniFrame.Object.Active = cameraMini.Object.Active = active;

    /// <summary>Places the mini view, in window pixels. Unless x is positive, only the size changes.</summary>
    public void SetMiniViewRect(float x, float y, float width, float height)
    {
        if (x > 0) miniFrame.Anchored = new(x, y);
        miniFrame.Size = new(width, height);
        ResizeMiniView();
    }

    /// <summary>Portrait images keep their aspect ratio at the frame's height; other images fill the frame.</summary>
    public void ResizeMiniView()
    {
        var frame = miniFrame.Size;
        var texture = layers!.miniView.mainCameraLayer.Texture;
        Log.Info($"SetMiniViewRect : rt : {texture} w : {texture?.Width} h : {texture?.Height}");
        var isPortrait = texture != null && texture.Height > texture.Width;
        var width = isPortrait ? frame.Y * texture!.Width / texture.Height : frame.X;
        Log.Info($"SetMiniViewRect : w : {width} h : {frame.Y}");
        layers.miniView.Node.Size = new(width, frame.Y);
    }

    /// <summary>The scene camera whose picture a camera of the viewport draws.</summary>
    internal ArchiveCamera? CameraOf(Camera camera) => camera == cameraMini ? miniCamera : CameraCom.Get.Current;

    /// <summary>
    /// Goes over to the free view if the camera has been deleted. An edit of the camera's look changes nothing in the scene, so the picture
    /// would stay as it is.
    /// </summary>
    void RefreshMiniView()
    {
        if (miniCameraIndex < 0 || !layers.Alive() || !miniFrame.Object.Active) return;
        if (!miniCamera.Alive())
        {
            ShowInMini(CameraCom.FindByIndex(miniCameraIndex) == null ? 0 : miniCameraIndex);
            ResizeMiniView();
        }
        if (miniCamera is not { IsCurrent: false }) return;
        var look = (miniCamera.Look, miniCamera.volumeProfile.Write());
        if (look == miniLook) return;
        miniLook = look;
        cameraMini.Redraw();
    }

    void ISettle.Settle(in Tick frame)
    {
        if (isMiniVOpen && miniCameraIndex >= 0 && layers.Alive()) SyncMiniCamera();
    }

    // Copies the lens as well as the transform, so that the framing matches.
    void SyncMiniCamera()
    {
        if (!miniCamera.Alive()) return;
        var source = miniCameraIndex == 0 ? cameraDeputy.Transform : miniCamera.ViewTransform;
        cameraMini.Transform.Position = source.Position;
        cameraMini.Transform.Rotation = source.Rotation;
        miniCamera.SetUp(cameraMini);
    }

    // The scene has the sky, background and effects of the camera in use.
    void BeginCamera(Camera camera)
    {
        if (!layers.Alive() || camera != cameraMini || !miniCamera.Alive() || miniCamera.IsCurrent) return;
        lookOfView = SceneLook.Current;
        miniCamera.Look.Apply();
    }

    void EndCamera(Camera camera)
    {
        if (lookOfView is not { } look) return;
        look.Apply();
        lookOfView = null;
        _ = Drawing.Volumes.Get<LensDistortion>();   // blends the effects now, or the view would be drawn again in the next frame
    }
}
