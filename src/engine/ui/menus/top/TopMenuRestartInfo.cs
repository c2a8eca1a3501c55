namespace RuruzAdi;

/// <summary>New projects by kind and size.</summary>
public sealed class TopMenuRestartInfo
{
    public static readonly EventKey<bool, object> evtKey = new("MAIN_UI_ON_RESTAR_EVENT");
}
