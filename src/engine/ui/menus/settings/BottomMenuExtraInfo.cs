namespace RuruzAdi;

/// <summary>Display filters and pictures made by a model.</summary>
public sealed class BottomMenuExtraInfo
{
    public static readonly EventKey<bool, object> evtKey = new("MAIN_UI_ON_BOTTOMMENU_EXTRA_EVENT");
    public static readonly EventKey<bool, object> disTypeKey = new("MAIN_UI_ON_BOTTOMMENU_EXTRA_EVENT_disType");
}
