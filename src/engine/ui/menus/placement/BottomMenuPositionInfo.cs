namespace RuruzAdi;

/// <summary>Placeholder: the keys of the menu for position and visibility.</summary>
public sealed class BottomMenuPositionInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_ON_BOTTOMMENU_POSITION_EVENT");
    public static readonly NumberKey<string> valueKey = new("MAIN_UI_ON_BOTTOMMENU_POSITION_VALUE");
}
