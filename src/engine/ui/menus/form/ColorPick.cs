using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Tovix3.Tools;

namespace RuruzAdi;

/// <summary>
/// Opens the color board for a toggle in a menu. There is one board, and only the toggle that opened it receives its colors. The
/// toggle is on exactly as long as the board is open.
/// </summary>
public static class ColorPick
{
    static ColorBoard? board;
    static CommonButton? owner;
    static Func<Color256?> read = static () => null;
    static Vector4 marked;

    static ColorPick()
    {
        EventManager.AddEventListener(UIEvent.COLOR_BOARD_OPEARATION, static (_, message) =>
        {
            if (message is object[] { Length: > 0 } parts && parts[0] is "关闭") Close();
        });
        EventManager.AddEventListener(UIEvent.ENGINE_CHANGED, FollowColor);
    }

    /// <summary>The whole handler of such a toggle: <c>On(evtKey, "编辑", isOn => ColorPick.Show(isOn, ReadColor, SetColor))</c>.</summary>
    /// <param name="current">Reads the colour that the board marks, now and after every change; null stands for white.</param>
    public static void Show(bool isOn, Func<Color256?> current, Action<Color256> picked)
    {
        // A toggle that reports being off has its state already, and may be in the middle of handing over to another one.
        if (!isOn) owner = null;
        Close();
        if (!isOn) return;
        owner = ToggleButton.SwitchedOn;
        read = current;
        marked = Read();
        board = ColorBoard.Create(LayerModel.GetLayer(TXUILayer.UI), marked, color =>
        {
            var rounded = ProtocalTools.Color32ToColor256(color);
            marked = Opaque(rounded);
            picked(rounded);
        });
    }

    // Undo changes the colour, too. A colour that was picked on the board keeps its place there, because greys have several.
    static void FollowColor()
    {
        if (!board.Alive() || Input.IsPointerDown || Read() is var color && color == marked) return;
        marked = color;
        board.Mark(color);
    }

    static Vector4 Read() => read() is { } color ? Opaque(color) : Vector4.One;

    static Vector4 Opaque(Color256 color) => ProtocalTools.Color256ToColor(color) with { W = 1 };

    /// <summary>A refresh of the row must leave this button alone, or it would close the board.</summary>
    internal static bool IsOwner(CommonButton button) => board.Alive() && button == owner;

    static void Close()
    {
        if (board.Alive())
        {
            board.Object.Destroy();
            if (owner.Alive()) owner.SwitchState(ButtonState.UnSelected);
        }
        board = null;
        owner = null;
        read = static () => null;
    }
}
