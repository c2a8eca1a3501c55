using System.Numerics;
using Tovix.Platform;
using static Tovix3.SetMiniView.Types;

namespace Tovix3;

// The mini view: a picture-in-picture of the free view or of another scene camera.
public sealed partial class LayerCom : ISettle
{
    ArchiveCamera? miniCamera;
    (Vector2 Place, Vector2 Size)? lastMiniFrame;   // in the scene before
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
        Start(PlaceAtFrameEnd(message.Position));
    }

    // Only then has the painting service chosen the texture to show.
    IEnumerator<Wait> PlaceAtFrameEnd(Position? rect)
    {
        yield return Wait.FrameEnd;
        if (!layers.Alive()) yield break;
        if (rect is { Z: > 0 }) SetMiniViewRect(rect.X, rect.Y, rect.Z, rect.W);
        else ResizeMiniView();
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

    /// <summary>Fits the picture into the frame.</summary>
    public void ResizeMiniView()
    {
        var size = miniFrame.Size;
        var texture = layers!.miniView.mainCameraLayer.Texture;
        Log.Info($"SetMiniViewRect : rt : {texture} w : {texture?.Width} h : {texture?.Height}");
        if (texture != null) size = new Vector2(texture.Width, texture.Height) * Math.Min(size.X / texture.Width, size.Y / texture.Height);
        Log.Info($"SetMiniViewRect : w : {size.X} h : {size.Y}");
        layers.miniView.Node.Size = size;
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
