using Tovix3;
using static Tovix3.EditCurSelectNodes.Types;

namespace RuruzAdi;

/// <summary>Edits of the selected objects that several panels offer. The menus that show the same state are kept in step.</summary>
static class SelectionEdits
{
    public static void Send(OperType operation, bool isOn = false) =>
        Menu.Send(Method.EditCurSelectNodes, new EditCurSelectNodes { OperType = operation, OptBool = isOn });

    public static void SetVisible(bool isOn)
    {
        TopMenuInfo.OnActiveBtnClick(isOn);
        Menu.Top.SetToggle(0, TopMenuInfo.VisibleLabel, isOn);
    }

    public static void SetLocked(bool isOn)
    {
        TopMenuInfo.OnLockUnLockBtnClick(isOn);
        Menu.Top.SetToggle(0, TopMenuInfo.LockLabel, isOn);
    }
}
