using System.Numerics;
using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;
using RuruzAdi;
using Tovix.Platform;
using Tovix3.Native;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>The component that makes an object a scene node. Every node has exactly one, of the subclass for its type.</summary>
/// <param name="kind">What the log calls the node.</param>
public abstract class ArchiveBase(NodeType type, string kind) : Component, IArchive
{
    internal const float SamePlaceMetres = 0.001f;
    const float SameAngleDegrees = 0.1f;
    const float SameScale = 0.001f;

    // Where each of the moved parts stood in the world, with its local scale, by the node's index: one that undo brings back keeps them.
    static readonly Dictionary<int, Placement[]> origins = [];

    public NodeType nodeType => type;

    /// <summary>The id of the package that the node was created from, or "1" for built-in types.</summary>
    public string id { get; protected set; } = "";

    /// <summary>The path of the package of a figure, a prop or a background; empty for other nodes.</summary>
    public string filePath { get; set; } = "";

    /// <summary>Identifies the node in commands and records, and is the id of its entity. Indexes are never reused.</summary>
    public int index { get; private set; }

    /// <summary>The node's channel box state: locks, limits and visibility.</summary>
    public TranInfo tranInfo { get; set; } = CreateTranInfo();

    /// <summary>True if the node belongs to a scene set.</summary>
    public bool isSceneChild { get; set; }

    /// <summary>True for a prop of a previewed pose and its constraint, which are no part of the user's scene.</summary>
    internal bool IsShownOnly { get; set; }

    public TovixAsset? asset { get; private set; }

    /// <summary>Whether the node is locked: by itself, with its display layer, or with a group or set that it is in.</summary>
    internal bool IsLocked => tranInfo.IsLock || tranInfo.IsLockInDisplayLayer || IsInLockedGroup;

    /// <summary>What a locked figure or prop merely carries can still be edited.</summary>
    internal bool IsInLockedGroup => ParentNode is { } parent && (parent is INodeHolder ? parent.IsLocked : parent.IsInLockedGroup);

    /// <summary>Why the user cannot move the object, or a part of it, by moving the view. A message for him, or null if he can.</summary>
    internal string? HoldOf(Transform part) =>
        IsLocked ? $"{Object.Name} 已锁定，保持原位，请先解锁"
        : ConstraintCom.FindConstraintNode(part) is { IsCarrying: true }
            ? $"{Object.Name} 受约束控制，请先关闭“关系 > 约束 > 父子约束”的开关再移动" : null;

    /// <summary>The nearest node above, looking through bones and through the set that holds a loaded file.</summary>
    public ArchiveBase? ParentNode =>
        Transform.Parent?.Object.Above<ArchiveBase>() is { } above and not ArchiveScene { isFileRoot: true } ? above : null;

    /// <summary>Whether the node moves without an edit, as in an animation. What is tied to it does, too.</summary>
    internal virtual bool MovesByItself => false;

    /// <summary>Where the user sees the object. The gizmo can move a figure away from its node.</summary>
    internal virtual Transform Seen => Transform;

    /// <summary>What the gizmo can move, outer parts first.</summary>
    protected virtual Transform[] MovedParts => [Transform];

    /// <summary>Setting it moves the whole node.</summary>
    internal Vector3 SeenPosition
    {
        get => Seen.Position;
        set => MovedParts[0].Position += value - Seen.Position;
    }

    public NodeType GetNodeType() => nodeType;
    public int GetIndex() => index;

    /// <summary>Call this only before the node is registered: its entity keeps the id that it was given then.</summary>
    public void SetIndex(int index) => this.index = index;

    public void Init(string id, int index)
    {
        this.id = id;
        SetIndex(index);
    }

    public static TranInfo CreateTranInfo() => new() { Active = true, IsCastShadow = true };

    // Captured here instead of in Created, because a restored node has its saved placement only by now.
    protected override void Started()
    {
        origins.TryAdd(index, [.. MovedParts.Select(static part => new Placement(part.Position, part.Rotation, part.LocalScale))]);
        EngineChangeCom.Get.Report();   // an asset can arrive long after the command that asked for it
    }

    public virtual ArchiveNode? Archive() => null;

