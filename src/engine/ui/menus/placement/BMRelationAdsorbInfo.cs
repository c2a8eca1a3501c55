namespace RuruzAdi;

/// <summary>Sticks an object to a bone.</summary>
public sealed class BMRelationAdsorbInfo
{
    public const string evtKey = "MAIN_UI_BOTTOM_EVENT_BMRelationAdsorbInfo";
    public const string inputKey = "MAIN_UI_BOTTOM_EVENT_BMRelationAdsorbInfo_Input";
}
