using Tovix.Platform;

namespace VuVOD;

/// <summary>
/// The entities of a scene. Asking for all that carry certain components is kept up to date after the first time,
/// so that the many visits of every camera, light or actor cost no search.
/// </summary>
public sealed class Ring : Component, IUpdate
{
    sealed class Query(List<Type> types)
    {
        public readonly List<Type> Types = types;
        public List<GoEntity> Found = [];
    }

    /// <summary>The types of a query, made once for each combination that the program asks for.</summary>
    static class Key<T1> { public static readonly List<Type> Types = [typeof(T1)]; }
    static class Key<T1, T2> { public static readonly List<Type> Types = [typeof(T1), typeof(T2)]; }
    static class Key<T1, T2, T3> { public static readonly List<Type> Types = [typeof(T1), typeof(T2), typeof(T3)]; }

    readonly Dictionary<int, GoEntity> entiMap = [];
    readonly List<Query> collection = [];
    readonly List<SystemBase> singletonSystems = [];
    readonly List<ISystemOnUpdate> updateSystems = [];
    List<GoEntity> list = [];
    long destructionsSeen;

    public int index { get; internal set; }

    /// <summary>The ring of the present scene.</summary>
    public static Ring Get => World.Get.Ring0;
    public static Ring Instance => Get;

    /// <summary>An entity under the object's own id; a new empty object when none is given.</summary>
    public GoEntity? AddGoEntity(SceneObject? item = null)
    {
        item ??= new SceneObject();
        return AddGoEntity(item, item.Id);
    }

    /// <summary>Null when the number is taken; the object is destroyed then.</summary>
    public GoEntity? AddGoEntity(SceneObject item, int id)
    {
        ForgetDestroyed();
        if (entiMap.ContainsKey(id))
        {
            Log.Warn($"EntityID Already Exist : {item.Name} ==> {id}");
            item.Destroy();
            return null;
        }
        var entity = item.Add<GoEntity>(e => e.Init(this, id));
        entiMap[id] = entity;
        list.Add(entity);
        foreach (var query in collection)
            if (HasAll(entity, query.Types)) query.Found.Add(entity);
        return entity;
    }

    public static GoEntity? GetGoEntity(SceneObject item) => item.Get<GoEntity>();

    public GoEntity? GetGoEntity(int id)
    {
        ForgetDestroyed();
        return entiMap.GetValueOrDefault(id);
    }

    public GoEntity[] GetGoEntities()
    {
        ForgetDestroyed();
        return [.. list];
    }

    /// <summary>All entities that carry every one of the types. This is the kept list itself: read it only.</summary>
    public List<GoEntity> GetGoEntities(List<Type> types)
    {
        ForgetDestroyed();
        foreach (var known in collection)
            if (known.Types.Count == types.Count && types.TrueForAll(known.Types.Contains)) return known.Found;
        var query = new Query(types);
        foreach (var entity in list)
            if (HasAll(entity, types)) query.Found.Add(entity);
        collection.Add(query);
        return query.Found;
    }

    /// <inheritdoc cref="GetGoEntities(List{Type})"/>
    public List<GoEntity> GetGoEntities<T>() where T : Component => GetGoEntities(Key<T>.Types);

    /// <summary>A copy, for callers that add or remove entities meanwhile.</summary>
    public GoEntity[] GetGoEntityList<T>() where T : Component => [.. GetGoEntities<T>()];

    public GoEntity? GetGoEntity<T>() where T : Component => GetGoEntities<T>().FirstOrDefault();

    /// <summary>The component of the first entity that has one.</summary>
    public T? GetGoEntityCom<T>() where T : Component => GetGoEntity<T>()?.Get<T>();

    public T? GetSingleton<T>() where T : Component => GetGoEntityCom<T>();

    /// <summary>Visits every entity that carries the types. Collect first what is to be added or removed, and do it afterwards.</summary>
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

    /// <summary>The component that is there, or a new one. Added in any other way it stays unknown to queries already asked.</summary>
    public T AddGoComponent<T>(GoEntity entity) where T : Component, new()
    {
        if (entity.Get<T>() is { } present) return present;
        var added = entity.Add<T>();
        foreach (var query in collection)
            if (query.Types.Contains(typeof(T)) && HasAll(entity, query.Types)) query.Found.Add(entity);
        return added;
    }

    public void AddGoComponent<T>(SceneObject item) where T : Component, new()
    {
        if (GetGoEntity(item) is { } entity) AddGoComponent<T>(entity);
        else Log.Warn($"Cant Add {typeof(T).Name} To A WorldObject Without Become A GoEntity !!!");
    }

    /// <summary>Safe while the entities with that component are being visited.</summary>
    public void RemoveComponent<T>(GoEntity entity) where T : Component
    {
        entity.Get<T>()?.DestroyNow();
        foreach (var query in collection)
            if (query.Types.Contains(typeof(T))) query.Found = query.Found.FindAll(e => e != entity);
    }

    /// <summary>Takes the component from every entity, after handing it to <paramref name="visit"/>; false when there is none.</summary>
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

    /// <summary>The last entry takes the place of the one that goes.</summary>
    public void RemoveGoEntity(GoEntity entity, bool destroy)
    {
        foreach (var query in collection) Remove(query.Found, entity);
        Remove(list, entity);
        if (entiMap.GetValueOrDefault(entity.id) == entity) entiMap.Remove(entity.id);
        entity.Release();
        if (destroy) entity.Object.Destroy();
    }

    public void RemoveGoEntity(int id, bool destroy)
    {
        if (GetGoEntity(id) is { } entity) RemoveGoEntity(entity, destroy);
    }

    /// <summary>Runs a system of that type in every frame; null when it is to be the only one and there is one.</summary>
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
        foreach (var entity in list)
        {
            entity.Release();
            entity.Object.Destroy();
        }
        list.Clear();
        entiMap.Clear();
        collection.Clear();
    }

    // Objects may be destroyed by anyone, also while inactive or with an ancestor, when no callback would tell.
    void ForgetDestroyed()
    {
        if (destructionsSeen == SceneObject.Destructions) return;
        destructionsSeen = SceneObject.Destructions;
        if (list.TrueForAll(static e => e.Alive())) return;
        foreach (var entity in list)
            if (!entity.Alive()) entiMap.Remove(entity.id);
        // New lists, so that a visit under way goes on over the old one.
        list = list.FindAll(static e => e.Alive());
        foreach (var query in collection) query.Found = query.Found.FindAll(static e => e.Alive());
    }

    static bool HasAll(GoEntity entity, List<Type> types)
    {
        foreach (var type in types)
            if (entity.Object.Get(type) == null) return false;
        return true;
    }

    static void Remove(List<GoEntity> entities, GoEntity entity)
    {
        var at = entities.IndexOf(entity);
        if (at < 0) return;
        entities[at] = entities[^1];
        entities.RemoveAt(entities.Count - 1);
    }
}
