using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>
/// All ties of one object: a record for each kind, which says whom the object follows and how much. The records are what
/// counts; the constraints on the object are made from them.
/// </summary>
public sealed class ArchiveConstraint : ArchiveBase
{
    const int EmptyMs = 50;

    /// <summary>Props whose model is tied and not the node itself.</summary>
    static readonly string[] tiedByModel = ["pro_cp0301_022_parent", "pro_cp0301_047_parent"];

    readonly Dictionary<ConstraintType, ConstraintNode> cstDic = [];

    /// <summary>A played pose has made it, and the next one takes it away together with its object.</summary>
    public bool isPoseCst { get; set; }

    /// <summary>The object that is tied.</summary>
    public int targetIndex { get; private set; }

    Transform? Target => Ring.Get.GetGoEntity(targetIndex)?.Transform;

    public ArchiveConstraint() => nodeType = NodeType.Constraint;

    public void SetTargetIndex(int index) => targetIndex = index;

    /// <summary>The live record.</summary>
    public ConstraintNode? GetNodeInfo(ConstraintType type) => cstDic.GetValueOrDefault(type);

    /// <summary>The record takes the place of the one before, and acts.</summary>
    public void UpdateInfo(ConstraintType type, ConstraintNode record)
    {
        if (cstDic.TryGetValue(type, out var before)) KeepOffsets(before, record);
        cstDic[type] = record;
        Apply(type, measure: true);
        if (HasSliders) return;
        GlobalTimeCom.Get.AddTimer(("EditConstraintNodeDeleteNode", index), EmptyMs, 1, _ =>
        {
            if (!this.Alive() || HasSliders) return;
            DeleteAllConstraint();
            ProtocalTools.SendProtocal(Method.OnSelectChangeBy3D);
        });
    }

    bool HasSliders => cstDic.Values.Any(static record => record.Sliders.Count > 0);

    // Senders need not know the places that were measured here.
    static void KeepOffsets(ConstraintNode before, ConstraintNode now)
    {
        foreach (var slider in now.Sliders)
            if (slider.PosOffset == null && before.Sliders.FirstOrDefault(s => s.CstIndex == slider.CstIndex && s.LocalPath == slider.LocalPath) is { } known)
                (slider.PosOffset, slider.QuaOffset) = (known.PosOffset, known.QuaOffset);
    }

    /// <param name="measure">While the object is free, its places at the sources are those where it is now. Not for files: they know them.</param>
    void Apply(ConstraintType type, bool measure)
    {
        if (Target is not { } target) return;
        if (Transform.Parent != target)
        {
            Object.Name = target.Object.Name + "_Constraint";
            Transform.SetParent(target);
        }
        var (constraint, record) = (Find(type), cstDic.GetValueOrDefault(type));
        if (record is not { Sliders.Count: > 0 })
        {
            constraint?.DestroyNow();
            return;
        }
        var wasActive = constraint is { Active: true };
        constraint ??= Make(type);
        ReleaseForbiddenChannels(target);
        constraint.Sources = [.. record.Sliders.Select(slider => SourceOf(slider, type))];
        constraint.Active = record is { IsOn: true, IsEdit: false };
        if (constraint is PositionConstraint && !wasActive) constraint.KeepPlace();
        if (constraint is not ParentConstraint parent) return;
        for (var i = 0; i < record.Sliders.Count; i++)
            if (record.Sliders[i].PosOffset == null || measure && !parent.Active) Measure(parent, record, i);
    }

    /// <summary>A new constraint component drives all axes, including those that were forbidden before it existed.</summary>
    void ReleaseForbiddenChannels(Transform target)
    {
        if (ChannelBoxCom.Get.GetChanelBoxAxis(target) is not { } channels) return;
        foreach (var (channel, box) in channels)
            if (box.IsForbidden) SetFreeze(channel, forbidden: true);
    }

