using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>
/// Holds all constraints of one target object, as one record per constraint type with its sources and weights. The records are
/// authoritative; the constraint components on the target are built from them.
/// </summary>
public sealed class ArchiveConstraint() : ArchiveBase(NodeType.Constraint, "约束")
{
    const int RemoveEmptyDelayMs = 50;

    /// <summary>Props whose parent constraint is put on the model instead of the node's object.</summary>
    static readonly string[] constrainedByModel = ["pro_cp0301_022_parent", "pro_cp0301_047_parent"];

    /// <summary>In the order in which they run, so the newest decides where two drive the same channel.</summary>
    readonly OrderedDictionary<ConstraintType, ConstraintNode> cstDic = [];
    /// <summary>May hold channels that are driven again, by a newer constraint or after they were forbidden and allowed.</summary>
    readonly SortedSet<ChannelAxis> deletedChannels = [];

    /// <summary>True if a pose created the constraint. The next pose removes it together with its target.</summary>
    public bool isPoseCst { get; set; }

    /// <summary>The node index of the constrained object.</summary>
    public int targetIndex { get; private set; }

    internal Transform? Target => Ring.Get.GetGoEntity(targetIndex)?.Transform;

    public void SetTargetIndex(int index) => targetIndex = index;

    /// <summary>The live record of a constraint type, or null if there is none.</summary>
    public ConstraintNode? GetNodeInfo(ConstraintType type) => cstDic.GetValueOrDefault(type);

    /// <summary>Replaces the record of a constraint type and applies it. A node left without sources is removed shortly after.</summary>
    public void UpdateInfo(ConstraintType type, ConstraintNode record)
    {
        if (cstDic.TryGetValue(type, out var previous)) KeepOffsets(previous, record);
        if (previous is { Sliders.Count: 0 }) cstDic.Remove(type);
        cstDic[type] = record;
        Apply(type, measure: true);
        if (HasSliders) return;
        GlobalTimeCom.Get.AddTimer(("EditConstraintNodeDeleteNode", index), RemoveEmptyDelayMs, 1, _ =>
        {
            if (!this.Alive() || HasSliders) return;
            DeleteAllConstraint();
            ProtocalTools.SendProtocal(Method.OnSelectChangeBy3D);
        });
    }

    /// <summary>The sources of all constraint types.</summary>
    internal IEnumerable<ConstraintSlider> Sources => cstDic.Values.SelectMany(static record => record.Sliders);

    /// <summary>The nodes that move the target, or could if their constraints were switched on.</summary>
    internal IEnumerable<int> Movers =>
        cstDic.Where(static entry => entry.Key is ConstraintType.CstPos or ConstraintType.CstParent)
            .SelectMany(static entry => entry.Value.Sliders).Select(static slider => slider.CstIndex);

    /// <summary>The sources that the target follows as if it lay on them.</summary>
    internal IEnumerable<ConstraintSlider> Carriers =>
        GetNodeInfo(ConstraintType.CstParent) is { IsOn: true } record ? record.Sliders.Where(static slider => slider.Value > 0) : [];

    /// <summary>Whether the target is a prop that is only hidden because the figures that hold it are. Its record does not know.</summary>
    internal bool IsHiddenWithFigure { get; private set; }

    internal void ShowWithFigure() => ShowUnless(Carriers.Any() && Carriers.All(static carrier =>
        Ring.Get.GetGoEntity(carrier.CstIndex) is { Object.ActiveInScene: false } node && node.Get<ArchiveActor>() != null));

    void ShowUnless(bool isHidden)
    {
        if (!isHidden && !IsHiddenWithFigure || Target?.Get<ArchiveProp>() is not { } prop) return;
        IsHiddenWithFigure = isHidden;
        prop.Object.Active = !isHidden && !DisplayLayerCom.Get.IsHidden(prop);
        if (!isHidden) Evaluate();
    }

    /// <summary>Whether the target follows a source, so that the user cannot move it.</summary>
    internal bool IsCarrying => GetNodeInfo(ConstraintType.CstParent) is { IsOn: true, IsEdit: false, Sliders.Count: > 0 };

    /// <summary>Whether a constraint of that type moves, turns or scales the target now.</summary>
    internal bool Drives(ConstraintType type) =>
        GetNodeInfo(type) is { IsOn: true, IsEdit: false } record && record.Sliders.Any(static slider => slider.Value > 0);

    /// <summary>False for a constraint that is about to be removed.</summary>
    internal bool HasSliders => Sources.Any();

    // Offsets are measured here, so a host may omit them from the records that it sends.
    static void KeepOffsets(ConstraintNode previous, ConstraintNode current)
    {
        foreach (var slider in current.Sliders)
            if (slider.PosOffset == null
                && previous.Sliders.FirstOrDefault(s => s.CstIndex == slider.CstIndex && s.LocalPath == slider.LocalPath) is { } match)
            {
                slider.PosOffset = match.PosOffset;
                slider.QuaOffset = match.QuaOffset;
            }
    }

