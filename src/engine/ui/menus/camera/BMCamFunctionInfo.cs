namespace RuruzAdi;

/// <summary>What a camera shows and how.</summary>
public sealed class BMCamFunctionInfo
{
    public const string evtKey = "MAIN_UI_BOTTOM_EVENT_BMCamFunctionInfo_BtnClick";
}
