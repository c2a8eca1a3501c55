using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>A node takes another's place: whatever hung on the old one or was tied to it now is with the new one, and the old one goes.</summary>
static class Succession
{
    /// <param name="like">What the new node has in place of a part of the old one; null when it has nothing like it.</param>
    public static void TakeOver(ArchiveBase old, ArchiveBase now, Func<Transform, Transform?> like)
    {
        foreach (var node in old.Object.AllBelow<ArchiveBase>(hidden: true))
            if (node != old && node.Transform.Parent?.Object.Above<ArchiveBase>() == old)
                node.Transform.SetParent(like(node.Transform.Parent) ?? now.Transform, keepWorld: false);
        Ring.Get.Execute<ArchiveBase>(node =>
        {
            if (node.tranInfo.AlignIndex == old.index) node.tranInfo.AlignIndex = now.index;
            (node as ArchiveAdsorb)?.Rename(old.index, now.index);
            (node as ArchiveConstraint)?.Rename(old.index, now.index, PathOfLike);
            if ((node as ArchiveGroup)?.members is { } members && members.Remove(old)) members.Add(now);
            if ((node as ArchiveScene)?.sceneObjects is { } objects && objects.Remove(old)) objects.Add(now);
        });
        now.isSceneChild = old.isSceneChild;
        Ring.Get.RemoveGoEntity(old.index, destroy: true);
        InputCom.Get.SelectTargetObject(now.Get<GoEntity>()!, startOpt: true, isSendSelectEvt: true);

        string PathOfLike(string path) => old.Transform.Child(path) is { } part && like(part) is { } match ? TovixUtils.GetPath(match, now.Transform) : path;
    }
}
