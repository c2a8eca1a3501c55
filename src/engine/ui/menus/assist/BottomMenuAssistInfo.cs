namespace RuruzAdi;

/// <summary>Masks, views, notes, paths and locators.</summary>
public sealed class BottomMenuAssistInfo
{
    public const string evtKey = "MAIN_UI_ON_BOTTOMMENU_ASSIST_EVENT";
}
