using VuVOD;

namespace Tovix3;

/// <summary>The state of one figure: its placement, pose, face, materials and locks.</summary>
public sealed class OpCommitPose(ArchiveNode node, int id) : IOperCommit
{
    public OpCommitPose(ArchiveActor actor) : this(actor.Archive(), actor.index) { }

    public void Undo() => Ring.Get.GetGoEntity(id)?.Get<ArchiveActor>()?.UnpackEdits(node);
}
