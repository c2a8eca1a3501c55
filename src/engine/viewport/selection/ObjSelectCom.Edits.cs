using Tovix.Platform;
using Tovix3.Tools;
using Tovix3.TxCamera;
using VuVOD;
using static Tovix3.CopyObject.Types;
using static Tovix3.SetSelectionMode.Types;
using static Tovix3.UpdateBoxShow.Types;

namespace Tovix3;

// What is done with the whole selection: copied, deleted, aligned, brought into the picture.
public sealed partial class ObjSelectCom
{
    static readonly NodeType[] framed =
    [
        NodeType.Prop, NodeType.Actor, NodeType.Locator, NodeType.Quad, NodeType.Path,
        NodeType.Group, NodeType.Scene, NodeType.Light, NodeType.Note3D,
    ];

    // Copies in a row: what was copied first, its first copy, which sets the distance by being moved, and the newest.
    ArchiveBase? originObject, newestCopy;
    Transform? firstCopy;
    int copyCount;
    NodeTransform? oldTransform;

    /// <summary>A tap: the next copy begins a new row.</summary>
    public void ClearOldSelect() => (copyCount, originObject, newestCopy, firstCopy) = (0, null, null, null);

    void CopyObject(CopyObject request)
    {
        DropDestroyed();
        if (selectTranList.Count == 0) return;
        var first = selectTranList[0].transform;
        switch (request.OperType)
        {
            case OperType.CopySelf when selectMode == SelectionMode.Single:
                CopyInRow(selectTranList[0]);
                break;
            case OperType.CopySelf when selectMode == SelectionMode.Multi:
                foreach (var node in NodesToCopy()) AssetsCom.Get.CopyAsset(node);
                break;
            case OperType.CopyProperty:
                oldTransform = ProtocalTools.ArchiveLocalTransform(first);
                break;
            case OperType.PasteProperty when oldTransform != null:
                ProtocalTools.SetLocalTransform(oldTransform, first);
                ModelSublineCom.Get.UpdatePivotPoint();
                break;
        }
    }

    void CopyInRow(ObjTranInfo selected)
    {
        if (selected.archiveBase is not { } node) return;
        if (!GoesOn(node))
        {
            ClearOldSelect();
            originObject = node;
        }
        if (AssetsCom.Get.CopyAsset(originObject!) is not { } copy) return;
        newestCopy = copy;
        if (copyCount++ == 0) firstCopy = copy.Transform;
        if (copyCount > 1 && firstCopy.Alive())
        {
            var start = originObject!.Transform.Position;
            copy.Transform.Position = start + (firstCopy.Position - start) * copyCount;
        }
        InputCom.Get.SelectTargetObject(copy.Get<GoEntity>()!, startOpt: true, isSendSelectEvt: true);
    }

    // The same package will do; but lights, cameras and groups all have the same, and are not alike.
    bool GoesOn(ArchiveBase node) => originObject.Alive() && originObject.nodeType == node.nodeType
        && (node.asset == null ? node == originObject || node == newestCopy : node.id == originObject.id);

    /// <summary>Members come with their group when it is selected too. What hangs on anything else comes with that.</summary>
    List<ArchiveBase> NodesToCopy()
    {
        var (taken, held) = (new List<ArchiveBase>(), new List<ArchiveBase>());
        foreach (var node in selectTranList.Select(static info => info.archiveBase).OfType<ArchiveBase>())
            if (node is ArchiveGroup || HomeOf(node) == null) taken.Add(node);
            else if (HomeOf(node) is ArchiveGroup) held.Add(node);
        var copied = taken.ToHashSet();
        foreach (var node in held)
            if (!copied.Contains(HomeOf(node)!)) taken.Add(node);
        return taken;
    }

    // A loaded scene stands in a set of its own: that is nobody's home.
    static ArchiveBase? HomeOf(ArchiveBase node) => node.Transform.Parent?.Object.Above<ArchiveBase>() is { } above and not ArchiveScene { isFileRoot: true } ? above : null;

