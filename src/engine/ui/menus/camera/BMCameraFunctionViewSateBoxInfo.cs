namespace RuruzAdi;

/// <summary>The safe frame of a camera.</summary>
public sealed class BMCameraFunctionViewSateBoxInfo
{
    public static readonly EventKey<bool, object> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraFunctionViewSateBoxInfo_BtnClick");
    public static readonly EventKey<bool, object> subEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraFunctionViewSateBoxInfo_subEvtKey");
}
