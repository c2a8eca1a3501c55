namespace RuruzAdi;

/// <summary>Placeholder: the keys of the menu for assist tools.</summary>
public sealed class BottomMenuAssistInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_ON_BOTTOMMENU_ASSIST_EVENT");
}
