using Tovix.Platform;
using VuVOD;
using static Tovix3.SetMiniView.Types;

namespace Tovix3;

// A small picture over the view: of the free view, or of what another camera of the scene sees.
public sealed partial class LayerCom : ISettle
{
    bool isMiniVOpen;
    ArchiveCamera? miniCamera;      // null: the deputy camera

    /// <summary>What the mini view shows: 0 the deputy camera, n the camera "c_n", -1 nothing yet.</summary>
    public int miniCameraIndex { get; private set; } = -1;
    public string miniVCameraID => "c_" + Math.Max(miniCameraIndex, 0);

    RectNode miniFrame => (RectNode)layers!.miniView.Transform.Parent!;

    void SetMiniViewRecv(SetMiniView message)
    {
        Log.Info($"SetMiniView : [{message.Oper}] ==> {message.CameraIndex}");
        if (!layers.Alive()) return;
        if (message.Oper is OperType.Open or OperType.Close) isMiniVOpen = message.Oper == OperType.Open;
        SetMiniViewActive(isMiniVOpen);
        if (!isMiniVOpen || message.CameraIndex >= 0 && !ShowInMini(message.CameraIndex)) return;
        // By then the painting has said which picture of the camera is shown.
        if (message.Position is { Z: > 0 } place) Start(Place(place));
    }

    IEnumerator<Wait> Place(Position place)
    {
        yield return Wait.FrameEnd;
        if (layers.Alive()) SetMiniViewRect(place.X, place.Y, place.Z, place.W);
    }

    bool ShowInMini(int index)
    {
        ArchiveCamera? camera = null;
        if (index > 0)
        {
            Ring.Get.Execute<ArchiveCamera>(c => { if (c.cameraIndex == index) camera = c; });
            if (camera == null)
            {
                Log.Error($"SetMiniView : 未找到对应的相机c_{index}，请检查");
                return false;
            }
        }
        (miniCameraIndex, miniCamera) = (index, camera);
        // Painted layers frame what a camera shoots, never the free view.
        layers!.miniView.topCameraLayer.Object.Active = layers.miniView.bomCameraLayer.Object.Active = index != 0;
        cameraMini.Target = index == 0 ? ResCom.Get.CreateDeputyMiniCameraRT() : ResCom.Get.GetMiniCameraRT() ?? ResCom.Get.CreateDeputyMiniCameraRT();
        SetMiniCameraRT(cameraMini.Target);
        FollowInMini();
        return true;
    }

    public void SetMiniViewActive(bool active) =>
        layers!.miniView.Object.Active = miniFrame.Object.Active = cameraMini.Object.Active = active;

    /// <summary>Pixels of the window. Without a place it is only resized.</summary>
    public void SetMiniViewRect(float x, float y, float width, float height)
    {
        if (x > 0) miniFrame.Anchored = new(x, y);
        miniFrame.Size = new(width, height);
        ResizeMiniView();
    }

    /// <summary>Upright pictures keep their shape, in the frame's height.</summary>
    public void ResizeMiniView()
    {
        var (frame, picture) = (miniFrame.Size, layers!.miniView.mainCameraLayer.Texture);
        var isUpright = picture != null && picture.Height > picture.Width;
        layers.miniView.Node.Size = isUpright ? new(frame.Y * picture!.Width / picture.Height, frame.Y) : frame;
    }

    void ISettle.Settle(in Tick frame)
    {
        if (isMiniVOpen && miniCameraIndex >= 0 && layers.Alive()) FollowInMini();
    }

    // With its lens, or it would not be the same picture.
    void FollowInMini()
    {
        if (miniCameraIndex > 0 && !miniCamera.Alive()) return;
        var (eye, mini) = (miniCamera?.ViewTransform ?? cameraDeputy.Transform, cameraMini);
        (mini.Transform.Position, mini.Transform.Rotation) = (eye.Position, eye.Rotation);
        mini.FieldOfView = miniCamera is { } camera ? TovixUtils.ToLerp(camera.cameraNode.Area, 1, 179) : cameraDeputy.FieldOfView;
    }
}
