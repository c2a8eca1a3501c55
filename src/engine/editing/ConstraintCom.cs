using Google.Protobuf.Collections;
using RuruzAdi;
using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;
using static Tovix3.EditConstraintNode.Types;

namespace Tovix3;

/// <summary>Handles the constraint commands, and the constraints that attach a pose's props to a figure.</summary>
public sealed class ConstraintCom : ComSingleton<ConstraintCom>
{
    const float FullWeight = 100;
    const int PivotUpdateDelayMs = 50;
    const float SmallMetres = 0.05f;

    protected override void Created()
    {
        On<EditConstraintNode>(Method.EditConstraintNode, Edit);
        this.Listen(MODEL_EVENT.SELECT_TYPE, _ => EndAbandonedEdits());
    }

    /// <summary>An attached object that was being placed follows its bone again as soon as it is deselected.</summary>
    static void EndAbandonedEdits()
    {
        foreach (var constraint in All)
            if (!ObjSelectCom.Get.Selected.Any(item => item.archiveBase?.index == constraint.targetIndex)) constraint.EndEdit();
    }

    void Edit(EditConstraintNode request)
    {
        var type = request.CstType;
        var sliders = request.Node?.Sliders;
        switch (request.OperType)
        {
            case OperType.GetData:
                request.Node = GetConstraint(request.TargetIndex, type);
                ProtocalTools.SendProtocal(Method.EditConstraintNode, request);
                return;
            case OperType.AddSlider or OperType.RemoveSlider or OperType.ChangeSlider when request.Node == null:
                Log.Warn("EditConstraintNode needs a node with all sliders; GetData answers with them");
                return;
            case OperType.SetIsEdit:
                Of(request.TargetIndex)?.SetIsEdit(request.OptBool, (int)request.OptValue);
                break;
            case OperType.AddSlider when sliders is [.., var added]:
                if (ArchiveConstraint.FindSource(added, type) == null)
                {
                    Log.Warn($"There is no \"{added.LocalPath}\" in the node {added.CstIndex} that the object could follow");
                    return;
                }
                OpenRing(request.TargetIndex, (int)request.OptValue);
                SelectSource(sliders, sliders.Count - 1);
                if (type == ConstraintType.CstParent) PutIntoHand(request.TargetIndex, added);
                break;
            case OperType.RemoveSlider when sliders != null: SelectSource(sliders, sliders.Count - 1); break;
            case OperType.ChangeSlider when sliders != null: SelectSource(sliders, (int)request.OptValue); break;
        }
        if (request.OperType != OperType.SetIsEdit && request.Node != null)
        {
            request.Node.CstType = type;   // which files and undo go by
            GetArchiveConstraint(request.TargetIndex)?.UpdateInfo(type, request.Node);
        }
        GlobalTimeCom.Get.AddTimer("OnEditConstraintNodeUpdatePivotPoint", PivotUpdateDelayMs, 1,
            static _ => ModelSublineCom.Get.UpdatePivotPoint());
    }

    /// <summary>
    /// Removes the constraints by which a new source follows its target, by itself or through others. Such a ring would never come to rest.
    /// </summary>
    static void OpenRing(int target, int source)
    {
        foreach (var constraint in ConstraintsBehind(source, target))
        {
            var ledBack = constraint.Movers.Where(mover => IsWithin(mover, target)).ToHashSet();
            if (constraint.targetIndex == source && constraint.IsHasSlider(target)) ledBack.Add(target);
            foreach (var mover in ledBack) constraint.CheckRemoveSlider(mover);
            if (ledBack.Count > 0) EventManager.Tips("对象不能互相跟随，已移除原来的约束");
        }
    }

    /// <summary>
    /// Whether an object cannot be put onto another one, because that follows it, by itself or through others. The user is told so.
    /// </summary>
    internal static bool WouldFollowItself(ArchiveBase item, int parent)
    {
        var movers = ConstraintsBehind(parent, item.index).SelectMany(static constraint => constraint.Movers);
        if (!movers.Any(mover => IsWithin(mover, item.index))) return false;
        Log.Warn($"{item.Object.Name} stays where it is: what it should be put onto follows it");
        EventManager.Tips($"目标正跟随{item.Object.Name}，对象不能互相跟随");
        return true;
    }

