namespace RuruzAdi;

/// <summary>The catalogue of assets and what is downloaded from it.</summary>
public sealed class DownloadManager : BaseManager;
