using System.Numerics;
using RuruzAdi;
using Tovix.Platform;

namespace Tovix3;

// The view looks through a camera, which goes where the user moves the view. Only on a detour the camera stays behind. An object to which
// the view is aligned meanwhile follows it.
public sealed partial class CameraCom : ILateUpdate
{
    ArchiveCamera? freeView;
    ArchiveCamera? lastShot;
    Viewpoint? detour;
    bool endsWhenMoved;   // the detour
    Alignment? alignment;   // null if no object follows the view

    /// <summary>
    /// The camera whose picture the user sees. That is the current one, unless a host has made a shot camera current in the free view.
    /// </summary>
    internal ArchiveCamera? Viewed => Current is { cameraIndex: > 0 } && LayerCom.Get.IsViewModeDefault ? FreeView : Current;

    ArchiveCamera? FreeView
    {
        get
        {
            if (!freeView.Alive()) freeView = FindByIndex(0);
            return freeView;
        }
    }

    internal bool IsOnDetour => detour != null;
    public bool IsAlignViewing => alignment != null;

    /// <summary>Whether the view always looks at its target, because what moves with it does.</summary>
    internal bool LooksAtTarget => alignment is { IsAimFixed: true } || !IsOnDetour && Viewed is { isTargetCamera: true };

    /// <summary>Why the view has to stay: what moves with it cannot be moved. Null if the view is free.</summary>
    string? ViewHold => alignment != null ? alignment.Hold : LayerCom.Get.IsViewModeCamera ? Current?.Hold : null;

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

    /// <summary>The view as the working camera shows it, which may be on its way there.</summary>
    internal Viewpoint Picture => Viewed?.RenderCamera.Transform is not { } picture ? View
        : View with { Position = picture.Position, Rotation = picture.Rotation };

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

    /// <summary>Whether the view has to stay. The user is then told why.</summary>
    internal bool KeepsView() => Viewed is { } camera && Keeps(camera);

    /// <summary>Whether a camera has to stay where it is. The user is then told why.</summary>
    internal bool Keeps(ArchiveCamera camera)
    {
        if ((camera.IsViewed ? ViewHold : camera.Hold) is not { } hold) return false;
        Log.Warn(hold);
        EventManager.Tips(hold);
        return true;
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

    /// <summary>Ends what has borrowed the view. Call this before another one is shown, or it counts as the work of the user.</summary>
    internal void LeaveView()
    {
        EndAlignViewToSelected();
        Closeup.End();
        EndDetour();
    }

    void OnAlignViewToSelected(AlignViewToSelected request)
    {
        LeaveView();
        if (!request.IsBegin) return;
        if (Viewed == null)
        {
            Log.Warn(NoCurrentCamera);
            return;
        }
        BeginDetour();   // also if the object is not there: the view returns at the end
        if (ArchiveCom.Get.GetGoEntityByIndex(request.Index)?.Get<ArchiveBase>() is not { } node) return;
        alignment = new(node);
        alignment.Begin();
    }

    void EndAlignViewToSelected()
    {
        if (alignment is not { } ended) return;
        alignment = null;
        ended.End();
        InputCom.Get.fps = false;
        Viewed?.SetUp(InputCom.Get.optCamera);
        EventManager.Post(UIEvent.MAIN_UI_LOCK_MENU, false);   // the user need not have ended this with the menu's button
    }

    void ILateUpdate.LateUpdate(in Tick frame)
    {
        if (alignment is { IsAlive: false }) LeaveView();
        alignment?.Follow();
        if (Current is { cameraIndex: 0 }) AimMainCamera();
    }

    /// <summary>Keeps the render camera of pages and control images at the last shot camera while the free view is current.</summary>
    void AimMainCamera()
    {
        if (!lastShot.Alive()) lastShot = FindByName(FirstShot);
        if (lastShot == null) return;
        var picture = LayerCom.Get.cameraMain;
        picture.Transform.Position = lastShot.ViewTransform.Position;
        picture.Transform.Rotation = lastShot.ViewTransform.Rotation;
        lastShot.SetUp(picture);
    }

    /// <summary>Moves the view to a viewpoint, in walk mode and with nothing selected.</summary>
    public void AlignViewToTran(Quaternion rotation, Vector3 position)
    {
        View = Viewpoint.Looking(position, rotation, metres: 0.1f);
        ShowView();
        InputCom.Get.fps = true;
        InputCom.Get.UnSelectTargetObject();
    }

    /// <summary>Moves the view to a viewpoint, such as the one that is stored with a pose.</summary>
    public void AlignViewToTran2(Quaternion rotation, Vector3 position)
    {
        if (KeepsView()) return;
        View = Viewpoint.Looking(position, rotation, metres: 2);
        ShowView();
        if (!IsOnDetour) Viewed?.CountMove(byEdit: true);
    }

    /// <summary>Puts the picture where the view is, and ends all movement.</summary>
    internal void ShowView() => Viewed?.UpdateVirtualPosToCamera(isAnim: false);

    /// <summary>
    /// Takes the view along with the working camera, which the user has moved. If the view has to stay, the working camera goes back
    /// instead, so that the user never composes a picture that nothing keeps.
    /// </summary>
    public void UpdateArchiveCameraPos()
    {
        var moved = Picture;
        if (Viewed == null) FreeView?.Viewpoint = moved;   // The user composes a view before a host has chosen a camera.
        else if (ViewHold is not { } hold)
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
}
