using RuruzAdi;
using Tovix.Platform;
using Tovix3.Native;
using VuVOD;
using static Tovix3.EditGroup.Types;

namespace Tovix3;

/// <summary>Handles the commands that group the selection and dissolve groups.</summary>
public sealed class GroupCom : ComSingleton<GroupCom>
{
    const int MaxDepth = 50;   // the protobuf parser rejects messages that are nested 100 levels deep

    protected override void Created() => On<EditGroup>(Method.EditGroup, Edit, needsScene: true);

    static void Edit(EditGroup request)
    {
        switch (request.OperType)
        {
            case OperType.CreateBySelect:
                if (CreateBySelect() is not { } created) break;
                var isSelected = ObjSelectCom.Get.selectMode == SetSelectionMode.Types.SelectionMode.Single;
                if (isSelected) Select(created);
                ShowTip(created, isSelected);
                break;
            case OperType.CreateByNull:
                if (AssetsCom.Get.AddGroup() is { } empty) Select(empty);
                break;
            case OperType.Remove:
                if (ArchiveCom.SelectedNode is not ArchiveGroup group)
                {
                    Log.Warn("EditGroup dissolves the selected group, but none is selected; SelectObject chooses one");
                    break;
                }
                if (!ObjSelectCom.IsEditable(group)) break;
                EventManager.Tips($"已解组：{group.Object.Name}");
                group.RemoveGroup();
                InputCom.Get.UnSelectTargetObject();
                break;
        }
    }

    // A group has nothing to see, and its objects stay where they are.
    static void ShowTip(GoEntity group, bool isSelected)
    {
        var name = group.Object.Name;
        var count = group.Get<ArchiveGroup>()!.members.Count;
        // Objects that are still selected one by one turn about their own centres. A lasso ignores clicks on the outliner.
        var advice = isSelected ? "" : $"。要整体移动或旋转，请切换到单选，再在大纲中选择{name}";
        EventManager.Tips(count == 0 ? $"已新建空组：{name}" : $"已打组：{name}，共 {count} 个对象{advice}");
    }

    static void Select(GoEntity group) => InputCom.Get.SelectTargetObject(group, startOpt: true, isSendSelectEvt: false);

    static GoEntity? CreateBySelect()
    {
        var nodes = SelectedNodes();
        if (nodes.Any(static n => SelfAndAncestors(n.Transform).Count() + NestingDepth(n) > MaxDepth))
        {
            Log.Warn($"No group was created: groups cannot be nested more than {MaxDepth} levels deep");
            EventManager.Tips("分组层级过多");
            return null;
        }
        var selected = nodes.ToHashSet();
        var members = Array.FindAll(nodes, node => !ComesAlong(node, selected));
        if (Request.KeepsLocked && Array.Exists(members, static node => node.IsInLockedGroup))
        {
            EventManager.Tips(ObjSelectCom.LockedTip);   // the new group would free them
            return null;
        }
        if (AssetsCom.Get.AddGroup() is not { } entity) return null;
        var group = entity.Get<ArchiveGroup>()!;
        var parentsDic = new Dictionary<Transform, List<Transform>>();
        foreach (var node in members)
        {
            AdsorbCom.Of(node.index)?.Loosen();
            parentsDic[node.Transform] = [.. SelfAndAncestors(node.Transform)];
            group.AddToGroup(node);
        }
        // The group goes under the members' common ancestor, unless that ancestor is itself inside the group.
        if (TovixUtils.GetComParent(parentsDic) is { } ancestor && !ancestor.IsWithin(group.Transform)) group.Transform.SetParent(ancestor);
        return entity;
    }

    /// <summary>What hangs on another selected node, or lies in a selected group, stays there and joins the new group with it.</summary>
    static bool ComesAlong(ArchiveBase node, HashSet<ArchiveBase> selected)
    {
        for (var parent = node.ParentNode; parent != null; parent = parent.ParentNode)
            if (selected.Contains(parent)) return true;
        return false;
    }

    /// <summary>
    /// The selected nodes. Handles and bones are left out, but stand for their figure if nothing else is selected. A selected camera body
    /// resolves to the camera node above it.
    /// </summary>
    static ArchiveBase[] SelectedNodes()
    {
        var items = ObjSelectCom.Get.Selected.Where(static item => item.transform.Alive()).ToArray();
        var nodes = Array.FindAll(items, static item => item.objType is > ObjType.None and < ObjType.IK);
        return [.. (nodes.Length > 0 ? nodes : items)
            .Select(static item => item.transform.Object.Above<ArchiveBase>())
            .OfType<ArchiveBase>()
            .Distinct()];
    }

    /// <summary>Makes the node a top-level one that keeps its world placement, and takes it out of its group or scene set.</summary>
    public static void Detach(ArchiveBase node)
    {
        node.Transform.SetParent(null);
        node.isSceneChild = false;
        Ring.Get.Execute<ArchiveBase>(other => (other as INodeHolder)?.Members.Remove(node));
        node.SetIsLock(node.tranInfo.IsLock);   // again, because it may have been in a locked group
    }

    /// <summary>Copies a group with all its members. Returns null if there is no such group.</summary>
    public GoEntity? CopyGroup(int groupIndex) =>
        Ring.Get.GetGoEntity(groupIndex)?.Get<ArchiveGroup>() is { } group ? AssetsCom.Get.CopyAsset(group)?.Get<GoEntity>() : null;

    static int NestingDepth(ArchiveBase node) =>
        node is INodeHolder { Members: { Count: > 0 } members } ? 1 + members.Max(NestingDepth) : 0;

    /// <summary>The transform followed by its ancestors.</summary>
    static IEnumerable<Transform> SelfAndAncestors(Transform from)
    {
        for (var t = from; t != null; t = t.Parent) yield return t;
    }
}
