using System.Numerics;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

// A target camera always looks at an object that can be moved by itself. Its node stays behind: body and target move.
public sealed partial class ArchiveCamera
{
    // The newest change of body and target when the body last looked at the target.
    long aimedAt;

    /// <summary>A locator below this node; null for a camera that never had one.</summary>
    public Transform? targetTran { get; private set; }
    /// <summary>From the body to the target.</summary>
    public LineRenderer lineRenderer { get; private set; } = null!;

    public bool isTargetCamera { get => cameraNode.IsTargetCamera; private set => cameraNode.IsTargetCamera = value; }

    bool HasTarget => isTargetCamera && targetTran.Alive();

    void ILateUpdate.LateUpdate(in Tick frame)
    {
        if (HasTarget && !IsCurrent && Math.Max(cameraTran.Version, targetTran!.Version) != aimedAt) UpdateCameraAndTargetPos();
    }

    public void UpdateCameraAndTargetPos()
    {
        ShowTarget(true);
        Aim();
    }

    void Aim()
    {
        cameraTran.LookAt(targetTran!.Position);
        lineRenderer.Points = [cameraTran.Position, targetTran.Position];
        aimedAt = Math.Max(cameraTran.Version, targetTran.Version);
    }

    void ShowTarget(bool isShown)
    {
        lineRenderer.Object.Active = isShown;
        if (targetTran.Alive()) targetTran.Object.Active = isShown;
    }

    /// <summary>With a target, which is made if there is none; or free, at the place and with the view of the body.</summary>
    public void SwitchCameraMode(bool isTarget)
    {
        isTargetCamera = isTarget;
        if (isTarget)
        {
            if (!targetTran.Alive()) MakeTarget(Vector3.UnitZ);
            if (IsCurrent) ShowTarget(false);
            else UpdateCameraAndTargetPos();
            return;
        }
        var target = targetTran;
        DetachTarget();
        if (target.Alive() && target.Get<GoEntity>() is { } entity) Ring.Get.RemoveGoEntity(entity, destroy: true);
    }

    /// <summary>Free from now on; whoever calls it takes care of the object that was the target.</summary>
    public void DetachTarget()
    {
        ShowTarget(false);
        (targetTran, isTargetCamera) = (null, false);
        Free();
    }

    /// <summary>The same for a camera that is replaced by one of the other kind: its target stays for the way back.</summary>
    public void OnReplace(bool isTarget)
    {
        if (isTarget == isTargetCamera) return;
        if (isTarget)
        {
            if (!targetTran.Alive()) MakeTarget(Vector3.UnitZ);
            PlaceRoot(Vector3.Zero, Quaternion.Identity);
        }
        else Free();
        isTargetCamera = isTarget;
        ShowTarget(isTarget && !IsCurrent);
        ObjSelectCom.Get.OnOptSelect(ViewTransform, ObjType.Camera, null, updatePos: true, is3DSelected: true);
    }

    void MakeTarget(Vector3 position)
    {
        if (AssetsCom.Get.AddLocator() is not { } locator) return;
        locator.Get<ArchiveLocator>()!.isCameraTarget = true;
        targetTran = locator.Transform;
        targetTran.Position = position;
        targetTran.SetParent(Transform);
    }

    void Free()
    {
        PlaceRoot(cameraTran.Position, cameraTran.Rotation);
        (cameraTran.LocalPosition, cameraTran.LocalRotation) = (Vector3.Zero, Quaternion.Identity);
    }

    /// <summary>Body and target stay where they are.</summary>
    void PlaceRoot(Vector3 position, Quaternion rotation)
    {
        var (body, turn, target) = (cameraTran.Position, cameraTran.Rotation, targetTran.Alive() ? targetTran.Position : default);
        (Transform.Position, Transform.Rotation) = (position, rotation);
        (cameraTran.Position, cameraTran.Rotation) = (body, turn);
        if (targetTran.Alive()) targetTran.Position = target;
    }
}
