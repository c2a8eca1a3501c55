namespace RuruzAdi;

/// <summary>Placeholder: the keys of the menu for post effects.</summary>
public sealed class BMCameraEffectInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraEffectInfo_BtnClick");
    public static readonly ClickKey<string> subEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraEffectInfo_SubBtnClick");
}
