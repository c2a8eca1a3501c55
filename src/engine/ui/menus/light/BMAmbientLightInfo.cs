namespace RuruzAdi;

/// <summary>Placeholder: the keys of the menu for ambient light.</summary>
public sealed class BMAmbientLightInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMAmbientLightInfo_BtnClick");
}
