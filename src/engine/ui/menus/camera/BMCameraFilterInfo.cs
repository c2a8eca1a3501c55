namespace RuruzAdi;

/// <summary>Placeholder: the keys of the menu for camera filters.</summary>
public sealed class BMCameraFilterInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraFilterInfo_BtnClick");
}
