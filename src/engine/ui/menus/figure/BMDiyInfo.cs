namespace RuruzAdi;

/// <summary>Things that the user made and kept.</summary>
public sealed class BMDiyInfo
{
    public const string evtKey = "MAIN_UI_BOTTOM_EVENT_BMDiyInfo_BtnClick";
}
