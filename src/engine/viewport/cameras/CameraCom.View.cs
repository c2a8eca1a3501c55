using System.Numerics;
using RuruzAdi;
using Tovix.Platform;

namespace Tovix3;

// The view looks through a camera, which goes where the user moves the view. Only on a detour the camera stays behind.
public sealed partial class CameraCom
{
    ArchiveCamera? freeView;
    Viewpoint? detour;
    bool endsWhenMoved;   // the detour

    /// <summary>
    /// The camera whose picture the user sees. That is the current one, unless a host has made a shot camera current in the free view.
    /// </summary>
    internal ArchiveCamera? Viewed
    {
        get
        {
            if (Current is not { cameraIndex: > 0 } || !LayerCom.Get.IsViewModeDefault) return Current;
            if (!freeView.Alive()) freeView = FindByIndex(0);
            return freeView;
        }
    }

    internal bool IsOnDetour => detour != null;

    /// <summary>Where the view is, or will be once it has stopped moving.</summary>
    internal Viewpoint View
    {
        get => detour ?? Viewed?.Viewpoint ?? new(InputCom.Get.curCameraTran.Position, InputCom.Get.curCameraTran.Rotation, Vector3.Zero);
        set
        {
            if (detour != null) detour = value;
            else Viewed?.Viewpoint = value;
        }
    }

    /// <summary>
    /// The orbit target of the working camera. Without a current camera it reads as zero. It ignores writes then, and while the view has to
    /// stay.
    /// </summary>
    public Vector3 targetPos
    {
        get => View.Target;
        set
        {
            if (ViewHold == null) View = View with { Target = value };
        }
    }

    /// <summary>
    /// Lets the view leave its camera for a while, so that nothing that is saved or undone meanwhile knows where it is. Its views have a
    /// history of their own.
    /// </summary>
    /// <param name="endsWhenMoved">Whether the camera follows as soon as the user moves the view, because that is then his own.</param>
    internal void BeginDetour(bool endsWhenMoved = false)
    {
        if (Viewed is not { } camera) return;
        if (detour == null)
        {
            SaveVirtualCamera();
            detour = camera.Viewpoint;
            OperStackCom.Get.ForgetDetour();
        }
        this.endsWhenMoved = endsWhenMoved;
    }

    /// <summary>Returns to the camera.</summary>
    internal void EndDetour(float seconds = 0)
    {
        if (detour == null) return;
        detour = null;
        if (Viewed is { } camera) InputCom.Get.ShowView(camera, seconds);
    }

    /// <summary>Ends the detour where it has led, as if the user had gone there.</summary>
    internal void StayOnDetour()
    {
        if (detour is not { } reached) return;
        detour = null;
        View = reached;
    }

    /// <summary>Puts the picture where the view is, and ends all movement.</summary>
    internal void ShowView() => Viewed?.UpdateVirtualPosToCamera(isAnim: false);

    /// <summary>The view as the working camera shows it, which may be on its way there.</summary>
    internal Viewpoint Picture => Viewed?.RenderCamera.Transform is not { } picture ? View
        : View with { Position = picture.Position, Rotation = picture.Rotation };

    /// <summary>
    /// Takes the view along with the working camera, which the user has moved. If the view has to stay, the working camera goes back
    /// instead, so that the user never composes a picture that nothing keeps.
    /// </summary>
    public void UpdateArchiveCameraPos()
    {
        var moved = Picture;
        if (ViewHold is not { } hold)
        {
            if (endsWhenMoved) detour = null;
            View = moved;
        }
        else if (!moved.IsNear(View))
        {
            EventManager.Tips(hold);
            ShowView();
        }
    }

    /// <summary>Records an undo step for the view, if it has moved since the last one.</summary>
    public void SaveVirtualCamera()
    {
        if (Viewed is not { } camera) return;
        Log.Info($"vCamera : {curVCameraId} name : {camera.Object.Name} style : {curCameraStyle}");
        OperStackCom.Get.RecordViewIfMoved(camera);
    }

    /// <summary>Moves the view to a viewpoint, such as the one that is stored with a pose.</summary>
    public void AlignViewToTran2(Quaternion rotation, Vector3 position)
    {
        if (KeepsView()) return;
        View = Viewpoint.Looking(position, rotation, metres: 2);
        ShowView();
        if (!IsOnDetour) Current?.CountMove();
    }
}
