/*
 * Sends one edit request for the current selection, then shows a tip if a display layer or a
 * locked group may keep the edit from taking effect.
 */
using Tovix3;
using static Tovix3.EditCurSelectNodes.Types;

namespace RuruzAdi;

/// <summary>Edits of the selected objects that menus and panels offer.</summary>
static class SelectionEdits
{
    public static void Send(OperType operation, bool isOn = false, float value = 0)
    {
        var request = new EditCurSelectNodes { OperType = operation, OptBool = isOn, OptValue = value };
        Menu.Send(Method.EditCurSelectNodes, request);
        if (operation == OperType.SetActive && isOn && ObjSelectCom.Get.Selected.Any(DisplayLayerCom.Get.IsHideInDisplayLayer))
            EventManager.Tips("物体所在的显示层已隐藏，请先在通道盒中显示该层");
        // The layer tip takes precedence: the group check runs only when unlocking, and only if no
        // selected object is in a locked layer.
        if (operation == OperType.SetLock && ObjSelectCom.Get.Selected.Any(DisplayLayerCom.Get.IsLockInDisplayLayer))
            EventManager.Tips("物体所在的显示层已锁定，请先在通道盒中解锁该层");
        else if (operation == OperType.SetLock && !isOn
            && ObjSelectCom.Get.Selected.Any(static item => item.archiveBase is { IsInLockedGroup: true }))
            EventManager.Tips("物体所在的组或场景已锁定，请先将其解锁");
    }
}
