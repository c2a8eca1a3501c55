namespace RuruzAdi;

/// <summary>Placeholder: the keys of the menu for color grading.</summary>
public sealed class BMCameraAdjColorInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraAdjColorInfo_BtnClick");
    public static readonly ClickKey<string> subEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraAdjColorInfo_SubBtnClick");
}
