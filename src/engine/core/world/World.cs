using Tovix.Platform;

namespace VuVOD;

/// <summary>The one object whose components are the services, and the rings in which the nodes of a scene are found.</summary>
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
    /// The service of that type. Null only before the program has started, which is why it is not declared so:
    /// every service lives from the start to the end.
    /// </summary>
    public static T Com<T>() where T : Component => _world.Alive() ? _world.GetSingleton<T>()! : null!;

    /// <summary>Adds the component unless the world has one of that type; then null.</summary>
    public T? AddSingleton<T>() where T : Component, new() => Object.Get<T>() == null ? Object.Add<T>() : null;

    public T? GetSingleton<T>() where T : Component
    {
        ref var cached = ref Cache<T>.Service;
        if (!cached.Alive() || cached.Object != Object) cached = Object.Get<T>();
        return cached;
    }

    /// <summary>The ring of the present scene; it goes with the scene and comes anew on first use.</summary>
    public Ring Ring0 => rings[0].Alive() ? rings[0]! : AddRing(0)!;

    /// <summary>Slots 1 to 9 as they are; any other number means ring 0.</summary>
    public Ring? Ring(int index) => index is > 0 and < ringMax ? rings[index] : Ring0;

    /// <summary>Replaces whatever the slot held; null outside the slots 0 to 9.</summary>
    public Ring? AddRing(int index)
    {
        if (index is < 0 or >= ringMax) return null;
        return rings[index] = new SceneObject($"VuVOD Ring{index}").Add<Ring>(r => r.index = index);
    }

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
