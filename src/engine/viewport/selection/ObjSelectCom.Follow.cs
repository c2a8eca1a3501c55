using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

// The handles move the last item only; what is selected with it goes the same way.
public sealed partial class ObjSelectCom
{
    readonly List<Transform> iks = [], fks = [];

    // The handles' space and operation when the places were noted: under others they mean something else.
    bool recordedIn;
    SublineOptMode recordedFor;

    // Where the last item was when the others had followed it.
    (Vector3 Position, Quaternion Rotation, Vector3 Scale) ledTo;

    /// <summary>Everything counts from here again. After each change of the selection, and after moves that the others should not follow.</summary>
    public void ResetRootPos()
    {
        DropDestroyed();
        (recordedIn, recordedFor) = (isLocalSpace, ModelSublineCom.Get.transformType);
        foreach (var info in selectTranList) info.InitOffset(recordedIn);
        RecordLeaderTransform();
        ModelSublineCom.Get.UpdatePivotPoint();
    }

    void ILateUpdate.LateUpdate(in Tick frame)
    {
        if (DropDestroyed()) SelectLastTran();
        if (stopOpt || recordedIn != isLocalSpace || recordedFor != ModelSublineCom.Get.transformType) ResetRootPos();
        else if (selectTranList.Count >= 2)
        {
            if (ledTo != Stand(selectTranList[^1].transform)) Follow(selectTranList[^1]);
            RecordLeaderTransform();
            DriveRig();
        }
    }

    /// <summary>
    /// What has moved the last item now was a consequence of what the others did. They must not follow that too: a bone above it
    /// would turn it, and be turned by it, for ever.
    /// </summary>
    internal void RecordLeaderTransform()
    {
        if (selectTranList.Count >= 2) ledTo = Stand(selectTranList[^1].transform);
    }

    static (Vector3, Quaternion, Vector3) Stand(Transform t) => (t.Position, t.Rotation, t.LocalScale);

    bool DropDestroyed() => selectTranList.RemoveAll(static info => !info.transform.Alive()) > 0;

    void Follow(ObjTranInfo leader)
    {
        var (isLocal, mode, lead) = (isLocalSpace, ModelSublineCom.Get.transformType, leader.transform);
        var turned = isLocal ? lead.LocalEuler - leader.angleOrigin : lead.Euler - leader.angleWordOrigin;
        var moved = lead.Position - leader.posOrigin;
        if (isLocal) moved = Vector3.TransformNormal(moved, lead.WorldToLocal);
        var grown = lead.LocalScale - leader.scaleOrigin;

        foreach (var info in selectTranList)
        {
            // The rig moves its bones itself.
            if (info == leader || info.objType == ObjType.FK && mode == SublineOptMode.Move) continue;
            switch (mode)
            {
                case SublineOptMode.Scale: info.transform.LocalScale = info.scaleOrigin + (info.objType == ObjType.Actor ? Even(grown) : grown); break;
                case SublineOptMode.Rotate when isLocal: info.transform.LocalEuler = info.angleOrigin + turned; break;
                case SublineOptMode.Rotate: info.transform.Euler = info.angleOrigin + turned; break;
                case SublineOptMode.Move when isLocal: info.transform.Position = info.posOrigin + Vector3.TransformNormal(moved, info.transform.LocalToWorld); break;
                case SublineOptMode.Move: info.transform.Position = info.posOrigin + moved; break;
            }
        }
    }

    // Figures keep their proportions: the first axis that says something speaks for all.
    static Vector3 Even(Vector3 change) =>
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
        if (iks.Count == 0 && fks.Count == 0) return;
        ChildrenFirst(fks);   // a bone takes along what hangs on it
        var rig = iks.Count > 0 ? iks[0].Get<IKCtrl>()?.ikCore : null;
        rig ??= fks.Count > 0 ? fks[0].Get<FKBone>()?.ik : null;
        rig?.UpdateIKFK(iks, fks);
    }

    internal static void ChildrenFirst(List<Transform> bones)
    {
        for (var i = 1; i < bones.Count; i++)
        {
            var (bone, parent) = (bones[i], 0);
            while (parent < i && !bone.IsWithin(bones[parent])) parent++;
            bones.RemoveAt(i);
            bones.Insert(parent, bone);
        }
    }
}
