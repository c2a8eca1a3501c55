using System.Numerics;
using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>
/// A snapshot of a figure's placement, pose, face and pose props. Its parent, quick sets, materials and handle switches are
/// not undoable, so restoring the snapshot leaves them alone.
/// </summary>
public sealed class OpCommitPose(ArchiveActor actor) : IOperCommit
{
    const float Tolerance = 1e-4f;   // metres and quaternion distance; a restored pose has rounding errors

    readonly ArchiveNode node = actor.Archive();
    readonly Dictionary<string, float> face = actor.rig.mpr.GetWeights();
    readonly int id = actor.index;
    readonly PoseProp[] props = ConstraintCom.Get.GetPoseProps(actor.index);

    public object Subject => id;

    /// <summary>The parent that <see cref="Placement"/> is relative to.</summary>
    internal Transform? Parent { get; set; } = actor.Transform.Parent;

    internal Placement Placement { get; set; } = Placement.Of(actor.Transform);

    IEnumerable<NodeTransform> Transforms => [Placement.ToRecord(), node.Root, .. node.Frame.Nodes];

    public void Undo()
    {
        if (Ring.Get.GetGoEntity(id)?.Get<ArchiveActor>() is not { } figure) return;
        ProtocalTools.SetLocalTransform(Placement.ToRecord(), figure.Transform);
        figure.UnpackPose(node);
        figure.rig.mpr.SetWeights(face);
        ConstraintCom.Get.RestorePoseProps(id, props);
        ModelSublineCom.Get.SetTarget(null, null, updatePos: true);
        ObjSelectCom.Get.ResetRootPos();   // otherwise the rest of a multi-selection would follow the figure's jump
    }

    /// <summary>Whether both snapshots describe the same state, apart from rounding errors.</summary>
    public bool Matches(OpCommitPose other) =>
        props.SequenceEqual(other.props) && face.SequenceEqual(other.face)
        && Transforms.Zip(other.Transforms).All(static pair => IsNear(pair.First, pair.Second));

    static bool IsNear(NodeTransform a, NodeTransform b) =>
        IsNear(ToVector(a.Position), ToVector(b.Position))
        && IsNear(ToVector(a.Scale), ToVector(b.Scale))
        // The quaternions q and -q are the same rotation.
        && (IsNear(ToVector(a.Rotation), ToVector(b.Rotation)) || IsNear(ToVector(a.Rotation), -ToVector(b.Rotation)));

    static bool IsNear(Vector4 a, Vector4 b) => Vector4.Distance(a, b) < Tolerance;

    static Vector4 ToVector(Position? p) => p == null ? default : new(p.X, p.Y, p.Z, p.W);
}
