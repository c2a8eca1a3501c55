namespace RuruzAdi;

/// <summary>Placeholder: the keys of the menu for attaching objects to bones.</summary>
public sealed class BMRelationAdsorbInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMRelationAdsorbInfo");
    public static readonly EventKey<int> inputKey = new("MAIN_UI_BOTTOM_EVENT_BMRelationAdsorbInfo_Input");
}
