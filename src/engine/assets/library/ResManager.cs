namespace RuruzAdi;

/// <summary>Built-in resources and packages for the older panels.</summary>
public sealed class ResManager : BaseManager;
