using Google.Protobuf.WellKnownTypes;
using Tovix.Platform;
using Tovix3.Tools;
using Enum = System.Enum;
using OperTarget = Tovix3.SaveTovixPose.Types.OperTarget;

namespace Tovix3;

/// <summary>A figure. The node's own object says where it stands; its model, the first child, carries the rig.</summary>
public sealed partial class ArchiveActor : ArchiveBase
{
    const int Slots = 5, Free = -1;

    // Handles and bones that the user shows or selects together. A slot is in use when its ID is its own number.
    public IKFKQuickDisplay[] quickDisplays { get; } = [.. Enumerable.Range(0, Slots).Select(static _ => new IKFKQuickDisplay { ID = Free })];
    public IKFKQuickSelect[] quickSelects { get; } = [.. Enumerable.Range(0, Slots).Select(static _ => new IKFKQuickSelect { ID = Free })];

    public MaterialProfile[]? matprofiles { get; set; }
    public string curMaterialName { get; set; } = "";

    /// <summary>The package's file.</summary>
    public string filePath { get; set; } = "";

    /// <summary>What the panel for handles and bones goes back to. In no record.</summary>
    public Frame? defaultPose { get; set; }

    // The main switches for handles and for bones.
    public bool isShowIK { get; set; } = true;
    public bool isShowFK { get; set; } = true;

    public IKComponent rig => field ??= Object.Below<IKComponent>(hidden: true) ?? throw new InvalidOperationException($"{Object} has no rig");

    Transform model => rig.Transform;

    public ArchiveActor() => nodeType = NodeType.Actor;

    // Poses are made by hand: a clip would undo them.
    protected override void Created()
    {
        if (Object.AllBelow<Animator>().Find(static a => a.Controller != null) is { } player) player.Speed = 0;
    }

    public override ArchiveNode Archive()
    {
        var record = ArchiveStand();
        record.Frame = rig.ArchivePose(OperTarget.Pose);
        foreach (var (bone, place) in Shapes(record.Frame))
            if (bone.IsReshaped) (place.Position, place.Scale) = (ProtocalTools.Vector3ToStruct(bone.Transform.LocalPosition), ProtocalTools.Vector3ToStruct(bone.Transform.LocalScale));
        return record;
    }

    /// <summary>The bones of a frame that can be stretched and moved. Of the hips every pose says where they are.</summary>
    IEnumerable<(FKBone Bone, NodeTransform Place)> Shapes(Frame frame)
    {
        foreach (var place in frame.Nodes)
        {
            var joint = Enum.TryParse<HumanBone>(place.Path, out var human) ? rig.fk.GetBone(human) : Enum.TryParse<BonePath>(place.Path, out var path) ? rig.GetBindingNode(path) : null;
            if (joint?.Get<FKBone>() is { bonePath: not BonePath.Hips } bone) yield return (bone, place);
        }
    }

    /// <summary>All but the pose, for a figure that takes this one's place: its build may be another.</summary>
    ArchiveNode ArchiveStand()
    {
        var ext = new ActorExt
        {
            Parent = ProtocalTools.ArchiveLocalTransform(Transform),
            FilePath = PackagePaths.ToStored(filePath),
            CurMatertialName = curMaterialName,
            IsShowIK = isShowIK,
            IsShowFK = isShowFK,
            QuickDisplay = { quickDisplays },
            QuickSelect = { quickSelects },
            MaterialProfiles = { matprofiles ?? [] },
        };
        var record = Record(ext);
        (record.Id, record.Index, record.Root) = (id, index, ProtocalTools.ArchiveLocalTransform(model));
        return record;
    }

    internal override void SetPlace(ArchiveNode record, NodeTransform place)
    {
        var ext = record.Ext.Unpack<ActorExt>();
        ext.Parent = place;
        record.Ext = Any.Pack(ext);
    }

    public override void Unpack(ArchiveNode nd)
    {
        base.Unpack(nd);
        var ext = ProtocalTools.Unpack<ActorExt>(nd.Ext, nd.Name) ?? throw new InvalidDataException($"The record of {nd.Name} does not say where the figure stands");
        (id, filePath, curMaterialName) = (nd.Id, ext.FilePath, ext.CurMatertialName);
        (isShowIK, isShowFK) = (ext.IsShowIK, ext.IsShowFK);
        ProtocalTools.SetLocalTransform(ext.Parent, Transform);
        UnpackPose(nd);
        rig.ShowOrHideAllIK(isShowIK);
        rig.fk.SetAllFKActive(isShowFK);
        Fill(quickDisplays, ext.QuickDisplay);
        Fill(quickSelects, ext.QuickSelect);
        matprofiles = [.. ext.MaterialProfiles];
        MaterialCom.Get.ResertActor(index, nd);
    }

    /// <summary>Restores only the model's transform and the bones from a record.</summary>
    internal void UnpackPose(ArchiveNode record)
    {
        ProtocalTools.SetLocalTransform(record.Root, model);
        if (record.Frame != null) Pose(record.Frame);
    }

    void Pose(Frame frame)
    {
        foreach (var (bone, place) in Shapes(frame))
            if (place.Scale is { X: not 0 } scale) (bone.Transform.LocalPosition, bone.Transform.LocalScale) = (ProtocalTools.StructToVector3(place.Position), ProtocalTools.StructToVector3(scale));
            else if (bone.IsReshaped)
            {
                bone.ResetPos();
                bone.ResetScale();
            }
        // For poses without a "Root", which also says where the body is.
        if (frame.Nodes.FirstOrDefault(static n => n.Path == nameof(BonePath.Hips))?.Position is { } body && rig.GetBindingNode(BonePath.Hips) is { } hips)
            hips.LocalPosition = ProtocalTools.StructToVector3(body);
        rig.RestorePose(frame);
    }

    static void Fill<T>(T[] slots, IReadOnlyList<T> stored)
    {
        for (var i = 0; i < Math.Min(slots.Length, stored.Count); i++) slots[i] = stored[i];
    }

    public override void SetIsLock(bool isLock)
    {
        base.SetIsLock(isLock);
        rig.isActorLock = isLock || tranInfo.IsLockInDisplayLayer;
    }
}
