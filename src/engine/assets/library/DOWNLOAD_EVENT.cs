namespace RuruzAdi;

/// <summary>Event keys for the asset catalogue and its downloads.</summary>
public static class DOWNLOAD_EVENT
{
    public static readonly EventKey UPDATE_RES_CONFIG = new();
}