    /// <summary>Where the object is now, as the source sees it.</summary>
    static void Measure(ParentConstraint parent, ConstraintNode record, int i)
    {
        var (source, slider) = (parent.Sources[i], record.Sliders[i]);
        parent.KeepPlace(source);
        (slider.PosOffset, slider.QuaOffset) = (ProtocalTools.Vector3ToStruct(source.Offset), ProtocalTools.Vector3ToStruct(source.RotationOffset));
    }

    static ConstraintSource SourceOf(ConstraintSlider slider, ConstraintType type)
    {
        var node = ArchiveCom.Get.GetGoEntityByIndex(slider.CstIndex)?.Transform;
        if (type == ConstraintType.CstParent && slider.LocalPath != "") node = node?.Child(slider.LocalPath) ?? node;
        return new()
        {
            Target = node,
            Weight = TovixUtils.ToLerp(slider.Value, 0, 1),
            Offset = ProtocalTools.StructToVector3(slider.PosOffset),
            RotationOffset = ProtocalTools.StructToVector3(slider.QuaOffset),
        };
    }

    /// <summary>The object that bears the constraint of a kind.</summary>
    Transform? Bearer(ConstraintType type) =>
        Target is { } target ? type == ConstraintType.CstParent && tiedByModel.Contains(target.Object.Name) && target.Children is [var model, ..] ? model : target : null;

    Constraint? Find(ConstraintType type) => type switch
    {
        ConstraintType.CstPos => Of<PositionConstraint>(type),
        ConstraintType.CstRot => Of<RotationConstraint>(type),
        ConstraintType.CstScale => Of<ScaleConstraint>(type),
        ConstraintType.CstAim => Of<AimConstraint>(type),
        _ => Of<ParentConstraint>(type),
    };

    T? Of<T>(ConstraintType type) where T : Constraint => Bearer(type)?.Get<T>();

    Constraint Make(ConstraintType type)
    {
        var bearer = Bearer(type)!;
        return type switch
        {
            ConstraintType.CstPos => bearer.Add<PositionConstraint>(Rest),
            ConstraintType.CstRot => bearer.Add<RotationConstraint>(Rest),
            ConstraintType.CstScale => bearer.Add<ScaleConstraint>(Rest),
            ConstraintType.CstAim => bearer.Add<AimConstraint>(Rest),
            _ => bearer.Add<ParentConstraint>(Rest),
        };

        static void Rest(Constraint made) => made.Active = false;
    }

    /// <summary>While a child is edited its parent lets go of it; afterwards it stays where it was put.</summary>
    public void SetIsEdit(bool isEdit, int sliderPosition)
    {
        if (GetNodeInfo(ConstraintType.CstParent) is not { } record || sliderPosition < 0 || sliderPosition >= record.Sliders.Count) return;
        if (Of<ParentConstraint>(ConstraintType.CstParent) is not { } parent) return;
        if (!isEdit) Measure(parent, record, sliderPosition);
        record.IsEdit = isEdit;
        parent.Active = record.IsOn && !isEdit;
    }

    // Channels: three each for moving, turning and scaling.

    static Axes AxisOf(ChannelAxis channel) => (Axes)(1 << (int)channel % 3);

    /// <summary>The channel is driven no longer, or again.</summary>
    public void SetFreeze(ChannelAxis channel, bool forbidden)
    {
        var axis = AxisOf(channel);
        if (channel <= ChannelAxis.ScaleZ) ChangeAxes((int)channel / 3, axes => forbidden ? axes & ~axis : axes | axis);
    }

    public void SetAllFreeze(Axes mask)
    {
        for (var kind = 0; kind < 3; kind++) ChangeAxes(kind, _ => mask);
    }

    void ChangeAxes(int kind, Func<Axes, Axes> change)
    {
        var parent = Of<ParentConstraint>(ConstraintType.CstParent);
        switch (kind)
        {
            case 0:
                if (parent != null) parent.PositionAxes = change(parent.PositionAxes);
                if (Of<PositionConstraint>(ConstraintType.CstPos) is { } position) position.Axes = change(position.Axes);
                break;
            case 1:
                if (parent != null) parent.RotationAxes = change(parent.RotationAxes);
                if (Of<RotationConstraint>(ConstraintType.CstRot) is { } rotation) rotation.Axes = change(rotation.Axes);
                if (Of<AimConstraint>(ConstraintType.CstAim) is { } aim) aim.Axes = change(aim.Axes);
                break;
            case 2:
                if (Of<ScaleConstraint>(ConstraintType.CstScale) is { } scale) scale.Axes = change(scale.Axes);
                break;
        }
    }

