using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3.Native;
using Tovix3.Tools;
using Tovix3.TxCamera;
using VuVOD;
using static Tovix3.CopyObject.Types;
using static Tovix3.SetSelectionMode.Types;
using static Tovix3.UpdateBoxShow.Types;

namespace Tovix3;

// Operations on the whole selection: copying, deleting, aligning and framing.
public sealed partial class ObjSelectCom
{
    const string CopyTip = "已复制，副本与原对象重叠，拖动即可移开";
    const string LockedCopyTip = "已复制，副本与原对象重叠，也已锁定，请先解锁再移开";
    internal const string LockedTip = "锁定的对象和组保持不变，请先解锁";

    // Repeated copies form a row, unless something else is done in between. Its spacing is the offset by which the user has moved the first
    // copy from the original.
    readonly List<ArchiveBase> row = [];   // the original and its copies
    (ArchiveNode? Original, ArchiveNode? Copy) rowRecords;   // at the time of the last copy
    NodeTransform? oldTransform;
    /// <summary>The object other than a camera that was selected last.</summary>
    Transform? lastSubject;

    /// <summary>Makes the next copy start a new row. Called for each tap.</summary>
    public void ClearOldSelect() => row.Clear();

    void CopyObject(CopyObject request)
    {
        DropDestroyed();
        if (selectTranList.Count == 0)
        {
            Log.Warn("CopyObject needs a selected object; SelectObject chooses it");
            return;
        }
        var first = selectTranList[0].transform;
        switch (request.OperType)
        {
            case OperType.CopySelf when selectMode is SelectionMode.Single or SelectionMode.Multi:
                CopySelected();
                break;
            case OperType.CopySelf:
                EventManager.Tips("套索选中的对象不能复制，请改用“多选”");
                break;
            case OperType.CopyProperty:
                oldTransform = ProtocalTools.ArchiveLocalTransform(first);
                EventManager.Tips("已复制位置、旋转和缩放，选中另一对象后在“大纲”中点击“粘贴”");
                break;
            case OperType.PasteProperty when oldTransform == null:
                EventManager.Tips("请先点击“复制属性”");
                break;
            case OperType.PasteProperty:
                if (Editable([selectTranList[0]]).Length == 0) return;
                ProtocalTools.SetLocalTransform(oldTransform, first);
                ModelSublineCom.Get.UpdatePivotPoint();
                break;
        }
    }

    void CopySelected()
    {
        var nodes = SelectedNodes.ToList();
        var isSingle = selectMode == SelectionMode.Single;
        // Only "select all" selects several in single mode. That includes the cameras that every scene has.
        if (isSingle && nodes.Count > 1) nodes.RemoveAll(static node => node is ArchiveCamera { IsBuiltIn: true });
        if (isSingle && nodes is [var only]) CopyInRow(only);
        else
        {
            // What hangs on others is copied only with these.
            AssetsCom.Get.CopyAssets(nodes.Where(static node => node is ArchiveGroup || node.ParentNode is null or ArchiveGroup));
            EventManager.Tips(CopyTip);
        }
    }

    void CopyInRow(ArchiveBase node)
    {
        if (!ContinuesRow(node))
        {
            row.Clear();
            row.Add(node);
        }
        var original = row[0];
        if (AssetsCom.Get.CopyAsset(original) is not { } copy) return;
        row.Add(copy);
        if (row.Count > 2)
        {
            copy.SeenPosition = PlaceOfNewest();
            ConstraintCom.Get.Evaluate();
        }
        if (copy.SeenPosition == original.SeenPosition) EventManager.Tips(copy.IsLocked ? LockedCopyTip : CopyTip);
        rowRecords = (original.RecordWithoutPlace(), copy.RecordWithoutPlace());
        InputCom.Get.SelectTargetObject(copy.Get<GoEntity>()!, startOpt: true, isSendSelectEvt: true);
    }

    bool ContinuesRow(ArchiveBase node) => row.Count > 1 && node == row[^1] && row[0].Alive() && row[1].Alive()
        && (row.Count == 2 || Vector3.Distance(node.SeenPosition, PlaceOfNewest()) < ArchiveBase.SamePlaceMetres)
        && SceneComparer.AreSame(rowRecords.Original, row[0].RecordWithoutPlace())
        && SceneComparer.AreSame(rowRecords.Copy, node.RecordWithoutPlace());

