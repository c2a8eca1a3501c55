/*
 * Handles the function buttons of a camera, which FirstRow builds and which post evtKey with their
 * caption. 类型 and 遮罩门 open row 4 here, and 视图 is passed on to BMCameraFunctionViewInfo by an
 * event. The toggles of the type row post evtKey as well, and their handlers send the edit through
 * BMCameraInfo.
 */
using Tovix3;
using static Tovix3.EditCameraNode.Types;

namespace RuruzAdi;

/// <summary>The type and the mask of the chosen camera, and the way to its view functions.</summary>
public sealed class BMCamFunctionInfo : Menu
{
    /// <summary>
    /// The toggles post this text instead of their caption, so it must be the same in TypeRow and
    /// in the handler.
    /// </summary>
    const string TargetSwitch = "类型_目标相机/标准";
    const string TiltSwitch = "类型_侧向倾斜";

    public static readonly ClickKey<string> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMCamFunctionInfo_BtnClick");
    static readonly ValueKey<string> inputKey = new("BMCamFunctionInfo_viewFastEvtKey_inputKey");
    static readonly ClickKey<string> maskKey = new("BMCamFunctionInfo_viewFastEvtKey_maskKey");

    readonly MaskRow mask = new(4, maskKey, inputKey, static () => BMCameraInfo.Chosen);

    public BMCamFunctionInfo()
    {
        // Has no label, so it also reports the toggles of the type row.
        On(evtKey, static (_, label) => ReportClick(label));
        On(evtKey, "类型", static isOn => BMCameraInfo.OpenRow(4, isOn, TypeRow));
        On(evtKey, "视图", OpenViewFunctions);
        On(evtKey, "遮罩门", mask.Open);
        On(evtKey, TargetSwitch, static isOn => BMCameraInfo.Edit(new() { OperType = OperType.SetIsTarget, OptBool = isOn }));
        On(evtKey, TiltSwitch, static isOn => BMCameraInfo.Edit(new() { OperType = OperType.SetCanLateralTilt, OptBool = isOn }));
    }

    internal static ButtonParams[] FirstRow() => Row(evtKey,
        Branch("类型"),
        Branch("视图"),
        Branch("遮罩门"),
        Branch("背景").Posts(BMCamFunctionBgInfo.evtKey));

    static ButtonParams[] TypeRow(CameraNode node) =>
    [
        Toggle("标准/目标相机", node.IsTargetCamera).Posts(evtKey, TargetSwitch),
        Toggle("侧向倾斜", node.CanLateralTilt).Posts(evtKey, TiltSwitch),
    ];

    /// <summary>
    /// The event carries no on or off state and its receiver opens row 4 in any case, so it is
    /// posted only for on. Off just clears the row.
    /// </summary>
    static void OpenViewFunctions(bool isOn)
    {
        Bottom.Remove(4);
        if (isOn) EventManager.Post(BMCameraFunctionViewInfo.evtKey);
    }
}