    /// <summary>Whether something drives the channel.</summary>
    public bool GetFreeze(ChannelAxis channel)
    {
        var parent = Of<ParentConstraint>(ConstraintType.CstParent);
        var driven = ((int)channel / 3) switch
        {
            0 => Sum(parent?.PositionAxes, Of<PositionConstraint>(ConstraintType.CstPos)?.Axes),
            1 => Sum(parent?.RotationAxes, Of<RotationConstraint>(ConstraintType.CstRot)?.Axes, Of<AimConstraint>(ConstraintType.CstAim)?.Axes),
            2 => Sum(Of<ScaleConstraint>(ConstraintType.CstScale)?.Axes),
            _ => Axes.None,
        };
        return driven.HasFlag(AxisOf(channel));

        static Axes Sum(params ReadOnlySpan<Axes?> masks)
        {
            var sum = Axes.None;
            foreach (var mask in masks) sum |= mask ?? Axes.None;
            return sum;
        }
    }

    // Nodes that go, or are replaced.

    public bool IsHasSlider(int index) => cstDic.Values.Any(record => record.Sliders.Any(s => s.CstIndex == index));

    /// <summary>The object no longer follows that node.</summary>
    public void CheckRemoveSlider(int index)
    {
        foreach (var (type, record) in cstDic.ToArray())
            if (record.Sliders.FirstOrDefault(s => s.CstIndex == index) is { } slider)
            {
                record.Sliders.Remove(slider);
                UpdateInfo(type, record);
            }
    }

    /// <summary>A node has taken another's place, be it as the object or as a source.</summary>
    /// <param name="path">From the path of something below the old node to its like below the new one.</param>
    internal void Rename(int from, int to, Func<string, string> path)
    {
        var isTouched = targetIndex == from;
        if (isTouched) targetIndex = to;
        foreach (var slider in cstDic.Values.SelectMany(static record => record.Sliders))
            if (slider.CstIndex == from)
            {
                (slider.CstIndex, isTouched) = (to, true);
                if (slider.LocalPath != "") slider.LocalPath = path(slider.LocalPath);
            }
        if (isTouched) Link();
    }

    public void DeleteAllConstraint() => Ring.Get.RemoveGoEntity(index, destroy: true);

    /// <summary>If the last pose gave the object to that figure, both go.</summary>
    public void DeleteConstraintByPose(int index)
    {
        if (!isPoseCst || !IsHasSlider(index)) return;
        var target = targetIndex;
        DeleteAllConstraint();
        Ring.Get.RemoveGoEntity(target, destroy: true);
    }

    protected override void Destroyed()
    {
        if (Scenes.Loading || Target == null) return;
        foreach (var type in cstDic.Keys) Find(type)?.Destroy();
    }

    /// <summary>Null when the object is gone.</summary>
    public override ArchiveNode? Archive() =>
        Target == null ? null : Record(new ConstraintInfo { TargetIndex = targetIndex, Nodes = { cstDic.Values }, IsPose = isPoseCst });

    public override void Unpack(ArchiveNode nd)
    {
        Log.Info($"读取到约束 : {nd.Name} ==> {Object.Name}");
        ProtocalTools.SetLocalTransform(nd.Root, Transform);
        if (ProtocalTools.Unpack<ConstraintInfo>(nd.Ext, nd.Name) is not { } info) return;
        (targetIndex, isPoseCst) = (info.TargetIndex, info.IsPose);
        foreach (var record in info.Nodes) cstDic[record.CstType] = record;
    }

    public override void Link()
    {
        foreach (var type in cstDic.Keys) Apply(type, measure: false);
    }
}
