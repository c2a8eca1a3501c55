using RuruzAdi;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>
/// Replaces one node with another: children, constraints, bindings and memberships move over, and the old node is removed.
/// </summary>
static class NodeReplacement
{
    /// <summary>Transfers everything to the replacement, also the selection.</summary>
    /// <param name="findCounterpart">Maps a part of the old node to the same part of the new one, or to null if it has none.</param>
    public static void Replace(ArchiveBase old, ArchiveBase replacement, Func<Transform, Transform?> findCounterpart)
    {
        foreach (var node in old.Object.AllBelow<ArchiveBase>(hidden: true))
            if (node != old && node.Transform.Parent?.Object.Above<ArchiveBase>() == old)
                node.Transform.SetParent(findCounterpart(node.Transform.Parent) ?? replacement.Transform, keepWorld: false);
        Ring.Get.Execute<ArchiveBase>(node =>
        {
            if (node.tranInfo.AlignIndex == old.index) node.tranInfo.AlignIndex = replacement.index;
            (node as ArchiveAdsorb)?.RemapIndex(old.index, replacement.index);
            (node as ArchiveConstraint)?.RemapIndex(old.index, replacement.index, MapPath);
            if (node is INodeHolder { Members: var members } && members.Remove(old)) members.Add(replacement);
        });
        var isSelected = ObjSelectCom.Get.Selected.Find(old.Transform) != null;
        replacement.isSceneChild = old.isSceneChild;
        var layers = DisplayLayerCom.Get.SaveLayerDatas(old);
        foreach (var member in layers.Where(static member => member.PathName != "")) member.PathName = MapPath(member.PathName);
        DisplayLayerCom.Get.LoadLayerDatas(replacement, layers);
        EventManager.Post(MODEL_EVENT.REPLACE_NODE, old.Get<GoEntity>()!, replacement.Get<GoEntity>()!);
        Ring.Get.RemoveGoEntity(old.index, destroy: true);
        if (isSelected) InputCom.Get.SelectTargetObject(replacement.Get<GoEntity>()!, startOpt: true, isSendSelectEvt: true);

        string MapPath(string path) => old.Transform.Child(path) is { } part && findCounterpart(part) is { } match
            ? TovixUtils.GetPath(match, replacement.Transform)
            : path;
    }
}
