namespace RuruzAdi;

/// <summary>Placeholder: the keys of the menu for axis values and locks.</summary>
public sealed class BMPositionLockInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMPositionLockInfo_BtnClick");
}
