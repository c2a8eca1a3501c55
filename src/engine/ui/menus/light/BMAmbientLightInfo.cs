namespace RuruzAdi;

/// <summary>The light that comes from all around.</summary>
public sealed class BMAmbientLightInfo
{
    public const string evtKey = "MAIN_UI_BOTTOM_EVENT_BMAmbientLightInfo_BtnClick";
}
