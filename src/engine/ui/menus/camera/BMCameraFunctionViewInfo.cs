/*
 * Opens the view functions on row 4 when evtKey is posted, and their details on row 5. Clicks on
 * row 4 come back on subEvtKey: 快捷 and 截面 go to helper objects, 显示 opens a row of toggles, and 安全框
 * posts the key of another menu. Toggles take their state from the CameraNode that OpenRow hands
 * to the row builder, and their clicks become edits of the chosen camera.
 */
using Tovix3;
using static Tovix3.EditCameraNode.Types;

namespace RuruzAdi;

/// <summary>The view functions of the chosen camera: standard views, what it displays, and its clip planes.</summary>
public sealed class BMCameraFunctionViewInfo : Menu
{
    /// <summary>
    /// A plain event without value or on state: BMCamFunctionInfo posts it only to open the row,
    /// and clears row 4 itself.
    /// </summary>
    public static readonly EventKey evtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraFunctionViewInfo_BtnClick");
    public static readonly ClickKey<string> subEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraFunctionViewInfo_subEvtKey");
    static readonly NumberKey<string> inputKey = new("BMCameraFunctionViewInfo_viewFastEvtKey_inputKey");
    static readonly ClickKey<string> shortcutKey = new("BMCameraFunctionViewInfo_viewFastEvtKey_shortcutKey");
    static readonly ClickKey<string> showKey = new("BMCameraFunctionViewInfo_viewFastEvtKey_showKey");
    static readonly ClickKey<string> crossKey = new("BMCameraFunctionViewInfo_viewFastEvtKey_crossKey");

    readonly ViewShortcutRows shortcuts = new(5, shortcutKey, "", static () => BMCameraInfo.Chosen);
    /// <summary>
    /// Falls back to the CurFocus camera when none is chosen, which the shortcuts above do not do.
    /// </summary>
    readonly ClipPlaneRow clipPlanes =
        new(5, inputKey, crossKey, CameraType.CurFocus, static () => BMCameraInfo.Chosen ?? CameraCom.Find(CameraType.CurFocus));

    public BMCameraFunctionViewInfo()
    {
        On(evtKey, static () => BMCameraInfo.OpenRow(4, true, RootRow));
        On(subEvtKey, "快捷", shortcuts.Open);
        On(subEvtKey, "显示", static isOn => BMCameraInfo.OpenRow(5, isOn, DisplayRow));
        On(subEvtKey, "截面", clipPlanes.Open);
        // 网格 has two handlers. This one clears row 5, where another button may have left its
        // details, as the grid has none; the next one sends the switch.
        On(subEvtKey, "网格", static _ => Bottom.Remove(5));
        OnSwitch(subEvtKey, "网格", OperType.SetIsShowGrid);
        On(showKey, "拍摄区域", static isOn => BMCameraInfo.Edit(new() { OperType = OperType.SetIsShowRangeSubline, OptBool = isOn }));
        OnSwitch(showKey, "轴向立方", OperType.SetIsShowAxisCube);
        OnSwitch(showKey, "3D注解", OperType.SetIsShowNote3D);
    }

    /// <summary>
    /// For the switches that go through EditPicture. 拍摄区域 goes through Edit and so is registered
    /// without this helper.
    /// </summary>
    static void OnSwitch(ClickKey<string> key, string label, OperType operation) =>
        On(key, label, isOn => BMCameraInfo.EditPicture(new() { OperType = operation, OptBool = isOn }));

    static ButtonParams[] RootRow(CameraNode node) => Row(subEvtKey,
        Branch("快捷"),
        Branch("显示"),
        Branch("安全框").Posts(BMCameraFunctionViewSateBoxInfo.evtKey),
        Toggle("网格", node.IsShowGrid),
        Branch("截面"));

    static ButtonParams[] DisplayRow(CameraNode node) => Row(showKey,
        Toggle("拍摄区域", node.IsShowRangeSubline),
        Toggle("轴向立方", node.IsShowAxisCube),
        Toggle("3D注解", node.IsShow3DText));
}
