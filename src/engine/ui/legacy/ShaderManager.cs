namespace RuruzAdi;

/// <summary>Placeholder: the manager for downloaded shaders.</summary>
public sealed class ShaderManager : BaseManager;
