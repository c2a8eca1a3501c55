namespace RuruzAdi;

/// <summary>Shaders that are downloaded.</summary>
public sealed class ShaderManager : BaseManager;
