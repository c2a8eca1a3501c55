namespace Tovix.Platform;

/// <summary>A part of a scene object. Check <see cref="Life.Alive(Component?)"/> before using one that may be destroyed.</summary>
public abstract class Component
{
    static int lastId;
    bool enabled = true;
    bool created;
    Stack<IDisposable>? owned;

    /// <summary>Negative and never reused. Newer components have lower ids.</summary>
    public int Id { get; } = --lastId;

    public SceneObject Object { get; internal set; } = null!;
    public Transform Transform => Object.Transform;

    /// <summary>The component's own enabled flag. <see cref="IsOn"/> tells whether it actually runs.</summary>
    [Template]
    public bool Enabled
    {
        get => enabled;
        set
        {
            if (enabled == value) return;
            enabled = value;
            if (Object != null) Refresh();
        }
    }

    /// <summary>True if it is created and enabled, and its object is active in the hierarchy.</summary>
    public bool IsOn { get; private set; }

    internal bool IsDestroyed { get; private set; }
    internal bool IsMarkedForDestroy { get; private set; }
    internal bool HasStarted { get; private set; }

    /// <summary>Called when the component is added to an active object, otherwise at the object's first activation.</summary>
    protected virtual void Created() { }
    /// <summary>Called once, before the first update.</summary>
    protected virtual void Started() { }
    protected virtual void TurnedOn() { }
    protected virtual void TurnedOff() { }
    /// <summary>Called on parents first, while their children still exist.</summary>
    protected virtual void Destroyed() { }

    public T? Get<T>() where T : class => Object.Get<T>();
    public T Add<T>(Action<T>? set = null) where T : Component, new() => Object.Add(set);

    /// <summary>
    /// Ties a resource or a subscription to this component. Owned parts are disposed in reverse order, right after
    /// <see cref="Destroyed"/>: <c>target = Own(new RenderTarget(size));</c>
    /// </summary>
    public T Own<T>(T part) where T : IDisposable
    {
        if (IsDestroyed) part.Dispose();
        else (owned ??= []).Push(part);
        return part;
    }

    /// <summary>Runs a routine until it ends or is stopped, this component is destroyed, or its object is deactivated.</summary>
    public Routine Start(IEnumerator<Wait> steps) => Routines.Start(this, steps);
    public void StopAll() => Routines.StopAll(this);

    /// <summary>Hides it from lookups and events at once; <see cref="Destroyed"/> is called later in this frame.</summary>
    public void Destroy()
    {
        if (IsDestroyed || IsMarkedForDestroy) return;
        IsMarkedForDestroy = true;
        Refresh();
        Loop.ScheduleDestroy(this);
    }

    public void DestroyNow()
    {
        if (IsDestroyed) return;
        IsMarkedForDestroy = true;
        Refresh();
        FinishDestroy();
        Object.RemoveComponent(this);
    }

    internal void Refresh()
    {
        if (!created && CanRun)
        {
            created = true;
            Guard.Run(this, this, static c => c.Created());
        }
        var on = created && enabled && CanRun;   // evaluated again, because Created may have changed it
        if (on == IsOn) return;
        IsOn = on;
        if (on)
        {
            Loop.Enter(this);
            Guard.Run(this, this, static c => c.TurnedOn());
        }
        else
        {
            Loop.Leave(this);
            Guard.Run(this, this, static c => c.TurnedOff());
        }
    }

    bool CanRun => Object.ActiveInScene && !IsMarkedForDestroy && !IsDestroyed;

    internal void RunStarted()
    {
        if (HasStarted) return;
        HasStarted = true;
        Guard.Run(this, this, static c => c.Started());
    }

    internal void FinishDestroy()
    {
        if (IsDestroyed) return;
        IsDestroyed = true;
        if (created) Guard.Run(this, this, static c => c.Destroyed());
        while (owned != null && owned.TryPop(out var part)) Guard.Run(this, part, static p => p.Dispose());
        Routines.StopAll(this);
    }

    public override string ToString() => $"{GetType().Name} of {Object?.Name}";
}
