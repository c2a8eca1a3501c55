namespace RuruzAdi;

/// <summary>Poses taken from pictures.</summary>
public sealed class MoCapManager : BaseManager;
