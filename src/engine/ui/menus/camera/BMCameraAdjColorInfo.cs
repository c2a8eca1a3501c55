namespace RuruzAdi;

/// <summary>Colour grading of a camera.</summary>
public sealed class BMCameraAdjColorInfo
{
    public const string evtKey = "MAIN_UI_BOTTOM_EVENT_BMCameraAdjColorInfo_BtnClick";
    public const string subEvtKey = "MAIN_UI_BOTTOM_EVENT_BMCameraAdjColorInfo_SubBtnClick";
}
