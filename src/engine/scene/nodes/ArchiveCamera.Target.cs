using System.Numerics;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

// A target camera always looks at a separately movable target. The body and the target move; the node itself does not.
public sealed partial class ArchiveCamera
{
    const float MinTargetMetres = 0.1f;

    // The newer of the body's and the target's transform versions when the body was last aimed.
    long aimedVersion;

    /// <summary>The target, a locator below this node. Null for a camera that has none.</summary>
    public Transform? targetTran { get; private set; }
    /// <summary>The line from the body to the target.</summary>
    public LineRenderer lineRenderer { get; private set; } = null!;

    public bool isTargetCamera { get => cameraNode.IsTargetCamera; private set => cameraNode.IsTargetCamera = value; }

    internal bool HasTarget => isTargetCamera && targetTran.Alive();

    void ILateUpdate.LateUpdate(in Tick frame)
    {
        ShowBody();
        if (HasTarget && AimVersion != aimedVersion) UpdateCameraAndTargetPos();
        MoveViewAlong();
    }

    long AimVersion => Math.Max(cameraTran.Version, targetTran!.Version);

    /// <summary>Takes the target along, because a saved target camera is aimed by that alone.</summary>
    public void SetOrbitTarget(Vector3 position)
    {
        tPos = position;
        if (!HasTarget) return;
        targetTran!.Position = position;
        if (IsCurrent) aimedVersion = AimVersion;
    }

    /// <summary>Aims the body at the target, if the camera has one.</summary>
    public void UpdateCameraAndTargetPos()
    {
        if (!HasTarget) return;
        ShowTarget();
        tPos = targetTran!.Position;
        cameraTran.LookAt(tPos);
        lineRenderer.Points = [cameraTran.Position, tPos];
        aimedVersion = AimVersion;
    }

    /// <summary>Shows the target while the camera aims at it, but not in the camera's own view.</summary>
    internal void ShowTarget()
    {
        var isShown = isTargetCamera && !IsCurrent;
        lineRenderer.Object.Active = isShown;
        if (targetTran.Alive()) targetTran.Object.Active = isShown && !DisplayLayerCom.Get.IsHidden(targetTran.Get<ArchiveLocator>()!);
    }

    /// <summary>
    /// Switches to a target camera, creating the target if needed, or to a free camera with the body's position and rotation.
    /// </summary>
    public void SwitchCameraMode(bool isTarget)
    {
        isTargetCamera = isTarget;
        if (isTarget)
        {
            if (!targetTran.Alive()) MakeTargetAhead();
            UpdateCameraAndTargetPos();
        }
        else
        {
            var target = targetTran;
            DetachTarget();
            if (target.Alive() && target.Get<GoEntity>() is { } entity) Ring.Get.RemoveGoEntity(entity, destroy: true);
        }
        if (IsCurrent) MarkAsViewed();   // only the part that holds the viewpoint is another one
    }

    /// <summary>Makes this a free camera. The caller is responsible for removing the former target.</summary>
    public void DetachTarget()
    {
        MakeFree();
        targetTran = null;
    }

    void MakeFree()
    {
        PlaceRoot(cameraTran.Position, cameraTran.Rotation, Transform.LocalScale * cameraTran.LocalScale);
        ResetBody();
        isTargetCamera = false;
        ShowTarget();
    }

    /// <summary>The body of a free camera is where the node is.</summary>
    void ResetBody() => Placement.Identity.ApplyTo(cameraTran);

    /// <summary>Switches between target camera and free camera, but keeps the target so that the switch can be reversed.</summary>
    public void OnReplace(bool isTarget)
    {
        if (isTarget == isTargetCamera) return;
        if (isTarget)
        {
            if (!targetTran.Alive()) MakeTargetAhead();
            PlaceRoot(Vector3.Zero, Quaternion.Identity, Transform.LocalScale);
            isTargetCamera = true;
            ShowTarget();
        }
        else MakeFree();
        if (IsCurrent) MarkAsViewed();   // as above
        ObjSelectCom.Get.OnOptSelect(ViewTransform, ObjType.Camera, null, updatePos: true, is3DSelected: true);
    }

    /// <summary>Creates the target where the camera looks, so that the view does not turn.</summary>
    void MakeTargetAhead()
    {
        var distance = Math.Max(Vector3.Distance(cameraTran.Position, tPos), MinTargetMetres);
        tPos = cameraTran.Position + cameraTran.Forward * distance;
        MakeTarget(tPos);
    }

    void MakeTarget(Vector3 position)
    {
        var locator = AssetsCom.Get.AddLocator()!;
        locator.Get<ArchiveLocator>()!.isCameraTarget = true;
        targetTran = locator.Transform;
        targetTran.Position = position;
        targetTran.SetParent(Transform);
    }

    /// <summary>Moves the node without changing the world transforms of the body and the target.</summary>
    void PlaceRoot(Vector3 position, Quaternion rotation, Vector3 scale)
    {
        var kept = new KeptPlaces(targetTran.Alive() ? [cameraTran, targetTran] : [cameraTran]);
        Transform.Position = position;
        Transform.Rotation = rotation;
        Transform.LocalScale = scale;
        kept.Restore();
    }
}
