namespace RuruzAdi;

/// <summary>Placeholder: the keys of the menu for the scene background.</summary>
public sealed class BMAssistBgInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_ON_BOTTOMMENU_BMAssistBgInfo_evtKey");
}
