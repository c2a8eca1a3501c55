using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// A camera's viewpoint. Its lens and effects are left out: editing them adds no record, so stepping back would discard those edits.
/// </summary>
public sealed class OpCommitCamera(ArchiveCamera camera) : IOperCommit
{
    readonly string id = camera.Object.Name;
    readonly Vector3 position = camera.ViewTransform.Position;
    readonly Quaternion rotation = camera.ViewTransform.Rotation;
    readonly Vector3 orbitTarget = camera.tPos;

    public object Subject => id;

    public bool Matches(OpCommitCamera other) => position == other.position && rotation == other.rotation;

    public void Undo()
    {
        if (!camera.Alive()) return;
        Log.Info("Undo VCamrea : " + id);
        camera.ViewTransform.Position = position;
        camera.ViewTransform.Rotation = rotation;
        camera.tPos = orbitTarget;
        if (!camera.IsCurrent)
        {
            ModelSublineCom.Get.UpdatePivotPoint();
            return;
        }
        InputCom.Get.StopCameraOptCoroutine();
        camera.UpdateVirtualPosToCamera(isAnim: true, InputCom.Get.UpdateCameraAngleData);
    }
}
