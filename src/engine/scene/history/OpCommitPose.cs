using System.Numerics;
using VuVOD;

namespace Tovix3;

/// <summary>How a figure stood: its place and its pose.</summary>
public sealed class OpCommitPose(ArchiveActor actor) : IOperCommit
{
    const float Same = 1e-4f;   // of metres, and of quaternions: poses come back with rounding errors

    readonly ArchiveNode node = actor.Archive();
    readonly int id = actor.index;
    readonly PoseProp[] held = ConstraintCom.Get.GetPoseProps(actor.index);

    public object Subject => id;

    public void Undo()
    {
        if (Ring.Get.GetGoEntity(id)?.Get<ArchiveActor>() is not { } figure) return;
        figure.Unpack(node);
        ConstraintCom.Get.RestorePoseProps(id, held);
        ModelSublineCom.Get.SetTarget(null, null, updatePos: true);
        ObjSelectCom.Get.ResetRootPos();   // what is selected with a part of the figure would go the same way back once more
    }

    /// <summary>Nobody has moved the figure since.</summary>
    public bool IsLike(OpCommitPose other) => held.SequenceEqual(other.held) && Places(node).Zip(Places(other.node)).All(static pair => IsNear(pair.First, pair.Second));

    static IEnumerable<NodeTransform> Places(ArchiveNode node) => [node.Ext.Unpack<ActorExt>().Parent, node.Root, .. node.Frame.Nodes];

    static bool IsNear(NodeTransform a, NodeTransform b) =>
        Vector4.Distance(Values(a.Position), Values(b.Position)) < Same && Vector4.Distance(Values(a.Scale), Values(b.Scale)) < Same
        && (Vector4.Distance(Values(a.Rotation), Values(b.Rotation)) < Same || Vector4.Distance(Values(a.Rotation), -Values(b.Rotation)) < Same);   // q and -q are one rotation

    static Vector4 Values(Position? p) => p == null ? default : new(p.X, p.Y, p.Z, p.W);
}