    Vector3 PlaceOfNewest()
    {
        var start = row[0].SeenPosition;
        return start + (row[1].SeenPosition - start) * (row.Count - 1);
    }

    /// <summary>
    /// The items that the current edit may move, rotate, scale, replace or delete. If that leaves out locked ones, the user is told.
    /// </summary>
    internal static ObjTranInfo[] Editable(IEnumerable<ObjTranInfo> items)
    {
        ObjTranInfo[] present = [.. items.Where(static item => item.transform.Alive())];
        if (!Request.KeepsLocked || !Array.Exists(present, static item => item.IsLocked)) return present;
        EventManager.Tips(LockedTip);
        return Array.FindAll(present, static item => !item.IsLocked);
    }

    /// <summary>Whether the current edit may change the node. If it may not, the user is told.</summary>
    internal static bool IsEditable(ArchiveBase node) => Editable([Get.ItemOf(node.Transform, (ObjType)node.nodeType)]).Length > 0;

    void DelObject(DelObject _)
    {
        var toDelete = new List<GoEntity>();
        var chosen = Editable(selectTranList);
        foreach (var info in chosen)
            if (info.transform.Object.Above<GoEntity>() is { } entity) CollectForDeletion(entity, toDelete);
        if (toDelete.Count == 0)
        {
            Log.Warn("DelObject found nothing that it may delete; SelectObject chooses it, but the cameras of each new scene have to stay");
            return;
        }
        CollectHeld(toDelete);
        TellOfHidden(toDelete.Select(static entity => entity.Get<ArchiveBase>()).Except(chosen.Select(static info => info.archiveBase)));
        foreach (var entity in toDelete.Distinct())
            if (entity.Get<ArchiveBase>() is { } node) node.Delete();
            else Ring.Get.RemoveGoEntity(entity, destroy: true);
        UpdateSelectShow();
    }

    /// <summary>Nobody sees that hidden objects go with the group or the object that they are in.</summary>
    static void TellOfHidden(IEnumerable<ArchiveBase?> deletedAlong)
    {
        var count = deletedAlong.OfType<ArchiveBase>().Count(DisplayLayerCom.Get.IsHidden);
        if (count > 0) EventManager.Tips($"其中隐藏的 {count} 个对象也已删除，撤销可恢复");
    }

    /// <summary>Moves the locked nodes in an unlocked one to the top level, with their contents, so that they are not deleted.</summary>
    static void TakeOutLocked(GoEntity entity)
    {
        foreach (var node in entity.Object.AllBelow<ArchiveBase>(hidden: true).ToArray())
        {
            // What lies in a locked node has already left with it.
            if (!node.IsLocked || !node.Transform.IsWithin(entity.Transform)) continue;
            GroupCom.Detach(node);
            EventManager.Tips(LockedTip);
        }
    }

    /// <summary>
    /// What an object held stays where it was, unless it came with a figure's pose. But a copy that has not been moved held its things
    /// exactly over those of the original, where nobody would find them, so they are deleted with it.
    /// </summary>
    static void CollectHeld(List<GoEntity> toDelete)
    {
        for (var i = 0; i < toDelete.Count; i++)   // the list grows, because held things can hold others
            foreach (var held in ConstraintCom.Get.AttachedTo(toDelete[i].id, localPath: "").ToList())
                if (held.Get<GoEntity>() is { } entity && !toDelete.Contains(entity)
                    && (ConstraintCom.CameWithPose(entity.id) || IsHiddenDuplicate(held, toDelete)))
                    CollectForDeletion(entity, toDelete);
    }

    static bool IsHiddenDuplicate(SceneObject held, List<GoEntity> toDelete)
    {
        var remaining = Ring.Get.GetGoEntities<ArchiveBase>().Except(toDelete).Select(static entity => entity.Get<ArchiveBase>()!).ToList();
        return held.AllBelow<ArchiveBase>(hidden: true).All(node =>
            node is ArchiveConstraint or ArchiveAdsorb || remaining.Exists(other => other != node && other.LooksLike(node)));
    }

