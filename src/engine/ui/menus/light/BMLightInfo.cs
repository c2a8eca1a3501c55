using Tovix3;

namespace RuruzAdi;

/// <summary>The list of lights, and what each is.</summary>
public sealed class BMLightInfo
{
    public static readonly EventKey<bool, object> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMLightInfo_BtnClick");
    public static readonly EventKey<bool, object> subEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMLightInfo_SubBtnClick");

    /// <summary>The light that its menus change, as it was when they were opened.</summary>
    public static LightNode? lightNode { get; set; }
}
