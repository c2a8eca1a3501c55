namespace RuruzAdi;

/// <summary>Placeholder: the keys of the menu for the user's saved objects.</summary>
public sealed class BMDiyInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMDiyInfo_BtnClick");
}
