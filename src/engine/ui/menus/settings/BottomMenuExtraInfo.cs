namespace RuruzAdi;

/// <summary>Display filters and pictures made by a model.</summary>
public sealed class BottomMenuExtraInfo
{
    public const string evtKey = "MAIN_UI_ON_BOTTOMMENU_EXTRA_EVENT";
    public const string disTypeKey = "MAIN_UI_ON_BOTTOMMENU_EXTRA_EVENT_disType";
}
