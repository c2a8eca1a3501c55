namespace RuruzAdi;

/// <summary>Placeholder: the keys of the menu for replacing an object.</summary>
public sealed class TopReplaceInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_TopReplaceInfo_evtKey");
}
