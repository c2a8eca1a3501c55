namespace RuruzAdi;

/// <summary>Puts another asset in an object's place.</summary>
public sealed class TopReplaceInfo
{
    public const string evtKey = "MAIN_UI_TopReplaceInfo_evtKey";
}
