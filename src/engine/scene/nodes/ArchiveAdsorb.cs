using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;
using Enum = System.Enum;

namespace Tovix3;

/// <summary>Holds an object to a figure's bone. It knows several bones, of which one holds; each with the object's place there.</summary>
public sealed class ArchiveAdsorb : ArchiveBase
{
    /// <summary>Of the bindings of all objects; none is given out twice.</summary>
    static readonly IdIndexDic indexDic = new();

    AdsorbInfo? curBindInfo;
    Transform? targetParent;   // where the object hung before
    bool isHeld;

    public AdsorbNode adsorbNode { get; private set; } = new();

    /// <summary>The object that is held. Looked up anew: another may have taken its place.</summary>
    Transform? Target => Ring.Get.GetGoEntity(adsorbNode.TargetIndex)?.Transform;

    public ArchiveAdsorb() => nodeType = NodeType.Adsorb;

    protected override void Created() => Object.Name = "吸附";

    public void CreateNode(int propIndex) => adsorbNode = new() { TargetIndex = propIndex };

    /// <summary>The object goes onto that bone.</summary>
    public void AddInfo(ActorBoneInfo bone)
    {
        foreach (var info in adsorbNode.Infos) info.IsOn = false;
        adsorbNode.Infos.Add(new AdsorbInfo { Index = indexDic.GetId(), IsOn = true, BoneInfo = bone, PosOffset = new(), AngleOffset = new() });
        UpdateInfo();
        AdsorbCom.Get.SendSetAdsord(adsorbNode);
    }

    public void RemoveInfo(int index)
    {
        if (adsorbNode.Infos.LastOrDefault(i => i.Index == index) is { } info) adsorbNode.Infos.Remove(info);
        UpdateInfo();
    }

    public void SelectInfo(int index)
    {
        foreach (var info in adsorbNode.Infos) info.IsOn = info.Index == index;
        UpdateInfo();
    }

    /// <summary>The object is free again, where it is; then this node is gone.</summary>
    public void DeleteAll()
    {
        Release();
        Ring.Get.RemoveGoEntity(index, destroy: true);
    }

    /// <summary>The binding that is on holds; without any, the first.</summary>
    void UpdateInfo()
    {
        SavePlace();
        curBindInfo = adsorbNode.Infos.LastOrDefault(static i => i.IsOn) ?? adsorbNode.Infos.FirstOrDefault();
        if (curBindInfo == null) DeleteAll();
        else Bind(curBindInfo);
    }

    void Bind(AdsorbInfo info)
    {
        if (Target is not { } target) return;
        if (!isHeld) targetParent = target.Parent;
        if (OwnerOf(info.BoneInfo) is { } owner && target.SetParent(owner))
        {
            isHeld = true;
            (target.LocalPosition, target.LocalEuler) = (ProtocalTools.StructToVector3(info.PosOffset), ProtocalTools.StructToVector3(info.AngleOffset));
        }
        else
        {
            Log.Warn("未找到父级");
            Release();
        }
        ObjSelectCom.Get.ResetRootPos();
    }

    /// <summary>The bone, or the whole figure when no bone is named.</summary>
    static Transform? OwnerOf(ActorBoneInfo? bone)
    {
        if (bone == null || Ring.Get.GetGoEntity(bone.ActorIndex) is not { } actor) return null;
        if (bone.Name == "") return actor.Transform;
        return Enum.TryParse<BonePath>(bone.Path, out var path) ? actor.Object.Below<IKComponent>(hidden: true)?.GetBindingNode(path) : null;
    }

    /// <summary>The user has moved the object since it was put onto the bone.</summary>
    void SavePlace()
    {
        if (!isHeld || curBindInfo == null || Target is not { } target || target.Parent != OwnerOf(curBindInfo.BoneInfo)) return;
        (curBindInfo.PosOffset, curBindInfo.AngleOffset) = (ProtocalTools.Vector3ToStruct(target.LocalPosition), ProtocalTools.Vector3ToStruct(target.LocalEuler));
    }

    void Release()
    {
        if (isHeld && Target is { } target) target.SetParent(targetParent.Alive() ? targetParent : null);
        isHeld = false;
    }

    // Deleted like any other node, it lets go too.
    protected override void Destroyed()
    {
        if (!Scenes.Loading) Release();
    }

    /// <summary>Null when the object is gone.</summary>
    public override ArchiveNode? Archive()
    {
        if (Target == null) return null;
        SavePlace();
        return Record(new AdsorbExt { Node = adsorbNode });
    }

    public override void Unpack(ArchiveNode nd)
    {
        Log.Info($"读取到吸附 : {nd.Name} ==> {Object.Name}");
        ProtocalTools.SetLocalTransform(nd.Root, Transform);
        adsorbNode = ProtocalTools.Unpack<AdsorbExt>(nd.Ext, nd.Name)?.Node ?? new();
        foreach (var info in adsorbNode.Infos) indexDic.TryAddId(info.Index);
    }

    public override void Link() => UpdateInfo();

    /// <summary>A node has taken another's place.</summary>
    internal void Rename(int from, int to)
    {
        if (adsorbNode.TargetIndex == from) adsorbNode.TargetIndex = to;
        foreach (var info in adsorbNode.Infos)
            if (info.BoneInfo?.ActorIndex == from) info.BoneInfo.ActorIndex = to;
    }

    /// <summary>Where copies of the object belong: the bone holds only this one.</summary>
    internal Transform? FormerParent => targetParent.Alive() ? targetParent : null;
}
