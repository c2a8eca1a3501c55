using Google.Protobuf.WellKnownTypes;
using Tovix.Platform;
using Tovix3.Tools;
using OperTarget = Tovix3.SaveTovixPose.Types.OperTarget;

namespace Tovix3;

/// <summary>A figure. The node's object holds its placement; the first child is the model, which carries the rig.</summary>
public sealed partial class ArchiveActor() : ArchiveBase(NodeType.Actor, "角色")
{
    const int SlotCount = 5;
    const int FreeSlot = -1;

    // Quick sets: handles and bones that the user shows or selects together. A used slot has its own position as its ID.
    public IKFKQuickDisplay[] quickDisplays { get; } =
        [.. Enumerable.Range(0, SlotCount).Select(static _ => new IKFKQuickDisplay { ID = FreeSlot })];
    public IKFKQuickSelect[] quickSelects { get; } =
        [.. Enumerable.Range(0, SlotCount).Select(static _ => new IKFKQuickSelect { ID = FreeSlot })];

    /// <summary>The names of the handles and bones that were hidden one by one.</summary>
    internal SortedSet<string> hiddenHandles { get; } = new(StringComparer.Ordinal);

    public MaterialProfile[]? matprofiles { get; set; }
    public string curMaterialName { get; set; } = "";

    /// <summary>The pose that the control panel resets to: that of the new figure, until the user saves another one.</summary>
    public Frame? defaultPose
    {
        get => savedDefaultPose ?? field;
        set;
    }
    Frame? savedDefaultPose;

    // Master visibility switches for the IK handles and the FK bones.
    public bool isShowIK { get; set; } = true;
    public bool isShowFK { get; set; } = true;

    public IKComponent rig =>
        field ??= Object.Below<IKComponent>(hidden: true) ?? throw new InvalidOperationException($"{Object} has no rig");

    Transform model => rig.Transform;

    internal override Transform Seen => model;
    protected override Transform[] MovedParts => [Transform, model];

    /// <summary>The animator of the figure's own animation, or null if it has none.</summary>
    public Animator? animator { get; private set; }

    public bool isPlaying
    {
        get => animator is { Speed: not 0 };
        set
        {
            if (animator is not { } own) return;
            own.Speed = value ? 1 : 0;
            own.Enabled = value;
            HoldChanged();
        }
    }

    /// <summary>The fingers that close round what the hands hold. Computed when the animation needs them.</summary>
    HashSet<Transform>? holdingFingers;

    /// <summary>Call this when the figure may have taken something or let it go.</summary>
    internal void HoldChanged() => holdingFingers = null;

    bool IsHolding(Transform bone) => (holdingFingers ??= [.. Grip.HoldingFingers(rig)]).Contains(bone);

    internal override bool MovesByItself => isPlaying;

    protected override void Created()
    {
        Transform.KeepsShape = true;
        animator = Object.AllBelow<Animator>(hidden: true).Find(static a => a.Controller != null);
        animator?.Skips = IsHolding;
        isPlaying = false;   // because a playing clip would overwrite the user's pose
    }

    public override ArchiveNode Archive()
    {
        var record = ArchiveWithoutPose();
        rig.WithSpineAttached(() => record.Frame = CaptureFrame());
        return record;
    }

    /// <summary>
    /// The pose, with the exact rotations of the bones, and the positions and scales of those that the user has moved or scaled.
    /// </summary>
    Frame CaptureFrame()
    {
        var frame = rig.ArchivePose(OperTarget.Pose);
        foreach (var (bone, transform) in rig.BonesOf(frame))
        {
            transform.OwnRotation = Placement.Of(bone).ToRecord().Rotation;
            if (bone.Get<FKBone>() is not { IsReshaped: true }) continue;
            transform.Position = ProtocalTools.Vector3ToStruct(bone.LocalPosition);
            transform.Scale = ProtocalTools.Vector3ToStruct(bone.LocalScale);
        }
        return frame;
    }

    /// <summary>The record without the pose, for a replacement figure whose proportions may differ.</summary>
    ArchiveNode ArchiveWithoutPose()
    {
        var ext = new ActorExt
        {
            Parent = ProtocalTools.ArchiveLocalTransform(Transform),
            FilePath = PackagePaths.ToStored(filePath),
            CurMatertialName = curMaterialName,
            IsShowIK = isShowIK,
            IsShowFK = isShowFK,
            FaceShapes = { rig.mpr.GetWeights() },
            Sliders = { rig.GetSliders() },
            QuickDisplay = { quickDisplays },
            QuickSelect = { quickSelects },
            HiddenHandles = { hiddenHandles },
            MaterialProfiles = { matprofiles ?? [] },
            DefaultPose = savedDefaultPose,
            DefaultFace = { rig.mpr.GetDefaults() },
            Progress = animator?.Progress() ?? 0,
            IsPlaying = isPlaying,
        };
        var record = Record(ext, id);
        record.Index = index;
        record.Root = ProtocalTools.ArchiveLocalTransform(model);
        return record;
    }

