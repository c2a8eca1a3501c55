namespace RuruzAdi;

/// <summary>Layers, parents, constraints, paths and targets.</summary>
public sealed class BottomMenuRelationInfo
{
    public static readonly EventKey<bool, object> evtKey = new("MAIN_UI_BOTTOM_EVENT_BottomMenuRelationInfo");
}
