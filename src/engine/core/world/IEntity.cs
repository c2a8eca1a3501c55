namespace VuVOD;

public interface IEntity { int GetID(); }

/// <summary>A source of entity ids.</summary>
public interface IGoEntityID { int CreateID(); }

/// <summary>An entity without a scene object.</summary>
public sealed class Entity(int id) : IEntity
{
    public int GetID() => id;
}
