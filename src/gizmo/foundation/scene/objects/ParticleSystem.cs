namespace Zarn;

/// <summary>Marks its object as a particle emitter, so that queries can tell it from an empty object.</summary>
public sealed class ParticleSystem : Component;