    void DelObject()
    {
        var doomed = new List<GoEntity>();
        foreach (var info in selectTranList)
            if (info.transform.Alive() && info.transform.Object.Above<GoEntity>() is { } entity) Doom(entity, doomed);
        if (doomed.Count == 0) return;
        foreach (var entity in doomed.Distinct())
        {
            if (entity.Get<ArchiveBase>() is { } node) ConstraintCom.Get.CheckDeleteTarget(node.index);
            Ring.Get.RemoveGoEntity(entity, destroy: true);
        }
        UpdateSelectShow();
    }

    /// <summary>The entity with all below it, but for cameras that have to stay.</summary>
    static void Doom(GoEntity entity, List<GoEntity> doomed)
    {
        if (entity.Get<ArchiveCamera>() is { } camera && MustStay(camera)) return;
        if (entity.Get<ArchiveLocator>() is { isCameraTarget: true })
            Ring.Get.Execute<ArchiveCamera>(c => { if (c.targetTran == entity.Transform) c.DetachTarget(); });
        foreach (var below in entity.Object.AllBelow<GoEntity>(hidden: true))
        {
            below.Transform.SetParent(null);
            var stays = below != entity && below.Get<ArchiveCamera>() is { } inside && MustStay(inside);
            if (!stays) doomed.Add(below);
        }
    }

    static bool MustStay(ArchiveCamera camera)
    {
        if (camera.IsCurrent) Log.Warn("不能删除当前使用的相机");
        else if (camera.IsBuiltIn) Log.Warn($"{camera.Object.Name} belongs to every scene: it is not deleted");
        return camera.IsCurrent || camera.IsBuiltIn;
    }

    /// <summary>The pivot of each selected group and prop goes to the middle of what hangs on it.</summary>
    public void ResetAlignCenter()
    {
        Log.Info("重置轴心到中心点");
        foreach (var info in selectTranList)
            if (info.objType is ObjType.Group or ObjType.Prop && info.transform.Alive()) info.transform.Get<ArchiveBase>()?.ResetAxis();
        ResetRootPos();
    }

    // The members of each selected group line up with its first.
    public void ResetAlignX() => ForGroups(static group => group.ResetAlignX());
    public void ResetAlignY() => ForGroups(static group => group.ResetAlignY());
    public void ResetAlignZ() => ForGroups(static group => group.ResetAlignZ());

    void ForGroups(Action<ArchiveGroup> align)
    {
        foreach (var info in selectTranList)
            if (info.transform.Alive() && info.transform.Get<ArchiveGroup>() is { } group) align(group);
    }

    /// <summary>Brings objects into the picture of a free camera; without a name, of the one that the view looks through.</summary>
    public void UpdateBoxSelect(ShowType type, string cameraName, int nodeIndex)
    {
        if (cameraName == "") cameraName = CameraCom.Get.curVCameraId;
        DropDestroyed();
        var objects = type switch
        {
            ShowType.Face => CanSelectObjType(ObjType.Actor) ? All(static n => n.nodeType == NodeType.Actor) : [],
            ShowType.SceneObject => All(n => n.index == nodeIndex),
            ShowType.Select => SelectedTransforms(),
            ShowType.Auto when selectTranList.Count > 0 => SelectedTransforms(),
            _ => Everything(),
        };
        Ring.Get.Execute<ArchiveCamera, VirtualCamera>((node, camera) =>
        {
            if (node.Object.Name == cameraName && !node.isTargetCamera) camera.UpdateCameraBoxSelect(type, objects);
        });
    }

    // Cameras look on from afar: with them in the picture, all that they look at would be tiny.
    List<Transform> Everything()
    {
        List<Transform> things = [.. framed.Where(CanSelectObjType).SelectMany(static kind => All(n => n.nodeType == kind))];
        return things.Count == 0 && CanSelectObjType(NodeType.Camera) ? All(static n => n.nodeType == NodeType.Camera) : things;
    }

    List<Transform> SelectedTransforms() => [.. selectTranList.Select(static info => info.transform)];

    static List<Transform> All(Func<ArchiveBase, bool> isWanted)
    {
        var found = new List<Transform>();
        Ring.Get.Execute<ArchiveBase>(node => { if (isWanted(node)) found.Add(node.Transform); });
        return found;
    }
}
