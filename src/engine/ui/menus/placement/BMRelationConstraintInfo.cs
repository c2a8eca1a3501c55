namespace RuruzAdi;

/// <summary>One constraint with its sources and weights.</summary>
public sealed class BMRelationConstraintInfo
{
    public static readonly EventKey<bool, object> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMRelationConstraint_BtnClick");
    public static readonly EventKey<string, object> inputKey = new("MAIN_UI_BOTTOM_EVENT_BMRelationConstraint_Input");
}
