using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

// Aligning the view to an object: the object then follows the view unless it is locked, which is how lights are aimed.
public sealed partial class CameraCom
{
    /// <param name="Mode">Undo ends it, because the object would go on following the view.</param>
    /// <param name="Detour">Null if the view is aligned to its own camera, which then stays where the user has aimed it.</param>
    /// <param name="Motion">That of the object that the view is aligned to; null if that is the camera itself.</param>
    /// <param name="Target">The part of the object that follows the view: the body of a target camera.</param>
    sealed record Alignment(TemporaryMode Mode, Detour? Detour, Motion? Motion = null, Transform? Target = null);

    Alignment? alignment;

    public bool IsAlignViewing => alignment is { Target: not null };

    void OnAlignViewToSelected(AlignViewToSelected request)
    {
        EndAlignViewToSelected();
        if (request.IsBegin) BeginAlignViewToSelected(request.Index);
    }

    void BeginAlignViewToSelected(int index)
    {
        if (Current is not { } camera) return;
        var node = ArchiveCom.Get.GetGoEntityByIndex(index)?.Get<ArchiveBase>();
        var detour = node == camera ? null : new Detour(camera);
        alignment = new(new(EndAlignView, detour == null ? null : detour.Suspend), detour);
        if (node == null || node == camera) return;
        var target = node is ArchiveCamera { isTargetCamera: true } other ? other.cameraTran : node.Transform;
        alignment = alignment with { Motion = OperStackCom.Get.BeginMotion(node), Target = target };
        AlignViewToTran(target.Rotation, target.Position);
        OperStackCom.Get.RecordViewIfMoved(camera);
        Start(FollowViewEachFrame(target));
    }

    // The object is not parented to the camera, so it keeps its place in the hierarchy.
    IEnumerator<Wait> FollowViewEachFrame(Transform target)
    {
        while (alignment?.Target == target && target.Alive())
        {
            MoveToView(target);
            yield return Wait.Frame;
        }
    }

    static void MoveToView(Transform target)
    {
        if (target.Object.Above<ArchiveBase>() is { IsLocked: true }) return;
        target.Position = InputCom.Get.curCameraTran.Position;
        target.Rotation = InputCom.Get.curCameraTran.Rotation;
    }

    /// <summary>Leaves the object at its new position and restores the viewpoint. Both are one undo step.</summary>
    void EndAlignViewToSelected()
    {
        if (alignment is not var (mode, detour, motion, target)) return;
        alignment = null;
        mode.Dispose();
        if (target.Alive())
        {
            MoveToView(target);
            if (target.Object.Above<GoEntity>() is { } entity) Select(entity);
        }
        InputCom.Get.fps = false;
        detour?.End();
        motion?.End();
        EventManager.Post(UIEvent.MAIN_UI_LOCK_MENU, false);   // the user need not have ended this with the menu's button
    }

    // The movement of the object is a step that undo can take back as usual.
    bool EndAlignView()
    {
        EndAlignViewToSelected();
        return false;
    }

    /// <summary>Moves the current camera to a viewpoint, in walk mode and with nothing selected.</summary>
    public void AlignViewToTran(Quaternion rotation, Vector3 position)
    {
        LookFrom(rotation, position, targetDistance: 0.1f);
        InputCom.Get.fps = true;
        InputCom.Get.UnSelectTargetObject();
    }

    /// <summary>Moves the current camera to a viewpoint, such as the one that is stored with a pose.</summary>
    public void AlignViewToTran2(Quaternion rotation, Vector3 position) => LookFrom(rotation, position, targetDistance: 2);

    void LookFrom(Quaternion rotation, Vector3 position, float targetDistance)
    {
        if (Current is not { } camera) return;
        camera.ViewTransform.Rotation = rotation;
        camera.ViewTransform.Position = position;
        targetPos = position + Vector3.Transform(Vector3.UnitZ, rotation) * targetDistance;
        InputCom.Get.StopCameraOptCoroutine();
        camera.UpdateVirtualPosToCamera(isAnim: false);
        InputCom.Get.UpdateCameraAngleData();
    }
}
