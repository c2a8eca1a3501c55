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

    // With a tolerance, because a tap orbits by zero degrees and leaves rounding errors.
    public bool Matches(OpCommitCamera other) =>
        Vector3.Distance(position, other.position) < 0.001f && Maths.Angle(rotation, other.rotation) < 0.05f;

    public void Undo()
    {
        if (!camera.Alive()) return;
        Log.Info("Undo VCamrea : " + id);
        camera.ViewTransform.Position = position;
        camera.ViewTransform.Rotation = rotation;
        camera.SetOrbitTarget(orbitTarget);
        if (!camera.IsCurrent)
        {
            ModelSublineCom.Get.UpdatePivotPoint();
            return;
        }
        InputCom.Get.StopCameraOptCoroutine();
        camera.UpdateVirtualPosToCamera(isAnim: true, InputCom.Get.UpdateCameraAngleData);
    }
}
