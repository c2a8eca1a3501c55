using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

// The gizmo changes only the last selected item, the leader. The other items follow with the same change.
public sealed partial class ObjSelectCom
{
    readonly List<Transform> iks = [];
    readonly List<Transform> fks = [];

    // The gizmo's space and mode when the start transforms were recorded. A change of either invalidates them.
    bool recordedLocalSpace;
    SublineOptMode recordedMode;

    // Set by each step of a gizmo drag. The others must not follow when anything else moves the leader, such as a constraint.
    bool isLeaderDragged;

    /// <summary>
    /// Records the start transform of every selected item. Call this after the selection changes, and after a move that the other items
    /// must not follow.
    /// </summary>
    public void ResetRootPos()
    {
        DropDestroyed();
        recordedLocalSpace = isLocalSpace;
        recordedMode = ModelSublineCom.Get.transformType;
        foreach (var info in selectTranList) info.InitOffset(recordedLocalSpace);
        isLeaderDragged = false;
        ModelSublineCom.Get.UpdatePivotPoint();
    }

    void ILateUpdate.LateUpdate(in Tick frame)
    {
        if (DropDestroyed()) SelectLastTran();
        if (stopOpt || recordedLocalSpace != isLocalSpace || recordedMode != ModelSublineCom.Get.transformType) ResetRootPos();
        else if (selectTranList.Count >= 2)
        {
            if (isLeaderDragged) Follow(selectTranList[^1]);
            isLeaderDragged = false;
            DriveRig();
        }
    }

    bool DropDestroyed() => selectTranList.RemoveAll(static info => !info.transform.Alive()) > 0;

    /// <summary>Whether the transform moves when the gizmo is dragged: with a selected object, with a bone, or by a constraint.</summary>
    /// <param name="bone">The topmost bone that the dragged handle moves, or the dragged object itself.</param>
    /// <param name="maxLinks">How many constraints to follow in a row. It ends cycles.</param>
    public bool IsDraggedAlong(Transform transform, Transform bone, int maxLinks = 8)
    {
        for (var t = transform; t != null; t = t.Parent)
        {
            if (t == bone || GetTransformInfo(t) is { IsLocked: false }) return true;
            if (maxLinks > 0 && IsPulledAlong(t, bone, maxLinks - 1)) return true;
        }
        return false;
    }

    bool IsPulledAlong(Transform transform, Transform bone, int maxLinks)
    {
        foreach (var component in transform.Object.Components)
        {
            if (component is not Constraint { IsOn: true, Active: true } constraint) continue;
            if (constraint is RotationConstraint or ScaleConstraint) continue;
            foreach (var source in constraint.Sources)
                if (source is { Weight: > 0, Target: { } target } && target.Alive() && IsDraggedAlong(target, bone, maxLinks)) return true;
        }
        return false;
    }

    /// <summary>
    /// Whether it moves with a selected object that contains it, so that an edit of its own would count twice. Never true of a figure's
    /// bones: each is edited by itself, which is how fingers curl.
    /// </summary>
    internal bool ComesAlong(Transform transform)
    {
        if (transform.Object.Above<ArchiveBase>() is ArchiveActor figure && figure.Transform != transform) return false;
        for (var t = transform.Parent; t != null; t = t.Parent)
            if (GetTransformInfo(t) is { IsLocked: false }) return true;
        return false;
    }

    void Follow(ObjTranInfo leader)
    {
        var isLocal = isLocalSpace;
        var mode = ModelSublineCom.Get.transformType;
        var lead = leader.transform;
        var rotation = isLocal ? lead.LocalEuler - leader.angleOrigin : lead.Euler - leader.angleWordOrigin;
        var translation = lead.Position - leader.posOrigin;
        if (isLocal) translation = Vector3.TransformNormal(translation, lead.WorldToLocal);
        var scaleChange = lead.LocalScale - leader.scaleOrigin;

        foreach (var info in selectTranList)
        {
            if (info == leader || info.IsLocked || ComesAlong(info.transform)) continue;
            // Bone positions are controlled by the rig.
            if (info.objType == ObjType.FK && mode == SublineOptMode.Move) continue;
            switch (mode)
            {
                case SublineOptMode.Scale:
                    info.transform.LocalScale = info.scaleOrigin + (info.objType == ObjType.Actor ? Uniform(scaleChange) : scaleChange);
                    break;
                case SublineOptMode.Rotate when isLocal:
                    info.transform.LocalEuler = info.angleOrigin + rotation;
                    break;
                case SublineOptMode.Rotate:
                    info.transform.Euler = info.angleOrigin + rotation;
                    break;
                case SublineOptMode.Move when isLocal:
                    info.transform.Position = info.posOrigin + Vector3.TransformNormal(translation, info.transform.LocalToWorld);
                    break;
                case SublineOptMode.Move:
                    info.transform.Position = info.posOrigin + translation;
                    break;
            }
            ChannelBoxCom.Get.UpdateTransformByLimit(info.transform, mode);
        }
    }

    // Figures scale uniformly, by the first component of the change that is not 1.
    static Vector3 Uniform(Vector3 change) =>
        new(change.X != 1 || change.X == change.Y && change.Y == change.Z ? change.X : change.Y != 1 ? change.Y : change.Z);

    void DriveRig()
    {
        iks.Clear();
        fks.Clear();
        foreach (var info in selectTranList)
        {
            if (info.objType == ObjType.IK) iks.Add(info.transform);
            if (info.objType == ObjType.FK) fks.Add(info.transform);
        }
        ChildrenFirst(fks);   // rotating a bone also moves its children
        var rig = iks.FirstOrDefault()?.Get<IKCtrl>()?.ikCore ?? fks.FirstOrDefault()?.Get<FKBone>()?.ik;
        rig?.UpdateIKFK(iks, fks);
    }

    internal static void ChildrenFirst(List<Transform> bones)
    {
        for (var i = 1; i < bones.Count; i++)
        {
            var bone = bones[i];
            var parent = 0;
            while (parent < i && !bone.IsWithin(bones[parent])) parent++;
            bones.RemoveAt(i);
            bones.Insert(parent, bone);
        }
    }
}
