/*
 * Shows the safe frames as toggles on row 5 and keeps the choice as a set of bits in one number.
 * FrameRow reads the bits from the camera node, and ShowFrame sends the whole changed number back.
 */
using Tovix3;
using static Tovix3.CameraNode.Types;
using static Tovix3.EditCameraNode.Types;

namespace RuruzAdi;

/// <summary>The safe frames of the chosen camera. Any combination of them can be shown.</summary>
public sealed class BMCameraFunctionViewSateBoxInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraFunctionViewSateBoxInfo_BtnClick");
    public static readonly ClickKey<SafeBoxState> subEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraFunctionViewSateBoxInfo_subEvtKey");

    public BMCameraFunctionViewSateBoxInfo()
    {
        On(evtKey, static (isOn, _) => BMCameraInfo.OpenRow(5, isOn, FrameRow));
        On(subEvtKey, ShowFrame);
    }

    static ButtonParams[] FrameRow(CameraNode node) =>
    [
        FrameToggle("小框", node, SafeBoxState.MinBox),
        FrameToggle("大框", node, SafeBoxState.MaxBox),
        FrameToggle("网格", node, SafeBoxState.Grid),
    ];

    /// <summary>
    /// The enum value is the position of the bit, not a mask, here as in ShowFrame.
    /// </summary>
    static ButtonParams FrameToggle(string label, CameraNode node, SafeBoxState frame) =>
        Toggle(label, TovixUtils.IsComBit(node.SafeBoxState, (int)frame)).Posts(subEvtKey, frame);

    /// <summary>
    /// Changes one bit and keeps the others. With frame value 1 the bit is 2: switching on turns 5
    /// into 7, switching off turns 7 into 5. Without a current camera node nothing is sent.
    /// </summary>
    static void ShowFrame(bool isOn, SafeBoxState frame)
    {
        if (BMCameraInfo.curCameraNode is not { } node) return;
        var bit = 1 << (int)frame;
        var frames = isOn ? node.SafeBoxState | bit : node.SafeBoxState & ~bit;
        BMCameraInfo.EditPicture(new() { OperType = OperType.SetSafeBoxStatu, OptValue = frames });
    }
}
