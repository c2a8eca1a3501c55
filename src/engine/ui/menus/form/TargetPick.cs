using Tovix.Platform;
using Tovix3;
using static Tovix3.BindObject.Types;

namespace RuruzAdi;

/// <summary>
/// Lets the user tap an object in the viewport for a menu. One pick runs at a time. It lasts until <see cref="End"/> is called, its
/// row is closed, or the user closes a row of the top bar; a menu that wants a single result ends it in its callback.
/// </summary>
public static class TargetPick
{
    static Action<BindObject>? onPicked;
    static CommonButton? owner;
    static int ownerRow;

    static TargetPick()
    {
        EventManager.AddEventListener(UIEvent.ON_3D_FIND_OBJ_RESULT, static result => onPicked?.Invoke(result));
        EventManager.AddEventListener(UIEvent.MAIN_UI_REMOVE_ROW_TOP, static _ => End());
        Menu.Bottom.RowClosed += static row =>
        {
            if (row == ownerRow) End();
        };
    }

    public static bool IsRunning => onPicked != null;

    /// <summary>The toggle that started the pick stays on until it ends.</summary>
    internal static bool IsOwner(CommonButton button) => IsRunning && button == owner;

    /// <summary>Picks scene objects. <paramref name="row"/> is the bottom row with the button that starts the pick.</summary>
    public static void StartObject(int row, Action<BindObject> picked) =>
        Start(OperType.StartBindEntity, row, picked, "请点击目标物体");

    /// <summary>Picks the bone of a figure that is nearest to the tap.</summary>
    public static void StartBone(int row, Action<BindObject> picked) =>
        Start(OperType.StartBindAdsorb, row, picked, "请先点击角色，再点击身体部位");

    /// <summary>Returns the viewport to selecting, and switches off the toggle that started the pick.</summary>
    public static void End()
    {
        if (!IsRunning) return;
        onPicked = null;
        if (owner.Alive()) owner.SwitchState(ButtonState.UnSelected);
        EventManager.Tips("");   // the instruction, which a tap would not follow any more
        Menu.Send(Method.BindObject, new BindObject { OperType = OperType.EndBind });
    }

    static void Start(OperType mode, int row, Action<BindObject> picked, string instruction)
    {
        onPicked = picked;
        owner = ToggleButton.SwitchedOn;
        ownerRow = row;
        Menu.Send(Method.BindObject, new BindObject { OperType = mode });
        EventManager.Tips(instruction);
    }
}
