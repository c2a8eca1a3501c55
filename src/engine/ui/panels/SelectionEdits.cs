using Tovix3;
using static Tovix3.EditCurSelectNodes.Types;

namespace RuruzAdi;

/// <summary>Edits of the selected objects that several panels offer.</summary>
static class SelectionEdits
{
    public static void Send(OperType operation, bool isOn = false) =>
        Menu.Send(Method.EditCurSelectNodes, new EditCurSelectNodes { OperType = operation, OptBool = isOn });
}
