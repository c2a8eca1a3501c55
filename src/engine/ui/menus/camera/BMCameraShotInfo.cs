namespace RuruzAdi;

/// <summary>Placeholder: the keys of the menu for a camera's lens.</summary>
public sealed class BMCameraShotInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraShotInfo_BtnClick");
    public static readonly ClickKey<string> subEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraShotInfo_SubBtnClick");
}
