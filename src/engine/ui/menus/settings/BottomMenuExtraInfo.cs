namespace RuruzAdi;

/// <summary>Placeholder: the keys of the menu for extra functions.</summary>
public sealed class BottomMenuExtraInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_ON_BOTTOMMENU_EXTRA_EVENT");
    public static readonly ClickKey<string> disTypeKey = new("MAIN_UI_ON_BOTTOMMENU_EXTRA_EVENT_disType");
}
