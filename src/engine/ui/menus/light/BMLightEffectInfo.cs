namespace RuruzAdi;

/// <summary>Placeholder: the keys of the menu for light effects.</summary>
public sealed class BMLightEffectInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMLightEffectInfo_BtnClick");
}
