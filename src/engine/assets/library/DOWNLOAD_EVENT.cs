namespace RuruzAdi;

/// <summary>The catalogue of assets and what is downloaded from it.</summary>
public static class DOWNLOAD_EVENT
{
    public static readonly EventKey UPDATE_RES_CONFIG = new();
}
