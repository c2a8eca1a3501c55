namespace RuruzAdi;

/// <summary>The background of one camera.</summary>
public sealed class BMCamFunctionBgInfo
{
    public const string evtKey = "MAIN_UI_ON_BOTTOMMENU_BMCamFunctionBgInfo_evtKey";
}
