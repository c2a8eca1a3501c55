namespace RuruzAdi;

/// <summary>Placeholder: the manager of asset downloads. It does nothing yet.</summary>
public sealed class DownloadManager : BaseManager;
