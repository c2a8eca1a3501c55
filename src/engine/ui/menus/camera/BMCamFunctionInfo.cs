namespace RuruzAdi;

/// <summary>What a camera shows and how.</summary>
public sealed class BMCamFunctionInfo
{
    public static readonly EventKey<bool, object> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMCamFunctionInfo_BtnClick");
}
