namespace RuruzAdi;

/// <summary>Effects that the older panels switch.</summary>
public sealed class RenderManager : BaseManager;
