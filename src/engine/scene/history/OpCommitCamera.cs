using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>A snapshot of a camera's placement and settings.</summary>
public sealed class OpCommitCamera(ArchiveCamera camera) : IOperCommit
{
    readonly ArchiveNode node = camera.Archive().Clone();
    readonly string id = camera.Object.Name;

    public object Subject => id;

    public void Undo() => Ring.Get.Execute<ArchiveCamera>(camera =>
    {
        if (camera.Object.Name != id) return;
        Log.Info("Undo VCamrea : " + id);
        var input = InputCom.Get;
        input.StopCameraOptCoroutine();
        camera.Unpack(node.Clone());
        camera.UpdateVirtualPosToCamera(isAnim: true, input.UpdateCameraAngleData);
    });
}
