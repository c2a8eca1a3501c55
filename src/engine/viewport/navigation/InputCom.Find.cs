using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3.Tools;

namespace Tovix3;

// In the find modes a tap picks the object to bind the selection to, and does not change the selection.
public sealed partial class InputCom
{
    bool IsFinding => inputMode != InputMode.Standard;

    uint VisibleLayers => optCamera.Mask & Physics.DefaultLayers;

    /// <summary>Returns to selecting. A figure whose bones were shown only for the pick gives them back to the selected one.</summary>
    public void EndFind()
    {
        if (inputMode == InputMode.FindAdsorb) OptModelIkCom.Get.SetTarget((ObjSelectCom.Get.ActiveNode as ArchiveActor)?.Transform);
        inputMode = InputMode.Standard;
    }

    /// <summary>Picks at the pixel and returns true if a find mode is on.</summary>
    bool CheckIsFindTargetState(Vector2 pixel)
    {
        if (!IsFinding) return false;
        if (inputMode == InputMode.FindAdsorb) FindBone(pixel);
        else if (PointerPick.Nearest(optCamera, pixel, isMouse, VisibleLayers, out var hit) && hit.Object.Above<ArchiveBase>() is { } node)
            SendBindResult(node, node.Transform);
        return true;
    }

    // Looks through other objects, because the one to attach often lies in the hand already.
    void FindBone(Vector2 pixel)
    {
        var rays = PointerPick.RaysNear(optCamera, pixel, isMouse).ToArray();
        foreach (var hit in rays.SelectMany(ray => Physics.RayAll(ray, layers: VisibleLayers)))
        {
            if (hit.Object.Above<ArchiveBase>() is not ArchiveActor actor) continue;
            // The first tap shows the figure's bones, and the second one picks a bone.
            if (OptModelIkCom.Get.IsTargetObj(actor.Transform)) SendBindResult(actor, BoneOf(actor.rig.fk.GetNearBone(hit.Point)));
            else OptModelIkCom.Get.SetTarget(actor.Transform);
            return;
        }
        if (AssetsCom.Actors.Any(actor => actor.IsLocked && Array.Exists(rays, ray => IsHit(actor, ray))))
            EventManager.Tips("该角色已锁定，请先解锁，再点击身体部位");
    }

    // A locked figure has no colliders.
    static bool IsHit(ArchiveActor figure, Ray ray) =>
        figure.Object.AllBelow<SkinnedRenderer>().Exists(skin => SkinCollider.Raycast(skin, ray, float.PositiveInfinity) != null);

    // Not the handle itself, which leaves the body when it is dragged out of reach.
    static Transform BoneOf(Transform handle) => handle.Get<IKCtrl>()?.targetBone ?? handle;

    static void SendBindResult(ArchiveBase node, Transform part)
    {
        if (node.Get<SelectedTarget>() != null || ObjSelectCom.Get.IsSelect(node.Transform))
        {
            EventManager.Post(UIEvent.IMMEDIATE_COMMAND, "不能选择自身");
            return;
        }
        var result = new BindObject
        {
            OperType = BindObject.Types.OperType.BindResult,
            BindIndex = node.index,
            BindId = node.id,
            BindName = part.Object.Name,
            BindPath = TovixUtils.GetPathNameInParent(part, node.Transform),
        };
        ProtocalTools.SendProtocal(Method.BindObject, result);
        EventManager.Post(UIEvent.ON_3D_FIND_OBJ_RESULT, result);
    }
}
