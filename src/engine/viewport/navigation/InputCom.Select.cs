using System.Numerics;
using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

// What a tap selects, and objects that follow the pointer over the ground until they are put down.
public sealed partial class InputCom
{
    bool isGrabObj;
    Transform? grabbed;
    Action? grabDone;

    void CameraOnClick(Vector3 position)
    {
        if (curCtrlLayer != CtrlLayer.Camera) return;
        if (IsFinding)
        {
            if (Physics.Ray(optCamera.RayAt(Flat(position)), out var found)) Find(found);
            return;
        }
        var marked = Ring.Get.GetGoEntity<SelectedTarget>();
        ObjSelectCom.Get.ClearOldSelect();
        if (Physics.Ray(optCamera.RayAt(Flat(position)), out var hit))
        {
            Log.Info("单击:" + hit.Object.Name);
            if (hit.Object.Above<GoEntity>() is { } entity)
            {
                Log.Info("选中 Entity : " + entity.id);
                if (entity.Get<ArchiveBase>() is not { } node)
                {
                    Log.Warn("该GoEntity未有存档组件");
                    return;
                }
                if (ObjSelectCom.Get.CanSelectObjType(node.nodeType))
                {
                    Choose(entity, node, marked, hit);
                    return;
                }
            }
        }
        OnClickNullObj(marked);
    }

    void Choose(GoEntity entity, ArchiveBase node, GoEntity? marked, in Hit hit)
    {
        if (marked != entity)
        {
            SelectTargetObject(entity, startOpt: true, isSendSelectEvt: false);
            ProtocalTools.SendProtocal(Method.OnSelectChangeBy3D);
        }
        // The points of a path are objects of their own, and of a target camera the body is moved, not the node. Where taps
        // add and take away, the node has just been added or taken.
        if (ObjSelectCom.Get.selectMode == SetSelectionMode.Types.SelectionMode.Single
            && (node.nodeType == NodeType.Path || node is ArchiveCamera { isTargetCamera: true }))
            ObjSelectCom.Get.OnOptSelect(hit.Object.Transform, (ObjType)node.nodeType, null, updatePos: true, is3DSelected: true);
    }

    /// <summary>The first tap on nothing lets go of a figure's part, the next one of the figure.</summary>
    void OnClickNullObj(GoEntity? marked)
    {
        if (marked == null && ObjSelectCom.Get.GetLastTranInfo() == null) return;
        if (marked?.Get<ArchiveBase>() is { nodeType: NodeType.Actor } && !ModelSublineCom.Get.IsTargetObj(null))
        {
            ModelSublineCom.Get.SetTarget(null, null, updatePos: true);
            OptModelIkCom.Get.ClearCurSelectBone();
            ObjSelectCom.Get.ClearSelectEntitys();
        }
        else UnSelectTargetObject();
        ProtocalTools.SendProtocal(Method.OnSelectChangeBy3D);
    }

    /// <summary>Makes a node the one that is worked on. <paramref name="startOpt"/>: it gets the handles at once.</summary>
    public void SelectTargetObject(GoEntity entity, bool startOpt, bool isSendSelectEvt)
    {
        if (entity.Get<ArchiveBase>() is not { } node) return;
        var (transform, kind) = (entity.Transform, node.nodeType);
        Ring.Get.FindAndRemoveComponent<SelectedTarget>();
        ExtTransform.SetHighlightShow(transform);
        switch (ObjSelectCom.Get.selectMode)
        {
            case SetSelectionMode.Types.SelectionMode.Single:
                if (kind == NodeType.Note3D)
                    GlobalTimeCom.Get.AddTimer("DelaySelectNote3D", 50, 1, _ => Note3DCom.Get.OnNoteSelected((ArchiveNote3D)node));
                if (kind == NodeType.Actor) OptModelIkCom.Get.SetTarget(transform);
                ObjSelectCom.Get.ClearAndAddSelectEntity(transform, (ObjType)kind, startOpt && kind != NodeType.Actor);
                Ring.Get.AddGoComponent<SelectedTarget>(entity);
                break;
            case SetSelectionMode.Types.SelectionMode.Multi:
                if (kind == NodeType.Actor) OptModelIkCom.Get.SetTarget(transform);
                ObjSelectCom.Get.OnOptSelect(transform, (ObjType)kind, null, updatePos: true, is3DSelected: true);
                break;
        }
    }

    public void UnSelectTargetObject()
    {
        ObjSelectCom.Get.ClearSelectEntitys();
        ModelSublineCom.Get.SetTarget(null, null, updatePos: true);
        OptModelIkCom.Get.SetTarget(null);
        MaterialCom.Get.EndEdit();
        Ring.Get.FindAndRemoveComponent<SelectedTarget>(static marker => marker.SendUnSelected());
    }

    /// <summary>The object follows the pointer over the ground's grid until it is released; then <paramref name="done"/> runs.</summary>
    public void StartGrabObj(Transform target, Action? done = null)
    {
        EndGrab();
        (isGrabObj, end, grabbed, grabDone) = (true, true, target, done);
        Start(Grab(target));
    }

    IEnumerator<Wait> Grab(Transform target)
    {
        while (target.Alive() && grabbed == target)
        {
            if (GetCameraRayPosOnGrid() is { } position) target.Position = position;
            if (Input.ButtonUp(0) || Any(TouchPhase.Ended, Input.Touches)) EndGrab();
            else yield return Wait.Frame;
        }
        if (grabbed == target) EndGrab();
    }

    /// <summary>However it ends, the object stays where it is now.</summary>
    void EndGrab()
    {
        if (!isGrabObj) return;
        var (target, done) = (grabbed, grabDone);
        (isGrabObj, grabbed, grabDone) = (false, null, null);
        if (target.Alive()) done?.Invoke();
    }

    /// <summary>Null when the pointer is above the horizon.</summary>
    Vector3? GetCameraRayPosOnGrid()
    {
        var ray = optCamera.RayAt(Flat(MousePosition));
        if (ray.ToPlane(Vector3.Zero, Vector3.UnitY) is not { } distance) return null;
        return SceneLine.GetGridPosByInputCameraRay(ray.At(distance));
    }
}
