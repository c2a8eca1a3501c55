using Tovix.Platform;
using Tovix3.Native;

namespace VuVOD;

/// <summary>
/// The entity registry of a scene. A query for the entities with certain components is cached and kept up to date,
/// so iterating over all cameras, lights or actors needs no search.
/// </summary>
public sealed class Ring : Component, IUpdate
{
    sealed class Query(List<Type> types)
    {
        public readonly List<Type> Types = types;
        public List<GoEntity> Found = [];
    }

    /// <summary>The type list of a query, allocated once per combination of types.</summary>
    static class Key<T1> { public static readonly List<Type> Types = [typeof(T1)]; }
    static class Key<T1, T2> { public static readonly List<Type> Types = [typeof(T1), typeof(T2)]; }
    static class Key<T1, T2, T3> { public static readonly List<Type> Types = [typeof(T1), typeof(T2), typeof(T3)]; }

    readonly Dictionary<int, GoEntity> entiMap = [];
    readonly Query all = new([]);   // asks for no components, so it finds every entity
    readonly List<Query> collection;
    readonly List<SystemBase> singletonSystems = [];
    readonly List<ISystemOnUpdate> updateSystems = [];
    long destructionsSeen;

    public Ring() => collection = [all];

    public int index { get; internal set; }

    /// <summary>The ring of the current scene.</summary>
    public static Ring Get => World.Get.Ring0;
    public static Ring Instance => Get;

    /// <summary>Registers an object under its own id. Creates an empty object if none is given.</summary>
    public GoEntity? AddGoEntity(SceneObject? item = null)
    {
        item ??= new SceneObject();
        return AddGoEntity(item, item.Id);
    }

    /// <summary>If the id is already in use, destroys the object and returns null.</summary>
    public GoEntity? AddGoEntity(SceneObject item, int id)
    {
        RemoveDestroyed();
        if (entiMap.ContainsKey(id))
        {
            Log.Warn($"EntityID Already Exist : {item.Name} ==> {id}");
            item.Destroy();
            return null;
        }
        var entity = item.Add<GoEntity>(e => e.Init(this, id));
        entiMap[id] = entity;
        foreach (var query in collection)
            if (GetComponents(entity, query.Types)) query.Found.Add(entity);
        return entity;
    }

    public static GoEntity? GetGoEntity(SceneObject item) => item.Get<GoEntity>();

    public GoEntity? GetGoEntity(int id)
    {
        RemoveDestroyed();
        return entiMap.GetValueOrDefault(id);
    }

    public GoEntity? GetEntity(int id) => GetGoEntity(id);

    public GoEntity[] GetGoEntities()
    {
        RemoveDestroyed();
        return [.. all.Found];
    }

    /// <summary>All entities that have every one of the types. The result is the cached list itself; do not modify it.</summary>
    public List<GoEntity> GetGoEntities(List<Type> types)
    {
        RemoveDestroyed();
        foreach (var known in collection)
            if (compareTypes(known.Types, types)) return known.Found;
        var query = new Query(types);
        foreach (var entity in all.Found)   // not FindAll: its delegate would be allocated in each call
            if (GetComponents(entity, types)) query.Found.Add(entity);
        collection.Add(query);
        return query.Found;
    }

    /// <inheritdoc cref="GetGoEntities(List{Type})"/>
    public List<GoEntity> GetGoEntities<T>() where T : Component => GetGoEntities(Key<T>.Types);

    /// <inheritdoc cref="GetGoEntities(List{Type})"/>
    public List<GoEntity> GetGoEntities(Type type) => GetGoEntities([type]);

    /// <summary>Returns a copy, for callers that add or remove entities while iterating.</summary>
    public GoEntity[] GetGoEntityList<T>() where T : Component => [.. GetGoEntities<T>()];

    /// <summary>The component of every entity that has one, in query order.</summary>
    public List<T> GetGoEntityComs<T>() where T : Component => GetGoEntities<T>().ConvertAll(static entity => entity.Get<T>()!);

    public GoEntity? GetGoEntity<T>() where T : Component => GetGoEntities<T>().FirstOrDefault();

    /// <summary>The component of the first entity that has one.</summary>
    public T? GetGoEntityCom<T>() where T : Component => GetGoEntity<T>()?.Get<T>();

    public T? GetSingleton<T>() where T : Component => GetGoEntityCom<T>();

    /// <summary>Visits every entity that has the types. The visitor must not add or remove entities; do that afterwards.</summary>
    public void Execute<T>(Action<T> visit) where T : Component
    {
        foreach (var entity in GetGoEntities(Key<T>.Types))
            if (entity.Alive() && entity.Get<T>() is { } component) visit(component);
    }

    /// <inheritdoc cref="Execute{T}"/>
    public void Execute<T1, T2>(Action<T1, T2> visit) where T1 : Component where T2 : Component
    {
        foreach (var entity in GetGoEntities(Key<T1, T2>.Types))
            if (entity.Alive() && entity.Get<T1>() is { } first && entity.Get<T2>() is { } second) visit(first, second);
    }

    /// <inheritdoc cref="Execute{T}"/>
    public void Execute<T1, T2, T3>(Action<T1, T2, T3> visit) where T1 : Component where T2 : Component where T3 : Component
    {
        foreach (var entity in GetGoEntities(Key<T1, T2, T3>.Types))
            if (entity.Alive() && entity.Get<T1>() is { } first && entity.Get<T2>() is { } second && entity.Get<T3>() is { } third)
                visit(first, second, third);
    }

    /// <summary>Returns the existing component or adds one. Cached queries miss components that are added in any other way.</summary>
    public T AddGoComponent<T>(GoEntity entity) where T : Component, new()
    {
        if (entity.Get<T>() is { } present) return present;
        var added = entity.Add<T>();
        foreach (var query in collection)
            if (query.Types.Contains(typeof(T)) && GetComponents(entity, query.Types)) query.Found.Add(entity);
        return added;
    }

