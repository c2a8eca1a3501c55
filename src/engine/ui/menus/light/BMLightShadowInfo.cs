namespace RuruzAdi;

/// <summary>Placeholder: the keys of the menu for shadows.</summary>
public sealed class BMLightShadowInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMLightShadowInfo_BtnClick");
}
