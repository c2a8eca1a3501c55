namespace RuruzAdi;

/// <summary>Placeholder: the manager for the legacy material and sky panels.</summary>
public sealed class MatManager : BaseManager;
