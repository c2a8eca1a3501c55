namespace RuruzAdi;

/// <summary>Copies of an object or of its properties.</summary>
public sealed class TopMenuCopyInfo
{
    public const string evtKey = "MAIN_UI_ON_COPY_EVENT";
}
