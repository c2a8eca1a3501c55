namespace RuruzAdi;

/// <summary>Fog and glow of a light.</summary>
public sealed class BMLightEffectInfo
{
    public const string evtKey = "MAIN_UI_BOTTOM_EVENT_BMLightEffectInfo_BtnClick";
}
