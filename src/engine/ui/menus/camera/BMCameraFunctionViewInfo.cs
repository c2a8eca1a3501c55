namespace RuruzAdi;

/// <summary>Clip planes and view shortcuts of a camera.</summary>
public sealed class BMCameraFunctionViewInfo
{
    public static readonly EventKey<bool, object> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraFunctionViewInfo_BtnClick");
    public static readonly EventKey<bool, object> subEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraFunctionViewInfo_subEvtKey");
}
