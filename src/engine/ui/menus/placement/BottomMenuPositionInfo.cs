namespace RuruzAdi;

/// <summary>Place, size, visibility, pivot and magnet of what is selected.</summary>
public sealed class BottomMenuPositionInfo
{
    public static readonly EventKey<bool, object> evtKey = new("MAIN_UI_ON_BOTTOMMENU_POSITION_EVENT");
    public static readonly EventKey<int, object> valueKey = new("MAIN_UI_ON_BOTTOMMENU_POSITION_VALUE");
}
