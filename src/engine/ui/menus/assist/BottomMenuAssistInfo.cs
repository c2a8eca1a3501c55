namespace RuruzAdi;

/// <summary>Masks, views, notes, paths and locators.</summary>
public sealed class BottomMenuAssistInfo
{
    public static readonly EventKey<bool, object> evtKey = new("MAIN_UI_ON_BOTTOMMENU_ASSIST_EVENT");
}