    /// <summary>Updates the constraint component of one type from its record.</summary>
    /// <param name="measure">
    /// Whether an inactive parent constraint measures its offsets again. False when loading, where the saved offsets apply.
    /// </param>
    void Apply(ConstraintType type, bool measure)
    {
        TellActors();
        ShowWithFigure();
        if (Target is not { } target) return;
        Object.Name = target.Object.Name + "_Constraint";
        if (Transform.Parent != target) Transform.SetParent(target);
        var constraint = Find(type);
        var record = cstDic.GetValueOrDefault(type);
        if (record is not { Sliders.Count: > 0 })
        {
            constraint?.DestroyNow();
            return;
        }
        var wasActive = constraint is { Active: true };
        constraint ??= (Constraint)OwnerOf(type)!.Object.Add(KindOf(type), static added => ((Constraint)added).Active = false);
        ReleaseForbiddenChannels(target);
        constraint.Sources = [.. record.Sliders.Select(slider => SourceOf(slider, type))];
        constraint.Active = record is { IsOn: true, IsEdit: false };
        if (constraint is PositionConstraint && !wasActive) constraint.KeepPlace();
        if (constraint is ParentConstraint parent)
        {
            parent.Anchor = Grip.FindAnchor(target);
            for (var i = 0; i < record.Sliders.Count; i++)
                if (record.Sliders[i].PosOffset == null || measure && !parent.Active)
                    MeasureOffset(parent, parent.Sources[i], record.Sliders[i]);
        }
        if (measure) constraint.Evaluate();   // so that the edit and its effect are one undo step
    }

    static void TellActors()
    {
        foreach (var actor in AssetsCom.Actors) actor.HoldChanged();
    }

    /// <summary>Call this after undo has replaced the target's channels, of which others may be forbidden now.</summary>
    internal void UpdateDrivenChannels()
    {
        if (Target is not { } target) return;
        deletedChannels.RemoveWhere(GetFreeze);
        SetAllFreeze(Axes.All);
        ReleaseForbiddenChannels(target);
        ReleaseDeletedChannels();
    }

    void ReleaseDeletedChannels()
    {
        foreach (var channel in deletedChannels) SetFreeze(channel, forbidden: true);
    }

    /// <summary>A new constraint component drives all axes, including those that were forbidden before it existed.</summary>
    void ReleaseForbiddenChannels(Transform target)
    {
        if (ChannelBoxCom.Get.GetChanelBoxAxis(target) is not { } channels) return;
        foreach (var (channel, box) in channels)
            if (box.IsForbidden) SetFreeze(channel, forbidden: true);
    }

    /// <summary>Stores the target's current placement, in the space of one source, as the offset from that source.</summary>
    static void MeasureOffset(ParentConstraint parent, ConstraintSource source, ConstraintSlider slider)
    {
        parent.KeepPlace(source);
        slider.PosOffset = ProtocalTools.Vector3ToStruct(source.Offset);
        slider.QuaOffset = ProtocalTools.Vector3ToStruct(source.RotationOffset);
    }

    /// <summary>Puts the current offsets into the record. They change when the target or a source is scaled.</summary>
    internal void UpdateOffsets()
    {
        if (GetNodeInfo(ConstraintType.CstParent) is not { } record || ParentComponent is not { } parent) return;
        foreach (var (source, slider) in parent.Sources.Zip(record.Sliders))
            if (parent.CurrentOffset(source) is var offset && offset != source.Offset)
                slider.PosOffset = ProtocalTools.Vector3ToStruct(offset);
    }

    /// <summary>A copy of the parent constraint's record as it is now, or null if there is none.</summary>
    internal ConstraintNode? ArchiveTie()
    {
        UpdateOffsets();
        return GetNodeInfo(ConstraintType.CstParent)?.Clone();
    }

    /// <summary>Lets the target follow its sources from where it is now.</summary>
    internal void KeepPlace()
    {
        Find(ConstraintType.CstPos)?.KeepPlace();
        if (GetNodeInfo(ConstraintType.CstParent) is not { } record || ParentComponent is not { } parent) return;
        foreach (var (source, slider) in parent.Sources.Zip(record.Sliders)) MeasureOffset(parent, source, slider);
    }

    static Transform? FindNode(ConstraintSlider slider) => ArchiveCom.Get.GetGoEntityByIndex(slider.CstIndex)?.Transform;

    /// <summary>The node or, for a parent constraint, the part of it that the slider names. Returns null if it does not exist.</summary>
    internal static Transform? FindSource(ConstraintSlider slider, ConstraintType type) =>
        type == ConstraintType.CstParent && slider.LocalPath != "" ? FindNode(slider)?.Child(slider.LocalPath) : FindNode(slider);

