namespace RuruzAdi;

/// <summary>The lens of a camera.</summary>
public sealed class BMCameraShotInfo
{
    public static readonly EventKey<bool, object> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraShotInfo_BtnClick");
    public static readonly EventKey<bool, object> subEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraShotInfo_SubBtnClick");
}
