namespace RuruzAdi;

/// <summary>Placeholder: the keys of the menu for a camera's background.</summary>
public sealed class BMCamFunctionBgInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_ON_BOTTOMMENU_BMCamFunctionBgInfo_evtKey");
}