    /// <summary>The constraints that can move a node, directly or through others. What lies in a group moves with it.</summary>
    /// <param name="follower">What lies on this node is left out.</param>
    static IEnumerable<ArchiveConstraint> ConstraintsBehind(int node, int follower)
    {
        List<int> chain = [node];
        for (var i = 0; i < chain.Count; i++)   // the list grows
        {
            if (Of(chain[i]) is { } constraint)
            {
                yield return constraint;
                chain.AddRange([.. constraint.Movers.Except(chain)]);
            }
            if (Ring.Get.GetGoEntity(chain[i])?.Get<ArchiveBase>()?.ParentNode is { } container
                && !IsWithin(container.index, follower) && !chain.Contains(container.index)) chain.Add(container.index);
        }
    }

    static bool IsWithin(int node, int container) =>
        Ring.Get.GetGoEntity(container)?.Transform is { } outer && Ring.Get.GetGoEntity(node)?.Transform.IsWithin(outer) == true;

    /// <summary>
    /// If the source is a figure's hand, the object moves into it before it is attached, unless the user has put it there. A tap on a hand
    /// mostly finds a finger, which stands for the whole hand unless the object is as small as a ring.
    /// </summary>
    static void PutIntoHand(int targetIndex, ConstraintSlider source)
    {
        if (source.PosOffset != null || Ring.Get.GetGoEntity(targetIndex)?.Transform is not { } target) return;
        if (HandAt(source) is not var (actor, bone, hand, isRight)) return;
        if (bone != hand)
        {
            if (TovixUtils.CalculateBounds(target).Size.Length() < SmallMetres) return;
            source.LocalPath = TovixUtils.GetPath(hand, actor.Transform);
            source.CstName = hand.Object.Name;
        }
        if (!Grip.Holds(actor.rig, isRight, [target.Object])) Take(actor, isRight, target);
    }

    static void Take(ArchiveActor actor, bool isRight, Transform target)
    {
        var wasPlaying = actor.isPlaying;
        Grip.Take(actor.rig, isRight, target);
        actor.isPlaying = wasPlaying;   // the animation leaves the fingers closed
    }

    static (ArchiveActor Actor, Transform Bone, Transform Hand, bool IsRight)? HandAt(ConstraintSlider source)
    {
        if (Ring.Get.GetGoEntity(source.CstIndex)?.Get<ArchiveActor>() is not { } actor) return null;
        if (actor.Transform.Child(source.LocalPath) is not { } bone) return null;
        return Grip.HandAbove(actor.rig, bone) is var (hand, isRight) ? (actor, bone, hand, isRight) : null;
    }

    /// <summary>The attachment to the hand in which an object lies, or null if it lies in none.</summary>
    internal ConstraintSlider? FindHold(ArchiveBase held) => Of(held.index)?.Carriers.FirstOrDefault(source =>
        HandAt(source) is var (actor, _, _, isRight) && Grip.Holds(actor.rig, isRight, [held.Object]));

    /// <summary>Lets the hand take an object that has replaced the one it held, and which may have its grip elsewhere.</summary>
    internal void RenewHold(ArchiveBase replacement, ConstraintSlider hold)
    {
        if (Of(replacement.index) is not { } constraint || HandAt(hold) is not var (actor, _, _, isRight)) return;
        Take(actor, isRight, replacement.Transform);
        hold.PosOffset = null;   // measured again
        constraint.UpdateInfo(ConstraintType.CstParent, constraint.GetNodeInfo(ConstraintType.CstParent)!);
    }

    /// <summary>Gives one source the full weight and all others none.</summary>
    internal static void SelectSource(RepeatedField<ConstraintSlider> sliders, int chosen)
    {
        for (var i = 0; i < sliders.Count; i++) sliders[i].Value = i == chosen ? FullWeight : 0;
    }