    /// <summary>Collects the entity and its descendants, except cameras that must not be deleted.</summary>
    static void CollectForDeletion(GoEntity entity, List<GoEntity> toDelete)
    {
        if (IsProtected(entity)) return;
        if (Request.KeepsLocked) TakeOutLocked(entity);
        foreach (var descendant in entity.Object.AllBelow<GoEntity>(hidden: true))
        {
            descendant.Transform.SetParent(null);
            if (IsProtected(descendant)) continue;
            toDelete.Add(descendant);
            // A camera's target may have been given another parent.
            if (descendant.Get<ArchiveCamera>()?.targetTran is { } target && target.Alive()) toDelete.Add(target.Get<GoEntity>()!);
        }
    }

    static bool IsProtected(GoEntity entity)
    {
        if (entity.Get<ArchiveCamera>() is not { } camera) return false;
        if (camera.IsCurrent) EventManager.Tips("不能删除当前使用的相机");
        else if (camera.IsBuiltIn) EventManager.Tips($"{camera.Object.Name} 是每个场景都有的摄像机，不能删除");
        return camera.IsCurrent || camera.IsBuiltIn;
    }

    /// <summary>Moves the pivot of each selected group and prop to the centre of its contents.</summary>
    public void ResetAlignCenter()
    {
        Log.Info("重置轴心到中心点");
        foreach (var node in SelectedNodes)
            if (node is ArchiveGroup or ArchiveProp) node.ResetAxis();
        ResetRootPos();
    }

    // These align the members of each selected group with its first member.
    public void ResetAlignX() => ForGroups(static group => group.ResetAlignX());
    public void ResetAlignY() => ForGroups(static group => group.ResetAlignY());
    public void ResetAlignZ() => ForGroups(static group => group.ResetAlignZ());

    void ForGroups(Action<ArchiveGroup> align)
    {
        foreach (var group in SelectedNodes.OfType<ArchiveGroup>()) align(group);
    }

    /// <summary>Frames objects with the named free camera. An empty name means the current one, or the one that a person sees.</summary>
    public void UpdateBoxSelect(ShowType type, string cameraName, int nodeIndex)
    {
        var isForHost = Request.Sender == Sender.Host;
        if (cameraName == "") cameraName = (isForHost ? null : CameraCom.Get.Viewed)?.Object.Name ?? CameraCom.Get.curVCameraId;
        DropDestroyed();
        var objects = type switch
        {
            ShowType.Face when !CanSelectObjType(ObjType.Actor) => [],
            // A person who has selected a figure means its face.
            ShowType.Face when !isForHost && selectTranList.Count > 0 && lastSubject.Alive()
                && lastSubject.Get<ArchiveActor>() != null => [lastSubject],
            ShowType.Face => FindTransforms(static n => n.nodeType == NodeType.Actor),
            ShowType.SceneObject => FindTransforms(n => n.index == nodeIndex),
            ShowType.Select => SelectedTransforms(cameraName),
            ShowType.Auto when selectTranList.Count > 0 => SelectedTransforms(cameraName),
            _ => FindTransforms(node => node is not ArchiveCamera && CanSelectObjType(node.nodeType)),   // in an empty scene the view stays
        };
        var camera = CameraCom.FindByName(cameraName);
        if (objects.Count == 0) Refuse("There is nothing to frame; SelectObject chooses an object", "没有可框显的物体，请先选中或添加");
        else if (camera == null && cameraName != CameraCom.Get.curVCameraId) Log.Warn($"UpdateBoxShow found no camera \"{cameraName}\"");
        else if (camera is { isTargetCamera: true })
            Refuse("A target camera always looks at its target, so it frames nothing else", "目标相机始终朝向它的目标，无法框显");
        else camera?.Get<VirtualCamera>()!.UpdateCameraBoxSelect(type, objects);

        static void Refuse(string reason, string tip)
        {
            Log.Warn(reason);
            EventManager.Tips(tip);
        }
    }

    /// <summary>
    /// What a camera frames as the selection. While its own menu is open the camera itself is selected. It then frames the object that
    /// was selected before, or else the figures.
    /// </summary>
    List<Transform> SelectedTransforms(string cameraName)
    {
        var others = selectTranList.Where(info => info.archiveBase?.Object.Name != cameraName).Select(static info => info.transform)
            .ToList();
        if (others.Count > 0 || selectTranList.Count == 0) return others;
        return lastSubject.Alive() ? [lastSubject] : FindTransforms(static n => n.nodeType == NodeType.Actor);
    }

    static List<Transform> FindTransforms(Predicate<ArchiveBase> match) =>
        Ring.Get.GetGoEntityComs<ArchiveBase>().FindAll(match).ConvertAll(static node => node.Transform);
}
