namespace RuruzAdi;

/// <summary>Depth of field, bloom and other effects of a camera.</summary>
public sealed class BMCameraEffectInfo
{
    public static readonly EventKey<bool, object> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraEffectInfo_BtnClick");
    public static readonly EventKey<bool, object> subEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraEffectInfo_SubBtnClick");
}
