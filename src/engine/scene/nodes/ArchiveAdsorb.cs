using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;
using Enum = System.Enum;

namespace Tovix3;

/// <summary>Attaches an object to a figure's bone. It keeps several bindings, each with its own offset; one is active at a time.</summary>
public sealed class ArchiveAdsorb() : ArchiveBase(NodeType.Adsorb, "吸附")
{
    /// <summary>Allocates binding ids, which are unique across all objects.</summary>
    static readonly IdIndexDic indexDic = new();

    AdsorbInfo? curBindInfo;
    int formerParent;   // an index, because undo may delete that node and create it anew
    bool isAttached;
    bool hasFoundBone;   // false if a file refers to a figure that is missing; its record is kept

    public AdsorbNode adsorbNode { get; private set; } = new();

    /// <summary>The attached object. It is not cached because the node may be replaced.</summary>
    internal Transform? Target => Ring.Get.GetGoEntity(adsorbNode.TargetIndex)?.Transform;

    protected override void Created() => Object.Name = "吸附";

    public void CreateNode(int propIndex) => adsorbNode = new() { TargetIndex = propIndex };

    /// <summary>Adds a binding to the bone and makes it the active one.</summary>
    public void AddInfo(ActorBoneInfo bone)
    {
        var added = new AdsorbInfo { Index = indexDic.GetId(), BoneInfo = bone, PosOffset = new(), AngleOffset = new() };
        adsorbNode.Infos.Add(added);
        SelectInfo(added.Index);
        AdsorbCom.Get.SendSetAdsord(adsorbNode);
    }

    public void RemoveInfo(int index)
    {
        if (adsorbNode.Infos.LastOrDefault(i => i.Index == index) is { } info) adsorbNode.Infos.Remove(info);
        UpdateInfo();
    }

    /// <summary>Without the object or the active figure, the attachment ends. The object does not go to another figure by itself.</summary>
    internal void ForgetNode(int index)
    {
        if (adsorbNode.TargetIndex == index || curBindInfo?.BoneInfo?.ActorIndex == index)
            Ring.Get.RemoveGoEntity(this.index, destroy: true);
        foreach (var info in adsorbNode.Infos.Where(i => i.BoneInfo?.ActorIndex == index).ToArray()) adsorbNode.Infos.Remove(info);
    }

    public void SelectInfo(int index)
    {
        foreach (var info in adsorbNode.Infos) info.IsOn = info.Index == index;
        UpdateInfo();
    }

    /// <summary>Detaches the object, keeping its world placement, and removes this node.</summary>
    public void DeleteAll()
    {
        Release();
        Ring.Get.RemoveGoEntity(index, destroy: true);
    }

    /// <summary>Lets the object follow the bone with a constraint instead of lying on it. So it can be in a group, too.</summary>
    internal void Loosen()
    {
        if (curBindInfo?.BoneInfo is not { } info || FindBone(info) is not { } bone) return;
        var figure = Ring.Get.GetGoEntity(info.ActorIndex)!.Transform;
        DeleteAll();
        ConstraintCom.Get.Follow(adsorbNode.TargetIndex, new()
        {
            CstIndex = info.ActorIndex,
            CstName = info.Name,
            LocalPath = bone == figure ? "" : TovixUtils.GetPath(bone, figure),
        });
    }

    /// <summary>Applies the active binding, or the first one if none is active. Without bindings the node is removed.</summary>
    void UpdateInfo()
    {
        SaveInfo();
        curBindInfo = adsorbNode.Infos.LastOrDefault(static i => i.IsOn) ?? adsorbNode.Infos.FirstOrDefault();
        if (curBindInfo == null) DeleteAll();
        else Bind(curBindInfo);
    }

    /// <summary>Puts the object where the active binding says, after that has been changed.</summary>
    internal void Rebind()
    {
        if (isAttached && curBindInfo != null) Bind(curBindInfo);
    }

