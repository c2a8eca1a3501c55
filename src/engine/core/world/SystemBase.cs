namespace VuVOD;

/// <summary>Work over the entities of a ring; with <see cref="ISystemOnUpdate"/> it runs in every frame.</summary>
public abstract class SystemBase;

public interface ISystemOnUpdate { void OnUpdate(); }
