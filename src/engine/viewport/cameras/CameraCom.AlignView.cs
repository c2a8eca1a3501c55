using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

// Aligning the view to an object, which then follows the view.
public sealed partial class CameraCom
{
    bool isAligning;   // also after a request for an object that is not there, until it is ended
    Alignment? alignment;   // null if no object follows the view

    public bool IsAlignViewing => alignment != null;

    /// <summary>Whether the view always looks at its target, because what moves with it does.</summary>
    internal bool LooksAtTarget => alignment is { IsAimFixed: true } || !IsOnDetour && Viewed is { isTargetCamera: true };

    /// <summary>Why the view has to stay: what moves with it cannot be moved. Null if the view is free.</summary>
    string? ViewHold => alignment != null ? alignment.Hold : LayerCom.Get.IsViewModeCamera ? Current?.Hold : null;

    /// <summary>Whether the view has to stay. The user is then told why.</summary>
    internal bool KeepsView() => Current is { } camera && Keeps(camera);

    /// <summary>Whether a camera has to stay where it is. The user is then told why.</summary>
    internal bool Keeps(ArchiveCamera camera)
    {
        if ((camera.IsCurrent ? ViewHold : camera.Hold) is not { } hold) return false;
        Log.Warn(hold);
        EventManager.Tips(hold);
        return true;
    }

    void OnAlignViewToSelected(AlignViewToSelected request)
    {
        EndAlignViewToSelected();
        if (!request.IsBegin || Viewed == null) return;
        isAligning = true;
        BeginDetour();
        if (ArchiveCom.Get.GetGoEntityByIndex(request.Index)?.Get<ArchiveBase>() is not { } node) return;
        alignment = new(node);
        alignment.Begin();
        SaveVirtualCamera();
        Start(FollowView(alignment));
    }

    IEnumerator<Wait> FollowView(Alignment followed)
    {
        while (alignment == followed && followed.IsAlive)
        {
            followed.Follow();
            yield return Wait.Frame;
        }
        if (alignment == followed) EndAlignViewToSelected();
    }

    /// <summary>Ends what has borrowed the view. Call this before another one is shown, or it counts as the work of the user.</summary>
    internal void LeaveView()
    {
        EndAlignViewToSelected();
        Closeup.End();
        EndDetour();
    }

    void EndAlignViewToSelected()
    {
        if (!isAligning) return;
        isAligning = false;
        var ended = alignment;
        alignment = null;
        ended?.End();
        if (ended is { IsAlive: true } && ended.Node.Get<GoEntity>() is { } entity) Select(entity);
        InputCom.Get.fps = false;
        EndDetour();
        Viewed?.SetUp(InputCom.Get.optCamera);
        EventManager.Post(UIEvent.MAIN_UI_LOCK_MENU, false);   // the user need not have ended this with the menu's button
    }

    /// <summary>Moves the view to a viewpoint, in walk mode and with nothing selected.</summary>
    public void AlignViewToTran(Quaternion rotation, Vector3 position)
    {
        View = Viewpoint.Looking(position, rotation, metres: 0.1f);
        ShowView();
        InputCom.Get.fps = true;
        InputCom.Get.UnSelectTargetObject();
    }
}
