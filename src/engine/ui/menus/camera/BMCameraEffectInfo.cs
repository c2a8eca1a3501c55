namespace RuruzAdi;

/// <summary>Depth of field, bloom and other effects of a camera.</summary>
public sealed class BMCameraEffectInfo
{
    public const string evtKey = "MAIN_UI_BOTTOM_EVENT_BMCameraEffectInfo_BtnClick";
    public const string subEvtKey = "MAIN_UI_BOTTOM_EVENT_BMCameraEffectInfo_SubBtnClick";
}
