namespace RuruzAdi;

/// <summary>The light that comes from all around.</summary>
public sealed class BMAmbientLightInfo
{
    public static readonly EventKey<bool, object> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMAmbientLightInfo_BtnClick");
}
