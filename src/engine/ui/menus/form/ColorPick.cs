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

    static ColorPick() => EventManager.AddEventListener(UIEvent.COLOR_BOARD_OPEARATION, static (_, message) =>
    {
        if (message is object[] { Length: > 0 } parts && parts[0] is "关闭") Close();
    });

    /// <summary>The whole handler of such a toggle: <c>On(evtKey, "编辑", isOn => ColorPick.Show(isOn, Color, SetColor))</c>.</summary>
    /// <param name="current">The colour that the board marks; null stands for white.</param>
    public static void Show(bool isOn, Color256? current, Action<Color256> picked)
    {
        // A toggle that reports being off has its state already, and may be in the middle of handing over to another one.
        if (!isOn) owner = null;
        Close();
        if (!isOn) return;
        owner = ToggleButton.SwitchedOn;
        board = ColorBoard.Create(
            LayerModel.GetLayer(TXUILayer.UI),
            current == null ? Vector4.One : ProtocalTools.Color256ToColor(current),
            color => picked(ProtocalTools.Color32ToColor256(color)));
    }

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
    }
}
