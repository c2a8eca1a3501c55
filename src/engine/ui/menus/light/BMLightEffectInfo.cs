namespace RuruzAdi;

/// <summary>Fog and glow of a light.</summary>
public sealed class BMLightEffectInfo
{
    public static readonly EventKey<bool, object> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMLightEffectInfo_BtnClick");
}
