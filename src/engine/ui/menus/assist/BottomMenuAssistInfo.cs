/*
 * Answers the clicks on the assist tools and opens the rows that belong to them. The constructor
 * binds evtKey to OnFirstBtnClick, which clears the bottom bar and then chooses by caption. The
 * view and control rows are built here, while mask, notes, paths and locators have helper objects
 * of their own. Clicks in the view row come back on viewKey, where 快捷 and 截面 open row 4, one above
 * it.
 */
using Tovix3;
using static Tovix3.EditCameraNode.Types;

namespace RuruzAdi;

/// <summary>The assist tools. The view and mask rows edit the camera that the view looks through, whichever that is.</summary>
public sealed class BottomMenuAssistInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_ON_BOTTOMMENU_ASSIST_EVENT");
    static readonly ClickKey<string> maskKey = new("MAIN_UI_ON_BOTTOMMENU_ASSIST_MASK");
    static readonly ClickKey<string> viewKey = new("MAIN_UI_ON_BOTTOMMENU_ASSIST_VIEW");
    static readonly ClickKey<string> controllKey = new("MAIN_UI_ON_BOTTOMMENU_ASSIST_CONTROLLER");
    static readonly ValueKey<string> valueKey = new("MAIN_UI_ON_BOTTOMMENU_ASSIST_VALUE_BUTTON");
    static readonly NumberKey<string> floatKey = new("MAIN_UI_ON_BOTTOMMENU_ASSIST_FLOAT_BUTTON");
    static readonly ClickKey<string> crossEvtKey = new("MAIN_UI_ON_BOTTOMMENU_ASSIST_crossEvtKey");

    readonly ViewShortcutRows shortcuts = new(4, viewKey, "快捷_", static () => CameraCom.Get.Viewed);
    readonly ClipPlaneRow clipPlanes = new(4, floatKey, crossEvtKey, CameraType.CurUse, ViewCamera) { HasReset = true };
    readonly MaskRow mask = new(3, maskKey, valueKey, ViewCamera) { SwitchLooks = ButtonDefines.mainUIToggleColor };
    /// <summary>
    /// The constructors of notes, paths and locators register handlers, so one instance of each is
    /// kept and reopened. A new one for each click would register them again.
    /// </summary>
    readonly NoteRows notes = new();
    readonly PathRows paths = new();
    readonly LocatorRows locators = new();

    public BottomMenuAssistInfo()
    {
        On(evtKey, OnFirstBtnClick);
        On(viewKey, "快捷", shortcuts.Open);
        On(viewKey, "截面", clipPlanes.Open);
    }

    /// <summary>
    /// Passed on as a delegate, so the camera is looked up when a row asks for it and not while the
    /// menu is built.
    /// </summary>
    static ArchiveCamera? ViewCamera() => CameraCom.Get.Current;

    static ButtonParams[] ViewRow() =>
        Row(viewKey, Branch("快捷"), Branch("显示").Disabled(), Branch("网格").Disabled(), Branch("截面"));

    static ButtonParams[] ControlRow() =>
        Row(controllKey, ControlSwitch("等比平移"), ControlSwitch("等比旋转"), ControlSwitch("等比缩放"));

    static ButtonParams ControlSwitch(string label) => Toggle(label).Styled(ButtonDefines.mainUIToggleColor).WithoutEffect();

    void OnFirstBtnClick(bool isOn, string label)
    {
        // Comes before the test of isOn, so that switching a button off clears its rows too. It
        // starts at 2 because 辅助控制 opens there, while 视图 opens at 3.
        Bottom.Remove(2);
        if (!isOn) return;
        switch (label)
        {
            case "视图": Bottom.Open(3, true, ViewRow); break;
            case "遮罩门": mask.Open(true); break;
            case "3D注解": notes.Open(); break;
            case "辅助控制": Bottom.Open(2, true, ControlRow); break;
            case "路径": paths.Open(); break;
            case "定位器": locators.Open(); break;
        }
    }
}
