namespace RuruzAdi;

/// <summary>New projects by kind and size.</summary>
public sealed class TopMenuRestartInfo
{
    public const string evtKey = "MAIN_UI_ON_RESTAR_EVENT";
}
