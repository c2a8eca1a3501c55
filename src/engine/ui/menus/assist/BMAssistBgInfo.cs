namespace RuruzAdi;

/// <summary>The background behind the scene.</summary>
public sealed class BMAssistBgInfo
{
    public const string evtKey = "MAIN_UI_ON_BOTTOMMENU_BMAssistBgInfo_evtKey";
}
