namespace Zarn;

/// <summary>Hands out copies of one object and takes them back. A copy is free while it is inactive.</summary>
public sealed class ObjectPool(SceneObject sourceObject, ObjectPool.GrowMode growMode)
{
    public enum GrowMode { None, Increment, ByAmount }

    readonly List<SceneObject> copies = [];
    Transform? parent;

    /// <summary>Starts with a number of free copies.</summary>
    public ObjectPool(SceneObject sourceObject, int numCopies, GrowMode growMode) : this(sourceObject, growMode) => Create(numCopies);

    public GrowMode PoolGrowMode { get; set; } = growMode;
    public int GrowAmount { get; set => field = Math.Max(value, 1); } = 50;

    /// <summary>Activates a free copy. Returns null if there is none and the pool may not grow.</summary>
    public SceneObject? GetPooledObject()
    {
        if (!copies.Exists(IsFree)) Grow();
        if (copies.Find(IsFree) is not { } copy) return null;
        copy.Active = true;
        if (parent.Alive()) copy.Transform.SetParent(parent, keepWorld: false);
        return copy;
    }

    public void MarkAsUnused(SceneObject? copy) => copy?.Active = false;
    public void MarkAllAsUnused() => copies.ForEach(MarkAsUnused);

    /// <summary>Copies that are in use keep their parent until they are handed out again.</summary>
    public void SetPooledObjectsParent(Transform? newParent)
    {
        parent = newParent;
        foreach (var copy in copies.FindAll(IsFree)) copy.Transform.SetParent(parent, keepWorld: false);
    }

    public void Grow() => Create(PoolGrowMode switch { GrowMode.Increment => 1, GrowMode.ByAmount => GrowAmount, _ => 0 });

    public SceneObject CreatePooledObject()
    {
        var copy = sourceObject.Copy(parent.Alive() ? parent : null);
        copy.Active = false;
        copies.Add(copy);
        return copy;
    }

    static bool IsFree(SceneObject copy) => copy.Alive() && !copy.Active;

    void Create(int count)
    {
        for (var i = 0; i < count; i++) CreatePooledObject();
    }
}
