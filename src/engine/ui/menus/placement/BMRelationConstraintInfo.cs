namespace RuruzAdi;

/// <summary>Placeholder: the keys of the menu for constraints.</summary>
public sealed class BMRelationConstraintInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMRelationConstraint_BtnClick");
    public static readonly EventKey<int> inputKey = new("MAIN_UI_BOTTOM_EVENT_BMRelationConstraint_Input");
}
