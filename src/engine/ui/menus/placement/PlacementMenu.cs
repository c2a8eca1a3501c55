using Tovix3;
using static Tovix3.EditCurSelectNodes.Types;

namespace RuruzAdi;

/// <summary>Base of the position and relation menus. Commands edit the whole selection, and rows show its active object.</summary>
public abstract class PlacementMenu : Menu
{
    protected const string NothingSelected = "当前未选中物体，请检查";

    protected static ArchiveBase? ActiveNode => ObjSelectCom.Get.ActiveNode;

    protected static void EditSelection(OperType operation, bool isOn = false, float value = 0) =>
        SelectionEdits.Send(operation, isOn, value);

    /// <summary>Makes the node the only selected one, with the gizmo and the bounding box at its current place.</summary>
    protected static void SelectOnly(ArchiveBase node)
    {
        // In multi-selection mode, selecting would otherwise add the node or toggle it off.
        ObjSelectCom.Get.ClearSelectEntitys();
        InputCom.Get.SelectTargetObject(node.Get<VuVOD.GoEntity>()!, startOpt: true, isSendSelectEvt: false);
    }

    /// <summary>Updates the selection after the node has got a new parent. A selection of several objects is kept.</summary>
    protected static void Reselect(ArchiveBase node)
    {
        if (ObjSelectCom.Get.Selected.Count == 1) SelectOnly(node);
        else ObjSelectCom.Get.ResetRootPos();
    }
}
