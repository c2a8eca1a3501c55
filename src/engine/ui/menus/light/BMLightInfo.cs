using Tovix3;

namespace RuruzAdi;

/// <summary>The list of lights, and what each is.</summary>
public sealed class BMLightInfo
{
    public const string evtKey = "MAIN_UI_BOTTOM_EVENT_BMLightInfo_BtnClick";
    public const string subEvtKey = "MAIN_UI_BOTTOM_EVENT_BMLightInfo_SubBtnClick";

    /// <summary>The light that its menus change, as it was when they were opened.</summary>
    public static LightNode? lightNode { get; set; }
}
