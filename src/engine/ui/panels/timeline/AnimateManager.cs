namespace RuruzAdi;

/// <summary>The older keyframe timeline.</summary>
public sealed class AnimateManager : BaseManager;
