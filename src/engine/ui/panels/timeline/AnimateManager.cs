namespace RuruzAdi;

/// <summary>Placeholder: the manager for the legacy keyframe timeline.</summary>
public sealed class AnimateManager : BaseManager;
