namespace RuruzAdi;

/// <summary>Placeholder: the keys of the menu for alignment.</summary>
public sealed class BMPosAlignInfo : Menu
{
    public static readonly ClickKey<string> evtKey = new("MAIN_UI_ON_BMPosAlignInfo_evtKey");
}
