namespace RuruzAdi;

/// <summary>Colour filters of a camera.</summary>
public sealed class BMCameraFilterInfo
{
    public static readonly EventKey<bool, object> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMCameraFilterInfo_BtnClick");
}
