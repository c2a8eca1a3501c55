using System.Numerics;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>A camera's viewpoint. Its lens and effects belong to the history of the scene.</summary>
public sealed class OpCommitCamera(ArchiveCamera viewed) : IOperCommit
{
    readonly int index = viewed.index;   // not the component, because a deleted camera can come back as another one
    readonly Vector3 position = viewed.ViewTransform.Position;
    readonly Quaternion rotation = viewed.ViewTransform.Rotation;
    readonly Vector3 orbitTarget = viewed.tPos;

    // With a tolerance, because a tap orbits by zero degrees and leaves rounding errors.
    public bool Matches(OpCommitCamera other) =>
        Vector3.Distance(position, other.position) < 0.001f && Maths.Angle(rotation, other.rotation) < 0.05f;

    public void Undo()
    {
        if (Ring.Get.GetGoEntity(index)?.Get<ArchiveCamera>() is not { } camera) return;
        Log.Info("Undo VCamrea : " + camera.Object.Name);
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
