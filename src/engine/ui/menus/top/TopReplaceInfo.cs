namespace RuruzAdi;

/// <summary>Puts another asset in an object's place.</summary>
public sealed class TopReplaceInfo
{
    public static readonly EventKey<bool, object> evtKey = new("MAIN_UI_TopReplaceInfo_evtKey");
}
