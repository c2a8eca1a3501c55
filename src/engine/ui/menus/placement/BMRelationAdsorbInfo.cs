namespace RuruzAdi;

/// <summary>Sticks an object to a bone.</summary>
public sealed class BMRelationAdsorbInfo
{
    public static readonly EventKey<bool, object> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMRelationAdsorbInfo");
    public static readonly EventKey<string, object> inputKey = new("MAIN_UI_BOTTOM_EVENT_BMRelationAdsorbInfo_Input");
}
