using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>Lets the user select and drag a node that is a UI element, such as a 2D image. It belongs on the node's object.</summary>
public sealed class ObjectSelectUI : Component, IPointerClick, IDragBegin, IDrag
{
    Vector3 dragStart;   // the local position

    void IPointerClick.PointerClick(PointerEvent e)
    {
        if (Get<GoEntity>() is not { } entity || Get<ArchiveBase>() is not { } node) return;
        Ring.Get.FindAndRemoveComponent<SelectedTarget>();
        Ring.Get.AddGoComponent<SelectedTarget>(entity).SendSelected();
        OptModelIkCom.Get.SetTarget(null);
        EventManager.Post(MODEL_EVENT.SELECT_TYPE, (ObjType)node.nodeType);
    }

    void IDragBegin.DragBegin(PointerEvent e) => dragStart = Transform.LocalPosition;

    void IDrag.Drag(PointerEvent e)
    {
        if (Transform.Parent is not { } parent) return;
        var offset = parent.ToLocal(new(e.Position, 0)) - parent.ToLocal(new(e.PressPosition, 0));
        Transform.LocalPosition = dragStart + offset with { Z = 0 };
    }
}
