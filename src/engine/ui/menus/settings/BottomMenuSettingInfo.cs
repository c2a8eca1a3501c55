namespace RuruzAdi;

/// <summary>Preferences.</summary>
public sealed class BottomMenuSettingInfo
{
    public const string evtKey = "MAIN_UI_ON_BOTTOMMENU_SETTING_EVENT";
}
