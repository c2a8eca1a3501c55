using RuruzAdi;
using Tovix.Platform;
using Tovix3.Native;
using Tovix3.Tools;
using static Tovix3.BindObject.Types;
using Edits = Tovix3.EditCurSelectNodes.Types.OperType;

namespace Tovix3;

// Edits that apply to the whole selection. A figure's IK handles and FK bones can be selected but are not nodes.
public sealed partial class ChannelBoxCom
{
    void OnEditCurSelectNodes(EditCurSelectNodes request)
    {
        if (ObjSelectCom.Get.Selected.Count == 0) Log.Warn("EditCurSelectNodes needs a selected object; SelectObject chooses it");
        var isOn = request.OptBool;
        var index = (int)request.OptValue;
        switch (request.OperType)
        {
            case Edits.SetActive: ForEachItem(item => SetActive(item, isOn)); break;
            case Edits.ResetMove: Reset(isMove: true); break;
            case Edits.ResetRotate: Reset(isRotate: true); break;
            case Edits.ResetScale: Reset(isScale: true); break;
            case Edits.ResetAll: Reset(isMove: true, isRotate: true, isScale: true); break;
            case Edits.SetLock: SetLock(isOn); break;
            case Edits.SetIsUniformScale: ForEachItem(item => item.archiveBase?.SetIsUniformScale(isOn)); break;
            case Edits.SetCastShadow: ForEachItem(item => SetCastShadow(item, isOn)); break;
            case Edits.ResetAxis: MoveEachNode(ResetPivot); break;
            case Edits.AlignX: AlignEachNode(static node => node.AlignX()); break;
            case Edits.AlignY: AlignEachNode(static node => node.AlignY()); break;
            case Edits.AlignZ: AlignEachNode(static node => node.AlignZ()); break;
            case Edits.AlignRotate: AlignEachNode(static node => node.AlignRotate()); break;
            case Edits.BindParent when ArchiveCom.Get.GetGoEntityByIndex(index) is { } parent:
                TieEachNode(node => BindParent(node, parent));
                break;
            case Edits.UnbindParent: TieEachNode(GroupCom.Detach); break;
            case Edits.BindAlign when index == -1 || ArchiveCom.Get.GetGoEntityByIndex(index) != null:   // -1 for no target
                ForEachNode(node => node.tranInfo.AlignIndex = index);
                break;
        }
    }

    static void ResetPivot(ArchiveBase node)
    {
        // A constraint would take the pivot back, and the contents with it.
        var isHeld = ConstraintCom.Get.Prevents(SublineOptMode.Move, node.Transform)
            || ConstraintCom.Get.Prevents(SublineOptMode.Rotate, node.Transform);
        if (isHeld) EventManager.Tips("物体受约束控制，请先在“关系”中关闭约束再重置轴心");
        else node.ResetAxis();
    }

    static void ForEachItem(Action<ObjTranInfo> edit)
    {
        foreach (var item in ObjSelectCom.Get.Selected.Where(static item => item.transform.Alive()).ToArray()) edit(item);
    }

    /// <summary>Returns an action that brings the selected objects back to where they are now.</summary>
    internal static Action KeepSelection()
    {
        Action restore = static () => { };
        ForEachItem(item =>
        {
            if (item is { objType: ObjType.IK or ObjType.FK, archiveBase: ArchiveActor figure }) restore += new OpCommitPose(figure).Undo;
            else restore += KeepPlace(item.transform);
        });
        return restore;
    }

    static Action KeepPlace(Transform target)
    {
        var position = target.LocalPosition;
        var rotation = target.LocalRotation;
        var scale = target.LocalScale;
        return () =>
        {
            if (!target.Alive()) return;
            target.LocalPosition = position;
            target.LocalRotation = rotation;
            target.LocalScale = scale;
        };
    }

    static void ForEachNode(Action<ArchiveBase> edit) => ForEachItem(item => EditNode(item, edit));

    static void EditNode(ObjTranInfo item, Action<ArchiveBase> edit)
    {
        if (item.objType is not (ObjType.IK or ObjType.FK) && item.archiveBase is { } node) edit(node);
    }

    static void MoveEachNode(Action<ArchiveBase> edit) => MoveEachItem(item => EditNode(item, edit));

    static void AlignEachNode(Action<ArchiveBase> align) => MoveEachNode(node =>
    {
        if (ObjSelectCom.Get.ComesAlong(node.Transform)) return;
        if (node.AlignTarget() == null)
        {
            Log.Warn($"{node.Object.Name} has no target to align with; EditCurSelectNodes with BindAlign chooses one");
            return;
        }
        align(node);
        // Somebody who aligns a figure with a sofa means it to be on it. A host gets exactly the coordinate that it asks for.
        if (Request.Sender != Sender.Host && node is ArchiveActor figure && figure.AlignTarget() is { } target) Seat.Place(figure, target);
    });

    /// <summary>Leaves out what must not move. Resetting the root of the selection keeps the others from following the last one.</summary>
    static void MoveEachItem(Action<ObjTranInfo> edit)
    {
        // A group is selected after its members. Edited first, it does not take them away from the places that they are given.
        foreach (var item in ObjSelectCom.Editable(ObjSelectCom.Get.Selected.Reverse())) edit(item);
        ObjSelectCom.Get.ResetRootPos();
    }

    static void TieEachNode(Action<ArchiveBase> edit)
    {
        foreach (var item in ObjSelectCom.Editable(ObjSelectCom.Get.Selected)) EditNode(item, edit);
        ObjSelectCom.Get.ResetRootPos();
    }

