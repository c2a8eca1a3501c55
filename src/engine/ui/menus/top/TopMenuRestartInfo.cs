namespace RuruzAdi;

/// <summary>Placeholder: the keys of the menu for starting a new project.</summary>
public sealed class TopMenuRestartInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_ON_RESTAR_EVENT");
}
