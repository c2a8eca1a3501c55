using System.Numerics;
using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;
using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>What makes an object a node of the scene: each has exactly one, of the class for its kind.</summary>
public abstract class ArchiveBase : Component, IArchive
{
    Vector3 originPos, originAngle, originScale;

    public NodeType nodeType { get; protected init; }

    /// <summary>The package that the node was made from; "1" for the built-in kinds.</summary>
    public string id { get; protected set; } = "";

    /// <summary>Names the node in commands and records; also the id of its entity. Never used again.</summary>
    public int index { get; private set; }

    /// <summary>What the channel box knows of the node: locks, limits, whether it is shown.</summary>
    public TranInfo tranInfo { get; set; } = CreateTranInfo();

    /// <summary>It belongs to a set.</summary>
    public bool isSceneChild { get; set; }

    public TovixAsset? asset { get; private set; }

    public NodeType GetNodeType() => nodeType;
    public int GetIndex() => index;

    public void Init(string id, int index) => (this.id, this.index) = (id, index);

    public static TranInfo CreateTranInfo() => new() { Active = true, IsCastShadow = true };

    // Here and not in Created: by now a restored node stands where its record put it.
    protected override void Started() => (originPos, originAngle, originScale) = (Transform.Position, Transform.Euler, Transform.LocalScale);

    public virtual ArchiveNode? Archive() => null;

    /// <summary>Overrides begin with this one.</summary>
    public virtual void Unpack(ArchiveNode nd)
    {
        if (nd.TranInfo != null)
        {
            tranInfo = nd.TranInfo.Clone();   // the record may be another node's, or be used again
            ChannelBoxCom.Get.AddOriginTranInfoToDic(Transform, tranInfo);
            SetIsLock(tranInfo.IsLock);
            SetArchiveActive(tranInfo.Active, isHideInDisplayLayer: false);
        }
        RestoreCastShadow(nd);
        if (!nd.IsSceneChildNode) return;
        isSceneChild = true;
        SetIsLock(true);
    }

    // On the wire an unset IsCastShadow equals false, so that flag alone must not switch the shadow off.
    void RestoreCastShadow(ArchiveNode record)
    {
        tranInfo.IsCastShadow = !record.IsShadowOff || record.TranInfo is { IsCastShadow: true };
        if (tranInfo.IsCastShadow) return;
        foreach (var renderer in Object.AllBelow<Renderer>(hidden: true)) renderer.CastShadows = false;
    }

    /// <summary>
    /// After <see cref="Unpack"/>, once everything stands that was restored together with this node: the place to look up
    /// other nodes by the indexes in the record, which name the new ones by then.
    /// </summary>
    public virtual void Link() { }

    public virtual ArchiveNode Snapshot() => new()
    {
        Name = Object.Name,
        Type = nodeType,
        Object = index,
        TranInfo = tranInfo,
        IsSceneChildNode = isSceneChild,
    };

    /// <summary>What nearly all records begin with.</summary>
    protected ArchiveNode Record(IMessage? ext = null) => new()
    {
        Type = nodeType,
        Name = Object.Name,
        Root = ProtocalTools.ArchiveLocalTransform(Transform),
        Ext = ext == null ? null : Any.Pack(ext),
        IsShadowOff = !tranInfo.IsCastShadow,
    };

    /// <summary>For the writer of scene files, which knows better than <see cref="Archive"/> in relation to what a node stands.</summary>
    internal virtual void SetPlace(ArchiveNode record, NodeTransform place) => record.Root = place;

    /// <summary>The record without those of nodes inside this one.</summary>
    internal virtual ArchiveNode? ArchiveForFile() => Archive();

    /// <summary>Out of the scene, once those that are tied to it know.</summary>
    public virtual void Delete()
    {
        ConstraintCom.Get.CheckDeleteTarget(index);
        Ring.Get.RemoveGoEntity(index, destroy: true);
    }

    /// <summary>Locked nodes cannot be picked.</summary>
    public virtual void SetIsLock(bool isLock)
    {
        tranInfo.IsLock = isLock;
        foreach (var collider in Object.AllBelow<Collider>()) collider.Enabled = !isLock && !tranInfo.IsLockInDisplayLayer;
    }

    /// <param name="isHideInDisplayLayer">A display layer hides the node: it stays hidden, whatever is wanted of it.</param>
    public void SetArchiveActive(bool active, bool isHideInDisplayLayer)
    {
        tranInfo.Active = active;
        if (!isHideInDisplayLayer) Object.Active = active;
    }

    public void SetIsUniformScale(bool isUniform) => tranInfo.IsUniformScale = isUniform;

    /// <summary>Keeps the package, and makes all that is drawn of it pickable.</summary>
    public void InitTovixAssetData(TovixAsset asset)
    {
        this.asset = asset;
        foreach (var renderer in Object.AllBelow<MeshRenderer>())
            renderer.Object.Add<MeshCollider>(c => c.Mesh = renderer.Mesh);
        foreach (var renderer in Object.AllBelow<SkinnedRenderer>())
            (renderer.Get<MeshCollider>() ?? renderer.Object.Add<MeshCollider>()).Mesh = renderer.Mesh;
    }

    // Back to where the node stood when it came into the scene.
    public void ResetPos() => Transform.Position = originPos;
    public void ResetAngle() => Transform.Euler = originAngle;
    public void ResetScale() => Transform.LocalScale = originScale;

    /// <summary>Moves the pivot onto the first child, which stays where it is.</summary>
    public virtual void ResetAxis()
    {
        if (Transform.Children is not [var child, ..]) return;
        var (position, rotation) = (child.Position, child.Rotation);
        (Transform.Position, Transform.Rotation) = (position, rotation);
        (child.Position, child.Rotation) = (position, rotation);
    }

    public virtual void AlignX() { if (AlignTarget() is { } t) Transform.Position = Transform.Position with { X = t.Position.X }; }
    public virtual void AlignY() { if (AlignTarget() is { } t) Transform.Position = Transform.Position with { Y = t.Position.Y }; }
    public virtual void AlignZ() { if (AlignTarget() is { } t) Transform.Position = Transform.Position with { Z = t.Position.Z }; }
    public virtual void AlignRotate() { if (AlignTarget() is { } t) Transform.Rotation = t.Rotation; }

    Transform? AlignTarget()
    {
        if (tranInfo.AlignIndex == -1) return null;
        var target = ArchiveCom.Get.GetGoEntityByIndex(tranInfo.AlignIndex);
        if (target == null) tranInfo.AlignIndex = -1;   // told once is enough
        return target?.Transform;
    }
}
