namespace RuruzAdi;

/// <summary>The background behind the scene.</summary>
public sealed class BMAssistBgInfo
{
    public static readonly EventKey<bool, object> evtKey = new("MAIN_UI_ON_BOTTOMMENU_BMAssistBgInfo_evtKey");
}