    static ArchiveConstraint[] All => [.. Ring.Get.GetGoEntities<ArchiveConstraint>().Select(static e => e.Get<ArchiveConstraint>()!)];

    internal static ArchiveConstraint? Of(int targetIndex) => All.LastOrDefault(c => c.targetIndex == targetIndex);

    /// <summary>The live record of a constraint type, or null if the object has no such constraint.</summary>
    public ConstraintNode? GetConstraint(int targetIndex, ConstraintType type) => Of(targetIndex)?.GetNodeInfo(type);

    /// <summary>Whether a constraint of that type takes back what the user does to the object.</summary>
    public bool IsDriven(Transform? target, ConstraintType type) => DriverOf(target, type) != null;

    ConstraintNode? DriverOf(Transform? target, ConstraintType type) => target?.Get<ArchiveBase>() is { } node
        && GetConstraint(node.index, type) is { IsOn: true, IsEdit: false, Sliders.Count: > 0 } driver ? driver : null;

    /// <summary>Whether a constraint keeps a dragged object in place. It does not if one of its sources is dragged, too.</summary>
    internal bool Holds(Transform? dragged, ConstraintType type) =>
        DriverOf(dragged, type) is { } driver && !driver.Sliders.Any(source => source.Value > 0
            && ArchiveConstraint.FindSource(source, type) is { } moving && ObjSelectCom.Get.IsDraggedAlong(moving, dragged!));

    /// <summary>Whether the gizmo cannot move, rotate or scale the object, because a constraint does.</summary>
    internal bool Prevents(SublineOptMode mode, Transform? target) => mode switch
    {
        SublineOptMode.Move => IsDriven(target, ConstraintType.CstParent) || IsDriven(target, ConstraintType.CstPos),
        SublineOptMode.Rotate => IsDriven(target, ConstraintType.CstParent) || IsDriven(target, ConstraintType.CstRot),
        _ => IsDriven(target, ConstraintType.CstScale),
    };

    /// <summary>The object's constraint node, created on demand. Returns null if the object does not exist.</summary>
    public ArchiveConstraint? GetArchiveConstraint(int targetIndex)
    {
        if (Of(targetIndex) is { } existing) return existing;
        if (ArchiveCom.Get.GetGoEntityByIndex(targetIndex) == null) return null;
        var created = AssetsCom.Get.AddConstraint()!.Get<ArchiveConstraint>()!;
        created.SetTargetIndex(targetIndex);
        return created;
    }

    /// <summary>Moves all targets to their sources now. New ones would follow in the next frame, as an edit of its own.</summary>
    internal void Evaluate()
    {
        foreach (var constraint in All) constraint.Evaluate();
    }

    /// <summary>Removes a node that is being deleted from the sources of all constraints.</summary>
    public void CheckDeleteTarget(int index)
    {
        foreach (var constraint in All) constraint.CheckRemoveSlider(index);
    }

    // Channel box operations that stop or resume driving one channel or the whole object.
    public void SetConstraintForbidden(Transform target, ChannelAxis channel, bool isForbidden) =>
        FindConstraintNode(target)?.SetFreeze(channel, isForbidden);
    public void SetConstraintAllForbidden(Transform target, bool isForbidden) =>
        FindConstraintNode(target)?.SetAllFreeze(isForbidden ? Axes.None : Axes.All);
    public void DeleteConstraint(Transform target, ChannelAxis channel) => FindConstraintNode(target)?.DeleteChannel(channel);
    public void DeleteAllConstraint(Transform target) => FindConstraintNode(target)?.DeleteAllConstraint();

    /// <summary>The constraint node that drives the object itself, not one that drives something in or below it.</summary>
    internal static ArchiveConstraint? FindConstraintNode(Transform target)
    {
        if (target.Get<ArchiveBase>() is not { } node) return null;
        foreach (var child in target.Children)
            if (child.Get<ArchiveConstraint>() is { } constraint && constraint.targetIndex == node.index && constraint.Alive())
                return constraint;
        return node as ArchiveConstraint;
    }

