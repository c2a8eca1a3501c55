namespace RuruzAdi;

/// <summary>The shadows of a light.</summary>
public sealed class BMLightShadowInfo
{
    public static readonly EventKey<bool, object> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMLightShadowInfo_BtnClick");
}