    public void AddGoComponent<T>(SceneObject item) where T : Component, new()
    {
        if (GetGoEntity(item) is { } entity) AddGoComponent<T>(entity);
        else Log.Warn($"Cant Add {typeof(T).Name} To A WorldObject Without Become A GoEntity !!!");
    }

    /// <summary>Safe to call while the entities with that component are being visited.</summary>
    public void RemoveComponent<T>(GoEntity entity) where T : Component
    {
        entity.Get<T>()?.DestroyNow();
        foreach (var query in collection)
            if (query.Types.Contains(typeof(T))) query.Found = query.Found.FindAll(e => e != entity);
    }

    /// <summary>Removes the component from every entity after visiting it. Returns false if no entity has one.</summary>
    public bool FindAndRemoveComponent<T>(Action<T>? visit = null) where T : Component
    {
        var entities = GetGoEntities<T>();
        if (entities.Count == 0) return false;
        foreach (var entity in entities)
        {
            if (visit != null && entity.Get<T>() is { } component) visit(component);
            RemoveComponent<T>(entity);
        }
        return true;
    }

    /// <summary>Does not keep the order: the last entity moves into the freed position.</summary>
    public void RemoveGoEntity(GoEntity entity, bool destroy)
    {
        foreach (var query in collection) Remove(query.Found, entity);
        if (entiMap.GetValueOrDefault(entity.id) == entity) entiMap.Remove(entity.id);
        entity.Release();
        if (destroy) entity.Object.Destroy();
        EngineChangeCom.Get.Report();   // a constraint, for example, removes itself some time after the command that emptied it
    }

    public void RemoveGoEntity(int id, bool destroy)
    {
        if (GetGoEntity(id) is { } entity) RemoveGoEntity(entity, destroy);
    }

    /// <summary>Lists the entities with these ids in the given order. All others follow.</summary>
    internal void Arrange(IReadOnlyList<int> ids)
    {
        var positions = new Dictionary<int, int>();
        for (var i = 0; i < ids.Count; i++) positions[ids[i]] = i;
        foreach (var query in collection)
            query.Found = [.. query.Found.OrderBy(entity => positions.GetValueOrDefault(entity.id, int.MaxValue))];
    }

    /// <summary>Adds a system that is updated every frame. Returns null if it is a singleton and already exists.</summary>
    public T? AddSystem<T>(bool isSingleton) where T : SystemBase, new()
    {
        if (isSingleton && CheckSingletonSystem(typeof(T))) return null;
        var system = new T();
        if (system is not ISystemOnUpdate update) return system;
        updateSystems.Add(update);
        if (isSingleton) singletonSystems.Add(system);
        return system;
    }

    public bool CheckSingletonSystem(Type type) => singletonSystems.Exists(s => s.GetType() == type);

    void IUpdate.Update(in Tick frame)
    {
        for (var i = 0; i < updateSystems.Count; i++) updateSystems[i].OnUpdate();
    }

    internal void DestroyEntities()
    {
        foreach (var entity in all.Found)
        {
            entity.Release();
            entity.Object.Destroy();
        }
        Clear();
    }

    // Every entity refers to its ring, so a reference to one of a replaced scene would keep all others in memory.
    protected override void Destroyed() => Clear();

    void Clear()
    {
        entiMap.Clear();
        foreach (var query in collection) query.Found = [];
    }

    // Polled, because an object that was never active is destroyed without any callback.
    void RemoveDestroyed()
    {
        if (destructionsSeen == SceneObject.Destructions) return;
        destructionsSeen = SceneObject.Destructions;
        if (all.Found.TrueForAll(static e => e.Alive())) return;
        foreach (var entity in all.Found)
            if (!entity.Alive()) entiMap.Remove(entity.id);
        // New lists, so that an iteration in progress can finish on the old one.
        foreach (var query in collection) query.Found = query.Found.FindAll(static e => e.Alive());
    }

    /// <summary>Whether the entity has a component of every type.</summary>
    public static bool GetComponents(GoEntity entity, List<Type> types)
    {
        foreach (var type in types)
            if (entity.Object.Get(type) == null) return false;
        return true;
    }

    /// <summary>Fills in the entity's component of each type. Returns false at the first missing one.</summary>
    public static bool GetGoComponents(GoEntity entity, List<Type> types, IList<Component> components)
    {
        for (var i = 0; i < types.Count; i++)
        {
            if (entity.Object.Get(types[i]) is not { } component) return false;
            components[i] = component;
        }
        return true;
    }

    /// <summary>Whether both lists hold the same types, in any order.</summary>
    public static bool compareTypes(List<Type> a, List<Type> b)
    {
        // A loop, not TrueForAll: queries run in every frame, and a delegate would allocate.
        foreach (var type in b)
            if (!a.Contains(type)) return false;
        return a.Count == b.Count;
    }

    public static void DumpTypes(List<Type> types) => Log.Info(string.Concat(types.Select(static type => type.Name + " | ")));

    /// <summary>Logs the first of the types for which a system found no component on the entity.</summary>
    public static void PrintSysFailedMatchedEntity(string system, GoEntity entity, List<Type> types, IList<Component?> results)
    {
        var missing = results.IndexOf(null);
        if (missing >= 0 && missing < types.Count)
            Log.Info($"**{system}** Cant Matched : {entity.Object.Name} Missing ==> {types[missing]}");
    }

    static void Remove(List<GoEntity> entities, GoEntity entity)
    {
        var at = entities.IndexOf(entity);
        if (at < 0) return;
        entities[at] = entities[^1];
        entities.RemoveAt(entities.Count - 1);
    }
}
