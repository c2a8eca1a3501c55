namespace RuruzAdi;

/// <summary>Requests of the older panels.</summary>
public sealed class NetManager : BaseManager;
