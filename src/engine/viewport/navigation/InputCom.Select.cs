using System.Numerics;
using Tovix.Platform;
using Tovix3.Native;
using Tovix3.Tools;
using VuVOD;
using static Tovix3.SetSelectionMode.Types;

namespace Tovix3;

// Selection by tapping, and placing a grabbed object on the ground with the pointer.
public sealed partial class InputCom
{
    (Transform Target, Action? Done)? grab;   // a new object that follows the pointer
    PendingEdit? noteView;

    internal bool isGrabObj => grab != null;

    void CameraOnClick(Vector3 position)
    {
        if (curCtrlLayer != CtrlLayer.Camera) return;
        var pixel = position.AsVector2();
        if (CheckIsFindTargetState(pixel)) return;
        var previous = Ring.Get.GetGoEntity<SelectedTarget>();
        ObjSelectCom.Get.ClearOldSelect();
        var isHit = PointerPick.Nearest(optCamera, pixel, isMouse, ObjSelectCom.Get.ClickLayers(optCamera), out var hit);
        if (isHit) Log.Info("单击:" + hit.Object.Name);
        var entity = isHit ? hit.Object.Above<GoEntity>() : null;
        if (entity != null) Log.Info("选中 Entity : " + entity.id);
        var node = entity?.Get<ArchiveBase>();
        if (entity != null && node == null) Log.Warn("该GoEntity未有存档组件");
        else if (node != null && ObjSelectCom.Get.CanSelectObjType(node.nodeType)) SelectTapped(entity!, node, previous, hit);
        else OnClickNullObj(previous);
    }

    void SelectTapped(GoEntity entity, ArchiveBase node, GoEntity? previous, in Hit hit)
    {
        if (previous != entity)
        {
            SelectTargetObject(entity, startOpt: true, isSendSelectEvt: false);
            ProtocalTools.SendProtocal(Method.OnSelectChangeBy3D);
        }
        // Of a path, the tapped control point. Not in multi-selection, where the tap has already toggled the node.
        if (node.nodeType == NodeType.Path && ObjSelectCom.Get.selectMode == SelectionMode.Single)
            ObjSelectCom.Get.OnOptSelect(hit.Object.Transform, ObjType.Path, null, updatePos: true, is3DSelected: true);
    }

    /// <summary>The first tap on empty space deselects a figure's bone or handle, and the second one deselects the figure.</summary>
    void OnClickNullObj(GoEntity? previous)
    {
        if (previous == null && ObjSelectCom.Get.GetLastTranInfo() == null) return;
        if (previous?.Get<ArchiveBase>() is { nodeType: NodeType.Actor } && !ModelSublineCom.Get.IsTargetObj(null))
        {
            ModelSublineCom.Get.SetTarget(null, null, updatePos: true);
            OptModelIkCom.Get.ClearCurSelectBone();
            ObjSelectCom.Get.ClearSelectEntitys();
        }
        else UnSelectTargetObject();
        ProtocalTools.SendProtocal(Method.OnSelectChangeBy3D);
    }

    /// <summary>Makes the node the active selection. With <paramref name="startOpt"/> the gizmo is attached immediately.</summary>
    public void SelectTargetObject(GoEntity entity, bool startOpt, bool isSendSelectEvt)
    {
        if (entity.Get<ArchiveBase>() is not { } node || node is ArchiveScene { isFileRoot: true }) return;
        var transform = entity.Transform;
        var part = ObjSelectCom.HandleOf(node);
        var nodeType = node.nodeType;
        Ring.Get.FindAndRemoveComponent<SelectedTarget>();
        ExtTransform.SetHighlightShow(transform);
        if (ObjSelectCom.Get.selectMode == SelectionMode.Single)
        {
            if (node is ArchiveNote3D note) ShowViewOf(note);
            OptModelIkCom.Get.ClearCurSelectBone();
            OptModelIkCom.Get.SetTarget(nodeType == NodeType.Actor ? transform : null);
            ObjSelectCom.Get.ClearAndAddSelectEntity(transform, (ObjType)nodeType, startOpt && nodeType != NodeType.Actor);
            Ring.Get.AddGoComponent<SelectedTarget>(entity).SendSelected();
            if (part != transform) ObjSelectCom.Get.OnOptSelect(part, (ObjType)nodeType, null, updatePos: true, is3DSelected: true);
        }
        else if (ObjSelectCom.Get.selectMode == SelectionMode.Multi)
        {
            if (nodeType == NodeType.Actor) OptModelIkCom.Get.SetTarget(transform);
            ObjSelectCom.Get.OnOptSelect(part, (ObjType)nodeType, null, updatePos: true, is3DSelected: true);
        }
        MaterialCom.Get.EndEdit();
    }

    /// <summary>Moves the view a moment after the click. Through a camera of the scene, that is an edit.</summary>
    void ShowViewOf(ArchiveNote3D note)
    {
        var request = new OperNote3D { OperType = OperNote3D.Types.OperType.Select, NoteIndex = note.index };
        noteView?.Drop();
        var edit = noteView = PendingEdit.Begin();
        GlobalTimeCom.Get.AddTimer("DelaySelectNote3D", 50, 1, _ => edit.Make(() =>
        {
            if (note.Alive()) NativeBridge.Send(Method.OperNote3D, request);
        }));
    }

    public void UnSelectTargetObject()
    {
        Ring.Get.Execute<SelectedTarget>(static marker => marker.SendUnSelected());
        ObjSelectCom.Get.UpdateSelectShow();
        MaterialCom.Get.EndEdit();
    }

    /// <summary>
    /// The object follows the pointer along the ground grid until the pointer is released; then <paramref name="done"/> runs.
    /// </summary>
    public void StartGrabObj(Transform target, Action? done = null)
    {
        EndGrab();
        end = true;
        grab = (target, done);
        Start(Grab(target));
    }

    IEnumerator<Wait> Grab(Transform target)
    {
        var isReleased = false;
        while (target.Alive() && grab?.Target == target)
        {
            if (GetCameraRayPosOnGrid() is { } position) target.Position = position;
            if (isReleased) break;
            yield return Wait.Frame;   // first, because the click that has added the object may end in this frame
            isReleased = Input.ButtonUp(0) || AnyInPhase(TouchPhase.Ended, Input.Touches);
        }
        if (grab?.Target == target) EndGrab();
    }

    /// <summary>Ends the grab and leaves the object at its current position.</summary>
    void EndGrab()
    {
        if (grab is not var (target, done)) return;
        grab = null;
        if (target.Alive()) done?.Invoke();
    }

    /// <summary>Null when the pointer is above the horizon.</summary>
    Vector3? GetCameraRayPosOnGrid()
    {
        var ray = optCamera.RayAt(MousePosition.AsVector2());
        if (ray.ToPlane(Vector3.Zero, Vector3.UnitY) is not { } distance) return null;
        return SceneLine.GetGridPosByInputCameraRay(ray.At(distance));
    }
}
