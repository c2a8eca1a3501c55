namespace RuruzAdi;

/// <summary>The lens of a camera.</summary>
public sealed class BMCameraShotInfo
{
    public const string evtKey = "MAIN_UI_BOTTOM_EVENT_BMCameraShotInfo_BtnClick";
    public const string subEvtKey = "MAIN_UI_BOTTOM_EVENT_BMCameraShotInfo_SubBtnClick";
}
