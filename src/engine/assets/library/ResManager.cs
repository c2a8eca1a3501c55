namespace RuruzAdi;

/// <summary>Placeholder: the manager of resources for the legacy panels. It does nothing yet.</summary>
public sealed class ResManager : BaseManager;
