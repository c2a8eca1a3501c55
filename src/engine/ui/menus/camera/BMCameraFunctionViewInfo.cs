namespace RuruzAdi;

/// <summary>Placeholder: the keys of the menu for a camera's view functions.</summary>
public sealed class BMCameraFunctionViewInfo : Menu
{
    public static readonly EventKey evtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraFunctionViewInfo_BtnClick");
    public static readonly ClickKey<string> subEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraFunctionViewInfo_subEvtKey");
}