    /// <summary>The object of the item's node. A target camera is selected by its body, which its own view hides.</summary>
    static SceneObject NodeOf(ObjTranInfo item) => (item.archiveBase?.Transform ?? item.transform).Object;

    /// <summary>Whether the user has hidden neither the node nor the handle or bone.</summary>
    public static bool IsShown(ObjTranInfo item) => item.objType switch
    {
        ObjType.IK => IKCtrl.Of(item.transform) is not { active: false },
        ObjType.FK => item.transform.Get<FKBone>() is not { active: false },
        _ => NodeOf(item).Active || item.archiveBase is { } node && !DisplayLayerCom.Get.IsHidden(node)
            && ConstraintCom.Of(node.index) is { IsHiddenWithFigure: true },
    };

    void SetActive(ObjTranInfo item, bool isOn)
    {
        UpdateChannelBoxNodes(item);
        InfoOf(item).Active = isOn;
        KeepInfo(item);
        if (item.objType is ObjType.IK or ObjType.FK) ShowPart(item.transform, isOn);
        else item.archiveBase?.SetArchiveActive(isOn, DisplayLayerCom.Get.IsHideInDisplayLayer(item));
    }

    static void ShowPart(Transform part, bool isOn)
    {
        if (IKCtrl.Of(part) is { } handle) handle.active = isOn;
        else foreach (var bone in part.Object.AllBelow<FKBone>(hidden: true)) bone.SetFKActive(isOn);
    }

    /// <summary>Hides the handles and bones of a figure that were hidden one by one, after all of them were shown.</summary>
    internal static void HideParts(ArchiveActor figure)
    {
        foreach (var info in figure.tranInfo.Childs)
            if (!info.Active && figure.Transform.Child(info.PathName) is { } part) ShowPart(part, false);
    }

    static void Reset(bool isMove = false, bool isRotate = false, bool isScale = false)
    {
        MoveEachItem(item =>
        {
            (Action Move, Action Rotate, Action Scale)? reset = item.objType switch
            {
                ObjType.IK => IKCtrl.Of(item.transform) is { } handle
                    ? (() => Pull(handle, ChannelAxis.MoveX, handle.ResetPos), () => Pull(handle, ChannelAxis.RotateX, handle.ResetAngle),
                        handle.ResetScale)
                    : null,
                ObjType.FK => item.transform.Get<FKBone>() is { } bone ? (bone.ResetPos, bone.ResetAngle, bone.ResetScale) : null,
                _ => item.archiveBase is { } node ? (node.ResetPos, node.ResetAngle, node.ResetScale) : null,
            };
            if (isMove) reset?.Move();
            if (isRotate) reset?.Rotate();
            if (isScale) reset?.Scale();
        });
        ProtocalTools.SendProtocal(Method.OnTransformChangeBy3D);
    }

    /// <summary>Moves a handle so that the body follows. Otherwise the handle would return to its bone.</summary>
    static void Pull(IKCtrl handle, ChannelAxis channel, Action move)
    {
        handle.ikCore.OnTransform(handle.Transform, channel);
        move();
    }

    // Locking stops at the first item that its display layer has already locked. For people, a handle or bone stands for its figure: the
    // button speaks of that, and they could not pick the handle again to unlock it.
    static void SetLock(bool isOn)
    {
        var isHost = Request.Sender == Sender.Host;
        foreach (var item in ObjSelectCom.Get.Selected)
        {
            if (!item.transform.Alive()) continue;
            if (isOn && DisplayLayerCom.Get.IsLockInDisplayLayer(item)) return;
            switch (item.objType)
            {
                case ObjType.IK when isHost:
                    if (IKCtrl.Of(item.transform) is { } handle) handle.canOpt = !isOn;
                    break;
                case ObjType.FK when isHost:
                    foreach (var bone in item.transform.Object.AllBelow<FKBone>(hidden: true)) bone.SetCanOpt(!isOn);
                    break;
                default:
                    item.archiveBase?.SetIsLock(isOn);
                    break;
            }
        }
    }

    static void SetCastShadow(ObjTranInfo item, bool isOn)
    {
        if (item.archiveBase is { } node) node.tranInfo.IsCastShadow = isOn;
        // Nested nodes are switched too, and each node saves its own flag.
        foreach (var nested in ArchiveBase.PartsBelow<ArchiveBase>(item.transform)) nested.tranInfo.IsCastShadow = isOn;
        foreach (var renderer in ArchiveBase.PartsBelow<Renderer>(item.transform)) renderer.CastShadows = isOn;
    }

    static void BindParent(ArchiveBase child, ArchiveBase parent)
    {
        if (child == parent || ObjSelectCom.Get.ComesAlong(child.Transform) || ConstraintCom.WouldFollowItself(child, parent.index)) return;
        if (parent.Transform.IsWithin(child.Transform)) parent.Transform.SetParent(null);
        child.Transform.KeepsShape = true;
        child.Transform.SetParent(parent.Transform);
    }

    /// <summary>Starts or ends the mode in which a tap in the viewport picks a binding target instead of selecting.</summary>
    static void OnBindObject(BindObject request)
    {
        var inputCom = InputCom.Get;
        switch (request.OperType)
        {
            case OperType.StartBindEntity: inputCom.inputMode = InputMode.FindEntity; break;
            case OperType.StartBindAdsorb: inputCom.inputMode = InputMode.FindAdsorb; break;
            case OperType.EndBind: inputCom.EndFind(); break;
            case OperType.UnBind:
                inputCom.EndFind();
                ForEachNode(static node => node.tranInfo.AlignIndex = -1);
                break;
        }
    }
}
