namespace RuruzAdi;

/// <summary>Materials and skies chosen in the older panels.</summary>
public sealed class MatManager : BaseManager;
