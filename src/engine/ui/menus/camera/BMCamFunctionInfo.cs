namespace RuruzAdi;

/// <summary>Placeholder: the keys of the menu for camera functions.</summary>
public sealed class BMCamFunctionInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMCamFunctionInfo_BtnClick");
}
