namespace RuruzAdi;

/// <summary>Changes from scene to scene.</summary>
public sealed class TovixSceneManager : BaseManager;
