namespace RuruzAdi;

/// <summary>The safe frame of a camera.</summary>
public sealed class BMCameraFunctionViewSateBoxInfo
{
    public const string evtKey = "MAIN_UI_BOTTOM_EVENT_BMCameraFunctionViewSateBoxInfo_BtnClick";
    public const string subEvtKey = "MAIN_UI_BOTTOM_EVENT_BMCameraFunctionViewSateBoxInfo_subEvtKey";
}
