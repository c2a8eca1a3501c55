using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>A camera's viewpoint. Its lens and effects belong to the history of the scene.</summary>
public sealed class OpCommitCamera(ArchiveCamera viewed) : IOperCommit
{
    readonly int index = viewed.index;   // not the component, because a deleted camera can come back as another one
    readonly Viewpoint viewpoint = viewed.View;

    public bool Matches(OpCommitCamera other) => viewpoint.IsNear(other.viewpoint);

    public void Undo()
    {
        if (Ring.Get.GetGoEntity(index)?.Get<ArchiveCamera>() is not { } camera) return;
        Log.Info("Undo VCamrea : " + camera.Object.Name);
        camera.View = viewpoint;
        if (camera.IsViewed) camera.UpdateVirtualPosToCamera(isAnim: true);
        else ModelSublineCom.Get.UpdatePivotPoint();
    }
}
