namespace VuVOD;

/// <summary>Logic that operates on the entities of a ring. With <see cref="ISystemOnUpdate"/> it runs every frame.</summary>
public abstract class SystemBase;

public interface ISystemOnUpdate { void OnUpdate(); }
