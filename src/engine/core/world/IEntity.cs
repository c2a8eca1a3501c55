namespace VuVOD;

public interface IEntity { int GetID(); }

/// <summary>An entity without a scene object.</summary>
public sealed class Entity(int id) : IEntity
{
    public int GetID() => id;
}
