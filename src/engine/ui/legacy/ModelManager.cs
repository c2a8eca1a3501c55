namespace RuruzAdi;

/// <summary>Placeholder: the manager for the legacy figure panels.</summary>
public sealed class ModelManager : BaseManager;
