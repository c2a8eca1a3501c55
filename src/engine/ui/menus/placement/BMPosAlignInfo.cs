namespace RuruzAdi;

/// <summary>Aligns what is selected to another object.</summary>
public sealed class BMPosAlignInfo
{
    public static readonly EventKey<bool, object> evtKey = new("MAIN_UI_ON_BMPosAlignInfo_evtKey");
}
