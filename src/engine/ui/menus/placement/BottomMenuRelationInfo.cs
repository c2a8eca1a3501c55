namespace RuruzAdi;

/// <summary>Layers, parents, constraints, paths and targets.</summary>
public sealed class BottomMenuRelationInfo
{
    public const string evtKey = "MAIN_UI_BOTTOM_EVENT_BottomMenuRelationInfo";
}
