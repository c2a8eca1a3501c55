namespace RuruzAdi;

/// <summary>Colour grading of a camera.</summary>
public sealed class BMCameraAdjColorInfo
{
    public static readonly EventKey<bool, object> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraAdjColorInfo_BtnClick");
    public static readonly EventKey<bool, object> subEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraAdjColorInfo_SubBtnClick");
}
