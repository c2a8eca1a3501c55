using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;
using static Tovix3.EditConstraintNode.Types;

namespace Tovix3;

/// <summary>Objects that follow others.</summary>
public sealed class ConstraintCom : ComSingleton<ConstraintCom>
{
    const float Whole = 100;
    const int PivotMs = 50;

    protected override void Created() => On<EditConstraintNode>(Method.EditConstraintNode, Edit);

    void Edit(EditConstraintNode request)
    {
        var (type, sliders) = (request.CstType, request.Node?.Sliders);
        switch (request.OperType)
        {
            case OperType.GetData:
                request.Node = GetConstraint(request.TargetIndex, type);
                ProtocalTools.SendProtocal(Method.EditConstraintNode, request);
                return;
            case OperType.SetIsEdit:
                Of(request.TargetIndex)?.SetIsEdit(request.OptBool, (int)request.OptValue);
                break;
            case OperType.AddSlider when sliders != null:
                // Two objects that follow each other would never rest.
                foreach (var other in All.Where(c => c.targetIndex == (int)request.OptValue)) other.CheckRemoveSlider(request.TargetIndex);
                Choose(sliders, sliders.Count - 1);
                break;
            case OperType.RemoveSlider when sliders != null: Choose(sliders, sliders.Count - 1); break;
            case OperType.ChangeSlider when sliders != null: Choose(sliders, (int)request.OptValue); break;
        }
        if (request.OperType != OperType.SetIsEdit && request.Node != null) GetArchiveConstraint(request.TargetIndex)?.UpdateInfo(type, request.Node);
        GlobalTimeCom.Get.AddTimer("OnEditConstraintNodeUpdatePivotPoint", PivotMs, 1, static _ => ModelSublineCom.Get.UpdatePivotPoint());
    }

    /// <summary>The object follows that source alone.</summary>
    static void Choose(IList<ConstraintSlider> sliders, int chosen)
    {
        for (var i = 0; i < sliders.Count; i++) sliders[i].Value = i == chosen ? Whole : 0;
    }

    static ArchiveConstraint[] All => [.. Ring.Get.GetGoEntities<ArchiveConstraint>().Select(static e => e.Get<ArchiveConstraint>()!)];

    static ArchiveConstraint? Of(int targetIndex) => All.LastOrDefault(c => c.targetIndex == targetIndex);

    /// <summary>The live record: null when the object has no such tie.</summary>
    public ConstraintNode? GetConstraint(int targetIndex, ConstraintType type) => Of(targetIndex)?.GetNodeInfo(type);

    /// <summary>Made when the object has none; null without an object.</summary>
    public ArchiveConstraint? GetArchiveConstraint(int targetIndex)
    {
        if (Of(targetIndex) is { } known) return known;
        if (ArchiveCom.Get.GetGoEntityByIndex(targetIndex) == null) return null;
        var made = AssetsCom.Get.AddConstraint()!.Get<ArchiveConstraint>()!;
        made.SetTargetIndex(targetIndex);
        return made;
    }

    /// <summary>A node goes: nothing follows it any longer.</summary>
    public void CheckDeleteTarget(int index)
    {
        foreach (var constraint in All) constraint.CheckRemoveSlider(index);
    }

    // What the channel box asks for: one channel, or the whole object, is no longer driven.
    public void SetConstraintForbidden(Transform target, ChannelAxis channel, bool isForbidden) => Below(target)?.SetFreeze(channel, isForbidden);
    public void SetConstraintAllForbidden(Transform target, bool isForbidden) => Below(target)?.SetAllFreeze(isForbidden ? Axes.None : Axes.All);
    public void DeleteConstraint(Transform target, ChannelAxis channel) => Below(target)?.SetFreeze(channel, forbidden: true);
    public void DeleteAllConstraint(Transform target) => Below(target)?.DeleteAllConstraint();

    /// <summary>The object's own constraint node or, if it has none, the first one among its descendants.</summary>
    internal static ArchiveConstraint? Below(Transform target)
    {
        foreach (var child in target.Children)
            if (child.Get<ArchiveConstraint>() is { } own) return own;
        return target.Object.Below<ArchiveConstraint>(hidden: true);
    }

    /// <summary>A pose puts a prop into a figure's hand: metres and degrees as the bone sees them.</summary>
    /// <param name="localPath">The bone, from the figure's node.</param>
    public void AddPoseConstraint(int actIndex, string cstName, string localPath, Position posOffset, Position quaOffset, int propIndex)
    {
        if (GetArchiveConstraint(propIndex) is not { } constraint) return;
        constraint.isPoseCst = true;
        constraint.UpdateInfo(ConstraintType.CstParent, new()
        {
            IsOn = true,
            CstType = ConstraintType.CstParent,
            Sliders = { new ConstraintSlider { Value = Whole, CstIndex = actIndex, CstName = cstName, LocalPath = localPath, PosOffset = posOffset, QuaOffset = quaOffset } },
        });
    }

    /// <summary>What the last pose gave the figure to hold, for undo.</summary>
    internal PoseProp[] GetPoseProps(int actIndex) =>
        [.. All.Where(c => c.isPoseCst && c.IsHasSlider(actIndex)).Select(static c => PoseProp.Of(c)).OfType<PoseProp>()];

    /// <summary>The same things again. Those that the figure has in its hands anyway stay as they are.</summary>
    internal void RestorePoseProps(int actIndex, PoseProp[] things)
    {
        if (GetPoseProps(actIndex).SequenceEqual(things)) return;
        DeletePoseConstraint(actIndex);
        foreach (var thing in things)
            if (ArchiveCom.Get.CreateArchiveNode(thing.Prop) is { } prop && GetArchiveConstraint(prop.id) is { } constraint)
            {
                constraint.isPoseCst = true;
                constraint.UpdateInfo(ConstraintType.CstParent, thing.Tie.Clone());
            }
    }

    /// <summary>What earlier poses put into the figure's hands goes.</summary>
    public void DeletePoseConstraint(int actIndex)
    {
        foreach (var constraint in All) constraint.DeleteConstraintByPose(actIndex);
    }
}
