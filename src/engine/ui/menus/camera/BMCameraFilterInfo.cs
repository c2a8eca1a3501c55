namespace RuruzAdi;

/// <summary>Colour filters of a camera.</summary>
public sealed class BMCameraFilterInfo
{
    public const string evtKey = "MAIN_UI_BOTTOM_EVENT_BMCameraFilterInfo_BtnClick";
}
