namespace RuruzAdi;

/// <summary>Placeholder: the keys of the menu for preferences.</summary>
public sealed class BottomMenuSettingInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_ON_BOTTOMMENU_SETTING_EVENT");
}
