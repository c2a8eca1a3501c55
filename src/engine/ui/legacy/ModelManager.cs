namespace RuruzAdi;

/// <summary>Figures and their switches in the older panels.</summary>
public sealed class ModelManager : BaseManager;
