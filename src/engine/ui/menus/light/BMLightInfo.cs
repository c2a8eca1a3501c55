using Tovix3;

namespace RuruzAdi;

/// <summary>Placeholder: the keys of the menu for lights.</summary>
public sealed class BMLightInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_BOTTOM_EVENT_BMLightInfo_BtnClick");
    public static readonly ClickKey<string> subEvtKey = new("MAIN_UI_BOTTOM_EVENT_BMLightInfo_SubBtnClick");
    /// <summary>Posted by the lights in the list, with their node index.</summary>
    public static readonly ClickKey<int> lightKey = evtKey.With<int>();

    /// <summary>A copy of the record of the light that the light menus edit.</summary>
    public static LightNode? lightNode { get; set; }
}