    /// <summary>Restores the state common to all nodes. Overrides call this first.</summary>
    public virtual void Unpack(ArchiveNode nd)
    {
        if (nd.TranInfo != null)
        {
            var hadShadow = tranInfo.IsCastShadow;
            ChannelBoxCom.Get.Forget(Transform, tranInfo);
            tranInfo = nd.TranInfo.Clone();   // cloned because the record may be shared with another node or restored again
            ChannelBoxCom.Get.AddOriginTranInfoToDic(Transform, tranInfo);
            SetIsLock(tranInfo.IsLock);
            SetArchiveActive(tranInfo.Active, isHideInDisplayLayer: false);
            // On the wire an unset IsCastShadow equals false, so that flag alone must not switch the shadow off.
            tranInfo.IsCastShadow |= !nd.IsShadowOff;
            if (tranInfo.IsCastShadow != hadShadow)
                foreach (var renderer in PartsBelow<Renderer>(Transform)) renderer.CastShadows = tranInfo.IsCastShadow;
        }
        if (nd.IsSceneChildNode)
        {
            isSceneChild = true;
            SetIsLock(true);
        }
        Transform.KeepsShape = nd.KeepsShape || nodeType == NodeType.Actor;
        if (nd.Name != "") Object.Name = nd.Name;
        Log.Info($"读取到{kind} : {nd.Name} ==> {Object.Name}");
        RestorePlace(nd);
    }

    /// <summary>Puts the node where its record says, relative to the parent.</summary>
    internal virtual void RestorePlace(ArchiveNode nd) => ProtocalTools.SetLocalTransform(nd.Root, Transform);

    /// <summary>Restores what edits change, for undo.</summary>
    internal virtual void UnpackEdits(ArchiveNode nd) => Unpack(nd);

    /// <summary>
    /// Called after <see cref="Unpack"/>, once all nodes of the same restore exist. Override it to look up other nodes; the indexes in the
    /// record have already been remapped.
    /// </summary>
    public virtual void ResolveReferences() { }

    public virtual ArchiveNode Snapshot() => new()
    {
        Name = Object.Name,
        Type = nodeType,
        Object = index,
        TranInfo = tranInfo,
        IsSceneChildNode = isSceneChild,
    };

    /// <summary>Creates a record with the fields that are common to all node types.</summary>
    /// <param name="packageId">Empty for a node that is made without a package.</param>
    protected ArchiveNode Record(IMessage? ext = null, string packageId = "") => new()
    {
        Id = packageId,
        Type = nodeType,
        Name = Object.Name,
        Root = ProtocalTools.ArchiveLocalTransform(Transform),
        Ext = ext == null ? null : Any.Pack(ext),
        TranInfo = tranInfo.Clone(),
        IsShadowOff = !tranInfo.IsCastShadow,
        KeepsShape = Transform.KeepsShape,
        Package = filePath == "" && AssetsCom.Get.GetAsset(packageId) is { } loaded ? PackagePaths.ToStored(loaded.bundle.Source) : "",
        DisplayLayers = { DisplayLayerCom.Get.SaveLayerDatas(this) },
    };

    /// <summary>
    /// Replaces the local transform in a record by the one relative to the container, as scene files store it, and keeps the exact local
    /// one beside it.
    /// </summary>
    internal virtual void SetRecordTransform(ArchiveNode record, NodeTransform transform)
    {
        record.Local = record.Root;
        record.Root = transform;
    }

    /// <summary>The record for a scene file. It omits member nodes, which the scene writer adds itself.</summary>
    internal virtual ArchiveNode? ArchiveForFile() => IsShownOnly ? null : Archive();

    /// <summary>Whether both nodes are the same thing at the same place, so that nobody sees that there are two.</summary>
    internal bool LooksLike(ArchiveBase other) => other.nodeType == nodeType && other.id == id
        && other.Object.ActiveInScene == Object.ActiveInScene
        && Vector3.Distance(other.SeenPosition, SeenPosition) < SamePlaceMetres
        && Maths.Angle(other.Transform.Rotation, Transform.Rotation) < SameAngleDegrees
        && Vector3.Distance(other.Transform.LocalScale, Transform.LocalScale) < SameScale
        && Equals(other.Appearance, Appearance);

    /// <summary>The record without positions: a node that has only been moved still has the same one.</summary>
    internal ArchiveNode? RecordWithoutPlace()
    {
        if (Archive() is not { } record) return null;
        SetRecordTransform(record, new());
        record.Root?.Position = null;
        record.Local?.Position = null;
        return record;
    }

    /// <summary>The settings that distinguish the node from others of its type.</summary>
    protected virtual IMessage? Appearance => Archive()?.Ext;

    /// <summary>Removes the node from the scene, from all constraints that use it as a source, and from all attachments.</summary>
    public virtual void Delete()
    {
        ConstraintCom.Get.CheckDeleteTarget(index);
        AdsorbCom.ForgetNode(index);
        Ring.Get.RemoveGoEntity(index, destroy: true);
    }

    /// <summary>Locked nodes cannot be picked, nor can what is in them.</summary>
    public virtual void SetIsLock(bool isLock)
    {
        tranInfo.IsLock = isLock;
        foreach (var collider in PartsBelow<Collider>(Transform)) collider.Enabled = CanPick(collider.Transform);
    }

