/*
 * Carries constrained and attached items over to the opposite bones of a figure when its pose is
 * mirrored. The work is split around the mirroring: the constructor reads the old pose and works
 * out where each item should end up in the world, and Apply turns those placements into offsets
 * from the bones of the new pose. Between the two, the pending changes wait as closures in one
 * list.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>
/// Lets what hangs on a figure change sides when its pose is mirrored. On the middle of the body, only the props of the pose itself do:
/// a hat or a badge stays as the user has put it.
/// </summary>
sealed class MirroredTies
{
    readonly ArchiveActor figure;
    /// <summary>
    /// Run in order: the changes to a record's entries come first, then the step that hands the
    /// record back. Two matching sources give three moves, the last being UpdateInfo.
    /// </summary>
    readonly List<Action> moves = [];

    /// <summary>Call this before the pose is mirrored.</summary>
    public MirroredTies(ArchiveActor figure)
    {
        this.figure = figure;
        foreach (var constraint in ConstraintCom.Get.Followers(figure.index)) Add(constraint);
        foreach (var adsorb in Ring.Get.GetGoEntityComs<ArchiveAdsorb>().Where(static adsorb => !adsorb.HasLeft)) Add(adsorb);
    }

    /// <summary>Call this once the pose has been mirrored.</summary>
    public void Apply()
    {
        foreach (var move in moves) move();
    }

    void Add(ArchiveConstraint constraint)
    {
        constraint.EndEdit();
        constraint.UpdateOffsets();
        var record = constraint.GetNodeInfo(ConstraintType.CstParent)!;
        // Sources that belong to other figures keep their bone and offset.
        foreach (var source in record.Sliders)
            if (source.CstIndex == figure.index)
                Add(constraint.Target, figure.Transform.Child(source.LocalPath), source.PosOffset, source.QuaOffset, constraint.isPoseCst,
                    (bone, position, angles) =>
                    {
                        source.CstName = bone.Object.Name;
                        source.LocalPath = TovixUtils.GetPath(bone, figure.Transform);
                        source.PosOffset = position;
                        source.QuaOffset = angles;
                    });
        moves.Add(() => constraint.UpdateInfo(ConstraintType.CstParent, record));
    }

    void Add(ArchiveAdsorb adsorb)
    {
        adsorb.SaveInfo();
        foreach (var info in adsorb.adsorbNode.Infos)
            if (info.BoneInfo?.ActorIndex == figure.index)
                Add(adsorb.Target, ArchiveAdsorb.FindBone(info.BoneInfo), info.PosOffset, info.AngleOffset, isPartOfPose: false,
                    (bone, position, angles) =>
                    {
                        info.BoneInfo.Name = bone.Object.Name;
                        // A binding path from the rig, whereas constraint records hold a transform
                        // path.
                        info.BoneInfo.Path = figure.rig.GetBindingNode(bone).ToString();
                        info.PosOffset = position;
                        info.AngleOffset = angles;
                    });
        moves.Add(adsorb.Rebind);
    }

    void Add(Transform? item, Transform? bone, Position offset, Position angles, bool isPartOfPose,
        Action<Transform, Position, Position> move)
    {
        if (item == null || bone == null) return;
        var path = figure.rig.GetBindingNode(bone);
        // A bone whose mirrored path differs hands over to its counterpart. One that mirrors to
        // itself stays the target for pose props, and otherwise gives null, which leaves the entry
        // unchanged.
        var opposite = path.Mirrored() != path ? figure.rig.GetBindingNode(path.Mirrored()) : isPartOfPose ? bone : null;
        if (opposite == null) return;
        var rotation = bone.Rotation * Maths.FromEuler(ProtocalTools.StructToVector3(angles));
        var toWorld = RigidTransforms.Rigid(bone.ToWorld(ProtocalTools.StructToVector3(offset)), rotation);
        var image = Grip.MirrorImage(item, toWorld, figure.rig.Transform.RigidToWorld());
        // The opposite bone is read only when the move runs, so the offsets fit its mirrored
        // placement. Multiplying by its inverse rotation undoes the bone-times-offset product used
        // above.
        moves.Add(() => move(opposite, ProtocalTools.Vector3ToStruct(opposite.ToLocal(image.Translation)), ProtocalTools.Vector3ToStruct(
            Maths.ToEuler(Quaternion.Inverse(opposite.Rotation) * Quaternion.CreateFromRotationMatrix(image)))));
    }
}
