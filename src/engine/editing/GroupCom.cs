using RuruzAdi;
using Tovix.Platform;
using VuVOD;
using static Tovix3.EditGroup.Types;

namespace Tovix3;

/// <summary>Makes groups of what is selected, and dissolves them.</summary>
public sealed class GroupCom : ComSingleton<GroupCom>
{
    const int MostLevels = 50;   // a file with a hundred in one another could not be read again

    protected override void Created() => On<EditGroup>(Method.EditGroup, Edit);

    static void Edit(EditGroup request)
    {
        switch (request.OperType)
        {
            case OperType.CreateBySelect:
                if (CreateBySelect() is { } made && ObjSelectCom.Get.selectMode == SetSelectionMode.Types.SelectionMode.Single) Select(made);
                break;
            case OperType.CreateByNull:
                if (AssetsCom.Get.AddGroup() is { } empty) Select(empty);
                break;
            case OperType.Remove:
                if (Ring.Get.GetGoEntity<SelectedTarget>()?.Get<ArchiveGroup>() is not { } group) break;
                group.RemoveGroup();
                InputCom.Get.UnSelectTargetObject();
                break;
        }
    }

    static void Select(GoEntity group) => InputCom.Get.SelectTargetObject(group, startOpt: true, isSendSelectEvt: false);

    static GoEntity? CreateBySelect()
    {
        var nodes = SelectedNodes();
        if (nodes.Any(static n => Line(n.Transform).Count() + LevelsBelow(n) > MostLevels))
        {
            Log.Warn($"No group was made: more than {MostLevels} would stand in one another");
            EventManager.Tips("分组层级过多");
            return null;
        }
        if (AssetsCom.Get.AddGroup() is not { } entity) return null;
        var group = entity.Get<ArchiveGroup>()!;
        var parentsDic = new Dictionary<Transform, List<Transform>>();
        foreach (var node in nodes)
        {
            parentsDic[node.Transform] = [.. Line(node.Transform)];
            group.AddToGroup(node);
        }
        // The group stands where all its members stood. A member itself can be no place for it.
        if (TovixUtils.GetComParent(parentsDic) is { } place && !place.IsWithin(group.Transform)) group.Transform.SetParent(place);
        return entity;
    }

    /// <summary>Without handles and bones. Of a camera only its body may be selected: the node is above it.</summary>
    static ArchiveBase[] SelectedNodes() =>
        [.. ObjSelectCom.Get.Selected.Where(static s => s.transform.Alive() && s.objType is > ObjType.None and < ObjType.IK).Select(static s => s.transform.Object.Above<ArchiveBase>()).OfType<ArchiveBase>().Distinct()];

    /// <summary>With copies of all that stands in it; null when there is no such group.</summary>
    public GoEntity? CopyGroup(int groupIndex) =>
        Ring.Get.GetGoEntity(groupIndex)?.Get<ArchiveGroup>() is { } group ? AssetsCom.Get.CopyAsset(group)?.Get<GoEntity>() : null;

    static int LevelsBelow(ArchiveBase node) => node is INodeHolder { Members: { Count: > 0 } members } ? 1 + members.Max(LevelsBelow) : 0;

    /// <summary>The transform, then all above it.</summary>
    static IEnumerable<Transform> Line(Transform from)
    {
        for (var t = from; t != null; t = t.Parent) yield return t;
    }
}
