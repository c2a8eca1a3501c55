namespace RuruzAdi;

/// <summary>The catalogue of assets and what is downloaded from it.</summary>
public static class DOWNLOAD_EVENT
{
    public const string UPDATE_RES_CONFIG = nameof(UPDATE_RES_CONFIG);
}