    static ConstraintSource SourceOf(ConstraintSlider slider, ConstraintType type)
    {
        return new()
        {
            // Scenes can name a bone that the figure's package has no longer.
            Target = FindSource(slider, type) ?? FindNode(slider),
            Weight = TovixUtils.ToLerp(slider.Value, 0, 1),
            Offset = ProtocalTools.StructToVector3(slider.PosOffset),
            RotationOffset = ProtocalTools.StructToVector3(slider.QuaOffset),
        };
    }

    /// <summary>The object that carries the constraint component of a type.</summary>
    Transform? OwnerOf(ConstraintType type)
    {
        if (Target is not { } target) return null;
        var isOnModel = type == ConstraintType.CstParent && constrainedByModel.Contains(target.Object.Name);
        return isOnModel && target.Children is [var model, ..] ? model : target;
    }

    static Type KindOf(ConstraintType type) => type switch
    {
        ConstraintType.CstPos => typeof(PositionConstraint),
        ConstraintType.CstRot => typeof(RotationConstraint),
        ConstraintType.CstScale => typeof(ScaleConstraint),
        ConstraintType.CstAim => typeof(AimConstraint),
        _ => typeof(ParentConstraint),
    };

    Constraint? Find(ConstraintType type) => (Constraint?)OwnerOf(type)?.Object.Get(KindOf(type));

    ParentConstraint? ParentComponent => (ParentConstraint?)Find(ConstraintType.CstParent);

    IEnumerable<Constraint> Components => cstDic.Keys.Select(Find).OfType<Constraint>();

    /// <summary>Suspends the parent constraint while the user places the target. When the edit ends, the new offset is stored.</summary>
    public void SetIsEdit(bool isEdit, int sliderPosition)
    {
        if (GetNodeInfo(ConstraintType.CstParent) is not { } record || sliderPosition < 0 || sliderPosition >= record.Sliders.Count)
            return;
        if (ParentComponent is not { } parent) return;
        if (!isEdit) MeasureOffset(parent, parent.Sources[sliderPosition], record.Sliders[sliderPosition]);
        record.IsEdit = isEdit;
        parent.Active = record.IsOn && !isEdit;
    }

    /// <summary>Lets the target follow its main source again if the user was placing it.</summary>
    internal void EndEdit()
    {
        if (IsEdited) SetIsEdit(false, MainSource(GetNodeInfo(ConstraintType.CstParent)!));
    }

    /// <summary>Whether the user is placing the target beside its source.</summary>
    internal bool IsEdited => GetNodeInfo(ConstraintType.CstParent) is { IsEdit: true, Sliders.Count: > 0 };

    /// <summary>
    /// Whether the recorded offsets change when a source moves: while the user is placing the target, and beside a figure that has been
    /// stretched.
    /// </summary>
    internal bool HasVaryingOffset => IsEdited
        || ParentComponent is { } parent && parent.Sources.Any(source => parent.CurrentOffset(source) != source.Offset);

    static int MainSource(ConstraintNode record) => record.Sliders.Index().MaxBy(static source => source.Item.Value).Index;

    /// <summary>
    /// The record as if the user had finished placing the target. So the new offset belongs to the move, and starting or ending the edit
    /// changes nothing.
    /// </summary>
    ConstraintNode WithoutEdit(ConstraintNode record)
    {
        if (!record.IsEdit) return record;
        record = record.Clone();
        record.IsEdit = false;
        if (record.Sliders.Count == 0 || ParentComponent is not { } parent) return record;
        var slider = record.Sliders[MainSource(record)];
        MeasureOffset(parent, SourceOf(slider, ConstraintType.CstParent), slider);
        return record;
    }

    static Axes AxisOf(ChannelAxis channel) => (Axes)(1 << channel.Axis());

    /// <summary>Stops or resumes driving one channel.</summary>
    public void SetFreeze(ChannelAxis channel, bool forbidden)
    {
        var axis = AxisOf(channel);
        ChangeAxes(channel.Mode(), axes => forbidden ? axes & ~axis : axes | axis);
    }

    /// <summary>Stops driving one channel. The channel box has no flag for this, so the constraint node remembers it.</summary>
    public void DeleteChannel(ChannelAxis channel)
    {
        deletedChannels.Add(channel);
        SetFreeze(channel, forbidden: true);
    }

    public void SetAllFreeze(Axes mask)
    {
        foreach (var mode in Enum.GetValues<SublineOptMode>()) ChangeAxes(mode, _ => mask);
    }

