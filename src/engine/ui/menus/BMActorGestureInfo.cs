namespace RuruzAdi;

/// <summary>Poses of the hands.</summary>
public sealed class BMActorGestureInfo
{
    public const string evtKey = "MAIN_UI_BOTTOM_EVENT_BMActorGestureInfo_BtnClick";
}
