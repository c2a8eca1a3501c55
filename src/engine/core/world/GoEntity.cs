using Tovix.Platform;

namespace VuVOD;

/// <summary>Makes a scene object an entity of a <see cref="Ring"/>, where it can be found by id and by its components.</summary>
public sealed class GoEntity : Component, IEntity
{
    Ring? ownerRing;

    /// <summary>Unique in its ring: the index of a scene node, or the object's own negative id.</summary>
    public int id { get; private set; }

    /// <summary>The slot number of its ring.</summary>
    public int ring { get; private set; }

    public int GetID() => id;

    public Component? GetEComponent(Type type) => Object.Get(type);

    /// <summary>Returns the component of each type in order, or null if one is missing.</summary>
    public Component[]? GetEComponents(List<Type> types)
    {
        var found = new Component[types.Count];
        return Ring.GetGoComponents(this, types, found) ? found : null;
    }

    /// <summary>Unlike <see cref="Ring.AddGoComponent{T}(GoEntity)"/>, this does not update the ring's cached queries.</summary>
    public T AddEComponent<T>() where T : Component, new() => Add<T>();

    public void RemoveEComponent<T>() where T : Component => RmComponent<T>();

    /// <summary>Destroys the component of that type and returns it, or null if there is none.</summary>
    public Component? RmComponent(Type type)
    {
        var component = Object.Get(type);
        component?.Destroy();
        return component;
    }

    /// <inheritdoc cref="RmComponent(Type)"/>
    public T? RmComponent<T>() where T : Component => (T?)RmComponent(typeof(T));

    public void GoName() => Log.Info(Object.Name);

    internal void Init(Ring owner, int number)
    {
        ownerRing = owner;
        ring = owner.index;
        id = number;
    }

    internal void Release() => ownerRing = null;

    protected override void Destroyed()
    {
        if (ownerRing.Alive() && !Scenes.Loading)
            Log.Warn($"{Object.Name} Destroy !!! Dont Destroy GoEntity Without Using Ring Method [RemoveGoEntity].");
    }
}
