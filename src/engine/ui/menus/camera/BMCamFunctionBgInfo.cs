namespace RuruzAdi;

/// <summary>The background of one camera.</summary>
public sealed class BMCamFunctionBgInfo
{
    public static readonly EventKey<bool, object> evtKey = new("MAIN_UI_ON_BOTTOMMENU_BMCamFunctionBgInfo_evtKey");
}