    internal override void SetRecordTransform(ArchiveNode record, NodeTransform transform)
    {
        var ext = record.Ext.Unpack<ActorExt>();
        record.Local = ext.Parent;
        ext.Parent = transform;
        record.Ext = Any.Pack(ext);
    }

    public override void Unpack(ArchiveNode nd)
    {
        var ext = Unpack(nd, isPosed: true);
        isShowIK = ext.IsShowIK;
        isShowFK = ext.IsShowFK;
        ext.QuickDisplay.Take(SlotCount).ToArray().CopyTo(quickDisplays, 0);
        ext.QuickSelect.Take(SlotCount).ToArray().CopyTo(quickSelects, 0);
        IKFKControlCom.ShowChosen(this);
    }

    /// <summary>
    /// Quick sets and handle switches belong to the panels, so they stay. An unchanged pose is not applied again, so that it gathers no
    /// rounding errors.
    /// </summary>
    internal override void UnpackEdits(ArchiveNode nd)
    {
        var current = Archive();
        var hadHiddenParts = HasHiddenParts;
        Unpack(nd, isPosed: !SceneComparer.AreSame(current.Frame, nd.Frame) || !SceneComparer.AreSame(current.Root, nd.Root));
        if (hadHiddenParts || HasHiddenParts) IKFKControlCom.ShowChosen(this);
    }

    bool HasHiddenParts => hiddenHandles.Count > 0 || tranInfo.Childs.Any(static part => !part.Active);

    // The record's root is the place of the model.
    internal override void RestorePlace(ArchiveNode nd) => ProtocalTools.SetLocalTransform(nd.Ext.Unpack<ActorExt>().Parent, Transform);

    ActorExt Unpack(ArchiveNode nd, bool isPosed)
    {
        var ext = ProtocalTools.Unpack<ActorExt>(nd.Ext, nd.Name)
            ?? throw new InvalidDataException($"The record of the figure {nd.Name} has no ActorExt");
        var name = Object.Name;
        base.Unpack(nd);
        Object.Name = name;   // a replacement is named after its own model
        id = nd.Id;
        filePath = ext.FilePath;
        var worn = curMaterialName;
        curMaterialName = ext.CurMatertialName;
        hiddenHandles.Clear();
        hiddenHandles.UnionWith(ext.HiddenHandles);
        animator?.Seek(ext.Progress);
        if (isPosed) UnpackPose(nd);
        savedDefaultPose = ext.DefaultPose;
        rig.mpr.SetWeights(ext.FaceShapes);
        rig.mpr.SetDefaults(ext.DefaultFace);
        matprofiles = [.. ext.MaterialProfiles];
        MaterialCom.Get.ResertActor(this, worn);
        isPlaying = ext.IsPlaying;
        return ext;
    }

    internal void SaveDefaultPose()
    {
        using var own = TemporaryMode.SuspendAll();
        savedDefaultPose = rig.ArchivePose(OperTarget.Pose);
    }

    /// <summary>Restores only the model's transform, the bones and their sliders from a record.</summary>
    internal void UnpackPose(ArchiveNode record)
    {
        ProtocalTools.SetLocalTransform(record.Root, model);
        if (record.Frame != null) rig.WithSpineAttached(() => ApplyFrame(record.Frame, record.Ext.Unpack<ActorExt>().Sliders));
    }

    void ApplyFrame(Frame frame, IReadOnlyDictionary<string, float> sliders)
    {
        foreach (var (joint, transform) in rig.BonesOf(frame))
        {
            if (joint.Get<FKBone>() is not { } bone) continue;
            if (transform.Scale is { X: not 0 } scale)
            {
                joint.LocalPosition = ProtocalTools.StructToVector3(transform.Position);
                joint.LocalScale = ProtocalTools.StructToVector3(scale);
            }
            else if (bone.IsReshaped)
            {
                bone.ResetPos();
                bone.ResetScale();
            }
        }
        rig.RestorePose(frame, sliders);
    }

    public override void SetIsLock(bool isLock)
    {
        base.SetIsLock(isLock);
        rig.isActorLock = isLock || tranInfo.IsLockInDisplayLayer;
    }
}
