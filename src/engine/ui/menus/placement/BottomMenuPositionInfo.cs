namespace RuruzAdi;

/// <summary>Place, size, visibility, pivot and magnet of what is selected.</summary>
public sealed class BottomMenuPositionInfo
{
    public const string evtKey = "MAIN_UI_ON_BOTTOMMENU_POSITION_EVENT";
    public const string valueKey = "MAIN_UI_ON_BOTTOMMENU_POSITION_VALUE";
}
