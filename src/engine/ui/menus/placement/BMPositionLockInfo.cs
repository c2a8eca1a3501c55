namespace RuruzAdi;

/// <summary>Values and locks of single axes.</summary>
public sealed class BMPositionLockInfo
{
    public const string evtKey = "MAIN_UI_BOTTOM_EVENT_BMPositionLockInfo_BtnClick";
}