    /// <summary>Changes the axes on which each constraint moves, rotates or scales the target. Returns those that any drives now.</summary>
    Axes ChangeAxes(SublineOptMode mode, Func<Axes, Axes> change)
    {
        var driven = Axes.None;
        foreach (var constraint in Components)
            driven |= (mode, constraint) switch
            {
                (SublineOptMode.Move, ParentConstraint parent) => parent.PositionAxes = change(parent.PositionAxes),
                (SublineOptMode.Move, PositionConstraint position) => position.Axes = change(position.Axes),
                (SublineOptMode.Rotate, ParentConstraint parent) => parent.RotationAxes = change(parent.RotationAxes),
                (SublineOptMode.Rotate, RotationConstraint rotation) => rotation.Axes = change(rotation.Axes),
                (SublineOptMode.Rotate, AimConstraint aim) => aim.Axes = change(aim.Axes),
                (SublineOptMode.Scale, ScaleConstraint scale) => scale.Axes = change(scale.Axes),
                _ => Axes.None,
            };
        return driven;
    }

    /// <summary>Whether any constraint drives the channel.</summary>
    public bool GetFreeze(ChannelAxis channel) => ChangeAxes(channel.Mode(), static axes => axes).HasFlag(AxisOf(channel));

    /// <summary>Whether a node is the constrained object or a source.</summary>
    internal bool DependsOn(int index) => targetIndex == index || IsHasSlider(index);

    public bool IsHasSlider(int index) => Sources.Any(s => s.CstIndex == index);

    /// <summary>Removes a node from the sources of all constraint types.</summary>
    public void CheckRemoveSlider(int index)
    {
        foreach (var (type, record) in cstDic.ToArray())
        {
            var sliders = record.Sliders.Where(s => s.CstIndex == index).ToList();   // several if they name different bones
            foreach (var slider in sliders) record.Sliders.Remove(slider);
            if (sliders.Count == 0) continue;
            if (record.Sliders.All(static s => s.Value == 0)) ConstraintCom.SelectSource(record.Sliders, record.Sliders.Count - 1);
            UpdateInfo(type, record);
        }
    }

    /// <summary>Updates the references to a node that was replaced, whether it is the target or a source.</summary>
    /// <param name="mapPath">Maps a path below the old node to the corresponding path below the new one.</param>
    internal void RemapIndex(int from, int to, Func<string, string> mapPath)
    {
        if (!DependsOn(from)) return;
        deletedChannels.RemoveWhere(GetFreeze);
        if (targetIndex == from) targetIndex = to;
        ReplaceSlider(from, to, mapPath);
        ResolveReferences();
    }

    void ReplaceSlider(int from, int to, Func<string, string> mapPath)
    {
        foreach (var slider in Sources.Where(slider => slider.CstIndex == from))
        {
            slider.CstIndex = to;
            if (slider.LocalPath != "") slider.LocalPath = mapPath(slider.LocalPath);
        }
    }

    public void DeleteAllConstraint() => Ring.Get.RemoveGoEntity(index, destroy: true);

    internal void DeleteWithTarget()
    {
        var target = Target?.Get<ArchiveBase>();
        DeleteAllConstraint();
        target?.Delete();
    }

    protected override void Destroyed()
    {
        if (Scenes.Loading) return;
        TellActors();
        if (Target == null) return;
        ShowUnless(false);
        foreach (var constraint in Components) constraint.Destroy();
    }

    /// <summary>Returns null if the target no longer exists.</summary>
    public override ArchiveNode? Archive()
    {
        if (Target == null) return null;
        UpdateOffsets();
        return Record(new ConstraintInfo
        {
            TargetIndex = targetIndex,
            Nodes = { cstDic.Values.Select(WithoutEdit) },
            IsPose = isPoseCst,
            DeletedChannels = { deletedChannels.Where(channel => !GetFreeze(channel)) },
        });
    }

    internal override ArchiveNode? ArchiveForFile() => HasSliders ? base.ArchiveForFile() : null;

    public override void Unpack(ArchiveNode nd)
    {
        base.Unpack(nd);
        if (ProtocalTools.Unpack<ConstraintInfo>(nd.Ext, nd.Name) is not { } info) return;
        var wasEdited = IsEdited;
        foreach (var constraint in Components) constraint.DestroyNow();   // on undo; they are built again from the records
        cstDic.Clear();
        deletedChannels.Clear();
        targetIndex = info.TargetIndex;
        isPoseCst = info.IsPose;
        deletedChannels.UnionWith(info.DeletedChannels);
        foreach (var record in info.Nodes) cstDic[record.CstType] = record;
        if (wasEdited) GetNodeInfo(ConstraintType.CstParent)?.IsEdit = true;   // the user goes on
    }

    /// <summary>Moves the target now. New constraints would otherwise do so in the next frame.</summary>
    internal void Evaluate()
    {
        foreach (var constraint in Components) constraint.Evaluate();
    }

    public override void ResolveReferences()
    {
        foreach (var type in cstDic.Keys) Apply(type, measure: false);
        ReleaseDeletedChannels();
    }
}
