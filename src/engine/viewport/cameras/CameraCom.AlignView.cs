using System.Numerics;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

// Looking through an object: it goes where the view goes. Lamps are aimed so.
public sealed partial class CameraCom
{
    ArchiveCamera? alignCamera;             // the one that looks through it
    ArchiveNode? cameraAlignViewArchive;    // what that was before
    Transform? alignViewtargetTran;

    public bool IsAlignViewing => alignViewtargetTran != null;

    void OnAlignViewToSelected(AlignViewToSelected request)
    {
        EndAlignViewToSelected();
        if (request.IsBegin) BeginAlignViewToSelected(request.Index);
    }

    void BeginAlignViewToSelected(int index)
    {
        if (Current is not { } camera) return;
        (alignCamera, cameraAlignViewArchive) = (camera, camera.Archive());
        if (ArchiveCom.Get.GetGoEntityByIndex(index)?.Get<ArchiveBase>() is not { } node || node == camera) return;
        var target = node is ArchiveCamera { isTargetCamera: true } other ? other.cameraTran : node.Transform;
        LookFrom(target.Rotation, target.Position, ahead: 0.1f);
        InputCom.Get.fps = true;
        InputCom.Get.UnSelectTargetObject();
        camera.cameraNode.CanLateralTilt = false;
        alignViewtargetTran = target;
        Start(Carry(target));
    }

    // It is not hung on the camera: its place in the scene, and its parent, stay its own.
    IEnumerator<Wait> Carry(Transform target)
    {
        while (alignViewtargetTran == target && target.Alive())
        {
            TakeAlong(target);
            yield return Wait.Frame;
        }
    }

    static void TakeAlong(Transform target) => (target.Position, target.Rotation) = (InputCom.Get.curCameraTran.Position, InputCom.Get.curCameraTran.Rotation);

    /// <summary>The object stays where it was brought, and the camera goes back.</summary>
    void EndAlignViewToSelected()
    {
        var (target, camera, before) = (alignViewtargetTran, alignCamera, cameraAlignViewArchive);
        (alignViewtargetTran, alignCamera, cameraAlignViewArchive) = (null, null, null);
        if (target.Alive())
        {
            TakeAlong(target);
            if (target.Object.Above<GoEntity>() is { } entity) InputCom.Get.SelectTargetObject(entity, startOpt: true, isSendSelectEvt: true);
        }
        if (before == null) return;
        InputCom.Get.fps = false;
        if (!camera.Alive()) return;
        InputCom.Get.StopCameraOptCoroutine();
        camera.Unpack(before);
        if (!camera.IsCurrent) return;
        camera.UpdateVirtualPosToCamera(isAnim: false);
        camera.UpdateCameraNode();
        InputCom.Get.UpdateCameraAngleData();
    }

    /// <summary>For poses that want to be seen from a certain side: the current camera goes there.</summary>
    public void AlignViewToTran2(Quaternion rotation, Vector3 position) => LookFrom(rotation, position, ahead: 2);

    void LookFrom(Quaternion rotation, Vector3 position, float ahead)
    {
        if (Current is not { } camera) return;
        (camera.ViewTransform.Rotation, camera.ViewTransform.Position) = (rotation, position);
        targetPos = position + Vector3.Transform(Vector3.UnitZ, rotation) * ahead;
        InputCom.Get.StopCameraOptCoroutine();
        camera.UpdateVirtualPosToCamera(isAnim: false);
        InputCom.Get.UpdateCameraAngleData();
    }
}
