namespace RuruzAdi;

/// <summary>Preferences.</summary>
public sealed class BottomMenuSettingInfo
{
    public static readonly EventKey<bool, object> evtKey = new("MAIN_UI_ON_BOTTOMMENU_SETTING_EVENT");
}
