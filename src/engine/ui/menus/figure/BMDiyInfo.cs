namespace RuruzAdi;

/// <summary>Things that the user made and kept.</summary>
public sealed class BMDiyInfo
{
    public static readonly EventKey<bool, object> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMDiyInfo_BtnClick");
}