    /// <summary>Attaches a pose's prop to a bone. The offsets are in the bone's space, in metres and degrees.</summary>
    /// <param name="localPath">The bone's path relative to the figure's node.</param>
    public ArchiveConstraint? AddPoseConstraint(
        int actIndex, string cstName, string localPath, Position posOffset, Position quaOffset, int propIndex)
    {
        var constraint = Follow(propIndex, new()
        {
            CstIndex = actIndex,
            CstName = cstName,
            LocalPath = localPath,
            PosOffset = posOffset,
            QuaOffset = quaOffset,
        });
        constraint?.isPoseCst = true;
        return constraint;
    }

    /// <summary>Lets an object follow only this source. Without an offset, it does so from where it is.</summary>
    internal ArchiveConstraint? Follow(int target, ConstraintSlider source)
    {
        if (GetArchiveConstraint(target) is not { } constraint) return null;
        source.Value = FullWeight;
        constraint.UpdateInfo(ConstraintType.CstParent, new()
        {
            IsOn = true,
            CstType = ConstraintType.CstParent,
            Sliders = { source },
        });
        return constraint;
    }

    /// <summary>The objects that are attached to a bone of a figure or to something below it.</summary>
    /// <param name="localPath">The bone's path relative to the figure's node.</param>
    /// <param name="byPose">Whether to include the props that came with a pose.</param>
    internal IEnumerable<SceneObject> AttachedTo(int actIndex, string localPath, bool byPose = true) =>
        from constraint in All
        where byPose || !constraint.isPoseCst
        where constraint.Carriers.Any(s => s.CstIndex == actIndex && s.LocalPath.StartsWith(localPath, StringComparison.Ordinal))
        let target = ArchiveCom.Get.GetGoEntityByIndex(constraint.targetIndex)
        where target != null
        select target.Object;

    /// <summary>Hides the props of hidden figures, and shows them again with those.</summary>
    internal void ShowHeldProps()
    {
        foreach (var constraint in All) constraint.ShowWithFigure();
    }

    /// <summary>Those whose objects follow a node, or a part of it, as its children would.</summary>
    internal IEnumerable<ArchiveConstraint> Followers(int index) =>
        All.Where(c => c.GetNodeInfo(ConstraintType.CstParent)?.Sliders.Any(source => source.CstIndex == index) == true);

    /// <summary>Those that attach a pose's props to the figure.</summary>
    internal IEnumerable<ArchiveConstraint> PoseConstraints(int actIndex) => All.Where(c => c.isPoseCst && c.IsHasSlider(actIndex));

    /// <summary>The props that came with the figure's pose, as the user's store of poses keeps them.</summary>
    internal IEnumerable<PoseProp> PoseProps(ArchiveActor actor) =>
        from constraint in PoseConstraints(actor.index)
        let prop = constraint.Target?.Get<ArchiveProp>()
        where prop != null && (prop.Object.Active || constraint.IsHiddenWithFigure)   // a preview hides those of the figure's own pose
        from source in constraint.Carriers.Take(1)
        let bone = actor.Transform.Child(source.LocalPath)
        where bone != null
        select new PoseProp
        {
            Id = prop.id,
            Bone = $"{actor.rig.fk.GetHumanBoneType(bone)}",
            PosOffset = source.PosOffset,
            QuaOffset = source.QuaOffset,
        };

    internal static bool CameWithPose(int prop) => Of(prop) is { isPoseCst: true };

    /// <summary>Deletes the props that earlier poses attached to the figure.</summary>
    public void DeletePoseConstraint(int actIndex, IEnumerable<ArchiveConstraint>? except = null)
    {
        foreach (var constraint in PoseConstraints(actIndex).Except(except ?? [])) constraint.DeleteWithTarget();
    }
}