    protected virtual bool IsPickable => !IsLocked;

    static bool CanPick(Transform? transform) =>
        transform == null || transform.Get<ArchiveBase>() is not { IsPickable: false } && CanPick(transform.Parent);

    /// <summary>
    /// The components on and below a transform. Hidden nodes are included, because they may be shown later. Hidden parts of a model, such
    /// as the stick figure, are not.
    /// </summary>
    internal static IEnumerable<T> PartsBelow<T>(Transform root) where T : Component =>
        root.Object.AllBelow<T>(hidden: true).Where(part => !IsInHiddenPart(part.Transform, root));

    static bool IsInHiddenPart(Transform transform, Transform root) =>
        transform != root && (!transform.Object.Active && transform.Get<ArchiveBase>() == null || IsInHiddenPart(transform.Parent!, root));

    /// <summary>Shows or hides the node.</summary>
    /// <param name="isHideInDisplayLayer">If true, only the flag is stored and the object stays hidden by its display layer.</param>
    public void SetArchiveActive(bool active, bool isHideInDisplayLayer)
    {
        tranInfo.Active = active;
        if (!isHideInDisplayLayer) SetShown(active);
    }

    /// <summary>Shows or hides the object with all that it holds.</summary>
    internal void SetShown(bool isShown)
    {
        if (Object.Active == isShown) return;
        Object.Active = isShown;
        ConstraintCom.Get.ShowHeldProps();
    }

    public void SetIsUniformScale(bool isUniform) => tranInfo.IsUniformScale = isUniform;

    /// <summary>Stores the package and adds a collider to every renderer so that the node can be picked.</summary>
    public void InitTovixAssetData(TovixAsset asset)
    {
        this.asset = asset;
        TovixObject.AddColliders(Object);
        foreach (var renderer in Object.AllBelow<SkinnedRenderer>())
            (renderer.Get<MeshCollider>() ?? renderer.Object.Add<MeshCollider>()).Mesh = renderer.Mesh;
    }

    /// <summary>Puts the node on the keyframe timeline if its model is animated.</summary>
    public void CheckAnimation()
    {
        if (Get<AnimationCtrl>() != null || Object.Below<Animator>() == null && Object.Below<ClipPlayer>() == null) return;
        Add<AnimationCtrl>();
        EventManager.Post(AnimateEvent.SCAN_SCENE_ANIMATION);
    }

    // These restore the placement that the node had when it entered the scene. Until it is first shown, they do nothing.
    public void ResetPos() => Reset(static (part, origin) => part.Position = origin.Position);
    public void ResetAngle() => Reset(static (part, origin) => part.Rotation = origin.Rotation);
    public void ResetScale() => Reset(static (part, origin) => part.LocalScale = origin.Scale);

    void Reset(Action<Transform, Placement> reset)
    {
        foreach (var (part, origin) in MovedParts.Zip(origins.GetValueOrDefault(index, []))) reset(part, origin);
    }

    /// <summary>For a new scene.</summary>
    internal static void ForgetOrigins() => origins.Clear();

    /// <summary>For a node whose index goes to something at another place.</summary>
    internal void ForgetOrigin() => origins.Remove(index);

    /// <summary>Moves the pivot onto the first child, which keeps its world placement.</summary>
    public virtual void ResetAxis()
    {
        if (Transform.Children is not [var child, ..]) return;
        var kept = new KeptPlaces([child]);
        Transform.Position = child.Position;
        Transform.Rotation = child.Rotation;
        kept.Restore();
    }

    public virtual void AlignX() => AlignWith(AlignTarget(), axis: 0);
    public virtual void AlignY() => AlignWith(AlignTarget(), axis: 1);
    public virtual void AlignZ() => AlignWith(AlignTarget(), axis: 2);

    public virtual void AlignRotate()
    {
        if (AlignTarget() is not { } target) return;
        var position = SeenPosition;
        var moved = MovedParts[0];
        moved.Rotation = target.Seen.Rotation * Quaternion.Inverse(Seen.Rotation) * moved.Rotation;
        SeenPosition = position;
    }

    /// <summary>Takes over one coordinate of the position.</summary>
    internal void AlignWith(ArchiveBase? target, int axis)
    {
        if (target == null) return;
        var position = SeenPosition;
        position[axis] = target.SeenPosition[axis];
        SeenPosition = position;
    }

    internal ArchiveBase? AlignTarget()
    {
        if (tranInfo.AlignIndex <= 0) return null;
        var target = ArchiveCom.Get.GetGoEntityByIndex(tranInfo.AlignIndex);
        if (target == null) tranInfo.AlignIndex = -1;   // report a missing target only once
        return target?.Get<ArchiveBase>();
    }
}
