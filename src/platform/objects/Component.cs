namespace Tovix.Platform;

/// <summary>A part of a scene object. Ask <see cref="Life.Alive(Component?)"/> before using one that may be gone.</summary>
public abstract class Component
{
    static int lastId;
    bool switchedOn = true;
    bool created;
    Stack<IDisposable>? owned;

    /// <summary>Negative and never used again; also the order of creation, newest lowest.</summary>
    public int Id { get; } = --lastId;

    public SceneObject Object { get; internal set; } = null!;
    public Transform Transform => Object.Transform;

    /// <summary>The component's own switch; <see cref="IsOn"/> tells whether it acts.</summary>
    [Template]
    public bool Enabled
    {
        get => switchedOn;
        set
        {
            if (switchedOn == value) return;
            switchedOn = value;
            if (Object != null) Refresh();
        }
    }

    /// <summary>Created, switched on, and active with all its ancestors.</summary>
    public bool IsOn { get; private set; }

    internal bool Gone { get; private set; }
    internal bool Doomed { get; private set; }
    internal bool HasStarted { get; private set; }

    /// <summary>Inside the call that adds the component when its object is active, otherwise at the first activation.</summary>
    protected virtual void Created() { }
    /// <summary>Once, before the first update.</summary>
    protected virtual void Started() { }
    protected virtual void TurnedOn() { }
    protected virtual void TurnedOff() { }
    /// <summary>Parent first, children still whole.</summary>
    protected virtual void Destroyed() { }

    public T? Get<T>() where T : class => Object.Get<T>();
    public T Add<T>(Action<T>? set = null) where T : Component, new() => Object.Add(set);

    /// <summary>
    /// Ties a resource or a subscription to this component. Owned parts are disposed in reverse order, right after
    /// <see cref="Destroyed"/>: <c>target = Own(new RenderTarget(size));</c>
    /// </summary>
    public T Own<T>(T part) where T : IDisposable
    {
        if (Gone) part.Dispose();
        else (owned ??= []).Push(part);
        return part;
    }

    /// <summary>Runs a routine until it ends, is stopped, or this component is destroyed or its object inactive.</summary>
    public Routine Start(IEnumerator<Wait> steps) => Routines.Start(this, steps);
    public void StopAll() => Routines.StopAll(this);

    /// <summary>Gone for searches and events at once; <see cref="Destroyed"/> follows in this frame's sweep.</summary>
    public void Destroy()
    {
        if (Gone || Doomed) return;
        Doomed = true;
        Refresh();
        Loop.Doom(this);
    }

    public void DestroyNow()
    {
        if (Gone) return;
        Doomed = true;
        Refresh();
        Bury();
        Object.Forget(this);
    }

    internal void Refresh()
    {
        if (!created && MayAct)
        {
            created = true;
            Guard.Run(this, this, static c => c.Created());
        }
        var on = created && switchedOn && MayAct;   // asked anew: Created may have changed it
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

    bool MayAct => Object.ActiveInScene && !Doomed && !Gone;

    internal void RunStarted()
    {
        if (HasStarted) return;
        HasStarted = true;
        Guard.Run(this, this, static c => c.Started());
    }

    internal void Bury()
    {
        if (Gone) return;
        Gone = true;
        if (created) Guard.Run(this, this, static c => c.Destroyed());
        while (owned != null && owned.TryPop(out var part)) Guard.Run(this, part, static p => p.Dispose());
        Routines.StopAll(this);
    }

    public override string ToString() => $"{GetType().Name} of {Object?.Name}";
}
