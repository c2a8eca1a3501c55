namespace RuruzAdi;

/// <summary>Placeholder: the keys of the menu for relations between objects.</summary>
public sealed class BottomMenuRelationInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_BOTTOM_EVENT_BottomMenuRelationInfo");
}
