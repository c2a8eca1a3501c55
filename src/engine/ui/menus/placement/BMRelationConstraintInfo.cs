namespace RuruzAdi;

/// <summary>One constraint with its sources and weights.</summary>
public sealed class BMRelationConstraintInfo
{
    public const string evtKey = "MAIN_UI_BOTTOM_EVENT_BMRelationConstraint_BtnClick";
    public const string inputKey = "MAIN_UI_BOTTOM_EVENT_BMRelationConstraint_Input";
}
