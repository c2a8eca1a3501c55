namespace RuruzAdi;

/// <summary>The shadows of a light.</summary>
public sealed class BMLightShadowInfo
{
    public const string evtKey = "MAIN_UI_BOTTOM_EVENT_BMLightShadowInfo_BtnClick";
}
