namespace RuruzAdi;

/// <summary>Clip planes and view shortcuts of a camera.</summary>
public sealed class BMCameraFunctionViewInfo
{
    public const string evtKey = "MAIN_UI_BOTTOM_EVENT_BMCameraFunctionViewInfo_BtnClick";
    public const string subEvtKey = "MAIN_UI_BOTTOM_EVENT_BMCameraFunctionViewInfo_subEvtKey";
}
