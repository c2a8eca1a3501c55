namespace RuruzAdi;

/// <summary>Placeholder: the manager of network requests for the legacy panels. It does nothing yet.</summary>
public sealed class NetManager : BaseManager;
