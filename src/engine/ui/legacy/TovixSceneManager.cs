namespace RuruzAdi;

/// <summary>Placeholder: the manager for scene switching.</summary>
public sealed class TovixSceneManager : BaseManager;
