namespace RuruzAdi;

/// <summary>Aligns what is selected to another object.</summary>
public sealed class BMPosAlignInfo
{
    public const string evtKey = "MAIN_UI_ON_BMPosAlignInfo_evtKey";
}
