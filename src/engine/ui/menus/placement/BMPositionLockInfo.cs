namespace RuruzAdi;

/// <summary>Values and locks of single axes.</summary>
public sealed class BMPositionLockInfo
{
    public static readonly EventKey<bool, object> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMPositionLockInfo_BtnClick");
}