    void Bind(AdsorbInfo info)
    {
        if (Target is not { } target) return;
        var bone = FindBone(info.BoneInfo);
        hasFoundBone |= bone != null;
        // A restored attachment knows the parent already; its object may lie on the bone by now.
        var isParentKnown = isAttached || formerParent > 0 || target.Parent == bone;
        var parent = isParentKnown ? formerParent : target.Get<ArchiveBase>()!.ParentNode?.index ?? 0;
        if (bone != null && target.SetParent(bone))
        {
            isAttached = true;
            formerParent = parent;
            target.LocalPosition = ProtocalTools.StructToVector3(info.PosOffset);
            target.LocalEuler = ProtocalTools.StructToVector3(info.AngleOffset);
        }
        else
        {
            Log.Warn("The object was not attached: the figure has no such bone, or hangs on the object itself");
            Release();
        }
        ObjSelectCom.Get.ResetRootPos();
    }

    /// <summary>The bone, or the whole figure when no bone is named.</summary>
    internal static Transform? FindBone(ActorBoneInfo? bone)
    {
        if (bone == null || Ring.Get.GetGoEntity(bone.ActorIndex) is not { } actor) return null;
        if (bone.Name == "") return actor.Transform;
        if (!Enum.TryParse<BonePath>(bone.Path, out var path)) return null;
        return actor.Object.Below<IKComponent>(hidden: true)?.GetBindingNode(path);
    }

    /// <summary>Stores the object's local placement in the active binding, since the user may have moved it.</summary>
    internal void SaveInfo()
    {
        if (!isAttached || curBindInfo == null || Target is not { } target || target.Parent != FindBone(curBindInfo.BoneInfo)) return;
        curBindInfo.PosOffset = ProtocalTools.Vector3ToStruct(target.LocalPosition);
        curBindInfo.AngleOffset = ProtocalTools.Vector3ToStruct(target.LocalEuler);
    }

    /// <summary>Whether something else has put the object elsewhere. Its record ends with that.</summary>
    internal bool HasLeft => FindBone(curBindInfo?.BoneInfo) is { } bone ? Target?.Parent != bone : hasFoundBone;

    void Release()
    {
        if (!isAttached) return;
        isAttached = false;
        // The former parent may hang on the object by now.
        if (Target is { } target && !target.SetParent(FormerParent)) target.SetParent(null);
        formerParent = 0;
    }

    // The object is also released when this node is removed by a general delete.
    protected override void Destroyed()
    {
        if (!Scenes.Loading && !HasLeft) Release();
    }

    /// <summary>Returns null if the attached object no longer exists, or is no longer on its bone.</summary>
    public override ArchiveNode? Archive()
    {
        if (Target == null || HasLeft) return null;
        SaveInfo();
        return Record(new AdsorbExt { Node = adsorbNode, FormerParent = formerParent });
    }

    public override void Unpack(ArchiveNode nd)
    {
        base.Unpack(nd);
        var ext = ProtocalTools.Unpack<AdsorbExt>(nd.Ext, nd.Name);
        adsorbNode = ext?.Node ?? new();
        formerParent = ext?.FormerParent ?? 0;
        foreach (var info in adsorbNode.Infos) indexDic.TryAddId(info.Index);
    }

    public override void ResolveReferences() => UpdateInfo();

    /// <summary>Updates the references to a node that was replaced.</summary>
    internal void RemapIndex(int from, int to)
    {
        if (adsorbNode.TargetIndex == from) adsorbNode.TargetIndex = to;
        if (formerParent == from) formerParent = to;
        foreach (var info in adsorbNode.Infos)
            if (info.BoneInfo?.ActorIndex == from) info.BoneInfo.ActorIndex = to;
    }

    /// <summary>The object's parent before it was attached. Copies go there instead of onto the bone.</summary>
    internal Transform? FormerParent => Ring.Get.GetGoEntity(formerParent)?.Transform;
}
