using Tovix.Platform;

namespace VuVOD;

/// <summary>The persistent object whose components are the services. It also holds the rings, the registries of scene entities.</summary>
public sealed class World : Component
{
    const int ringMax = 10;

    /// <summary>One slot for each service type, so that a lookup does not scan the world's components.</summary>
    static class Cache<T> where T : Component
    {
        public static T? Service;
    }

    static World? _world;
    readonly Ring?[] rings = new Ring?[ringMax];

    /// <summary>Creates the world on first use.</summary>
    public static World Get => _world.Alive() ? _world
        : new SceneObject("VuVOD World") { Persistent = true }.Add<World>(static w => _world = w);

    /// <summary>
    /// The service of that type. It is null only before startup, so the result is not declared nullable:
    /// services live as long as the program.
    /// </summary>
    public static T Com<T>() where T : Component => _world.Alive() ? _world.GetSingleton<T>()! : null!;

    /// <summary>Adds a service. Returns null if the world already has one of that type.</summary>
    public T? AddSingleton<T>() where T : Component, new() => Object.Get<T>() == null ? Object.Add<T>() : null;

    /// <summary>Adds a new service, unless the world already has one of that type.</summary>
    public void AddSingleton(Component service)
    {
        if (Object.Get(service.GetType()) == null) Object.Add(service);
    }

    public T? GetSingleton<T>() where T : Component
    {
        ref var cached = ref Cache<T>.Service;
        if (!cached.Alive() || cached.Object != Object) cached = Object.Get<T>();
        return cached;
    }

    /// <summary>Calls back once with the services of those types; a missing one is null.</summary>
    public void Execute<T>(Action<T?> use) where T : Component => use(GetSingleton<T>());

    /// <inheritdoc cref="Execute{T}"/>
    public void Execute<T1, T2>(Action<T1?, T2?> use) where T1 : Component where T2 : Component =>
        use(GetSingleton<T1>(), GetSingleton<T2>());

    /// <inheritdoc cref="Execute{T}"/>
    public void Execute<T1, T2, T3>(Action<T1?, T2?, T3?> use) where T1 : Component where T2 : Component where T3 : Component =>
        use(GetSingleton<T1>(), GetSingleton<T2>(), GetSingleton<T3>());

    /// <summary>The ring of the current scene. It is destroyed with the scene and recreated on first use.</summary>
    public Ring Ring0 => rings[0].Alive() ? rings[0]! : AddRing(0)!;

    /// <summary>The ring in slot 1 to 9, which may be null. Any other index returns ring 0.</summary>
    public Ring? Ring(int index) => index is > 0 and < ringMax ? rings[index] : Ring0;

    /// <summary>Creates a ring in the slot, replacing any previous one. Returns null unless the index is 0 to 9.</summary>
    public Ring? AddRing(int index) => index is >= 0 and < ringMax ? rings[index] = CreateRing(index) : null;

    static Ring CreateRing(int index) => new SceneObject($"VuVOD Ring{index}").Add<Ring>(ring => ring.index = index);

    public void RemoveRing(int index)
    {
        if (index == 0) Log.Info("Cant Remove Ring0 !!!");
        if (index is <= 0 or >= ringMax || rings[index] is not { } ring) return;
        ring.DestroyEntities();
        ring.Object.Destroy();
        rings[index] = null;
    }

    protected override void Created() => AddRing(0);
}
