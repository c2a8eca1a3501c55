using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The listeners of one event key or one command, in registration order.</summary>
/// <param name="name">Identifies the list in the log when a listener throws.</param>
/// <param name="removeAtOnce">Whether a listener that is removed during a call is skipped by that same call.</param>
sealed class ListenerList<TListener>(string name, bool removeAtOnce = false)
{
    sealed class Registration(ListenerList<TListener> list, TListener listener, Delegate callback, Component? owner) : IDisposable
    {
        public TListener Listener => listener;
        public Delegate Callback => callback;
        public bool IsRemoved { get; private set; }

        // A destroyed component disposes its subscriptions only at the end of the frame, but must stop listening at once.
        public bool IsOwnerAlive => owner == null || owner.Alive();

        public void Dispose()
        {
            IsRemoved = true;
            list.registrations = Array.FindAll(list.registrations, static r => !r.IsRemoved);
            list.Removed?.Invoke();
        }
    }

    // Copy on write: a call in progress keeps iterating the array it started with.
    Registration[] registrations = [];

    /// <summary>Called after a listener has been removed.</summary>
    public Action? Removed { get; init; }

    public bool IsEmpty => !Array.Exists(registrations, static r => r.IsOwnerAlive);

    /// <summary>
    /// <paramref name="callback"/> identifies the listener for removal. Without an explicit owner, a callback that is a method
    /// of a component is owned by that component.
    /// </summary>
    public IDisposable Add(TListener listener, Delegate callback, Component? owner)
    {
        var registration = new Registration(this, listener, callback, owner ?? callback.Target as Component);
        registrations = [.. registrations.Where(static r => r.IsOwnerAlive), registration];
        return owner?.Own(registration) ?? registration;
    }

    /// <summary>Removes the latest registration of the callback. Returns false if there is none.</summary>
    public bool RemoveLast(Delegate callback)
    {
        var registration = Array.FindLast(registrations, r => r.Callback.Equals(callback));
        registration?.Dispose();
        return registration != null;
    }

    public void Clear()
    {
        foreach (var registration in registrations) registration.Dispose();
    }

    public void Call<TArgs>(TArgs args, Action<TListener, TArgs> invoke)
    {
        foreach (var registration in registrations)
            if (registration.IsOwnerAlive && !(removeAtOnce && registration.IsRemoved))
                Guard.Run(name, (invoke, registration.Listener, args), static s => s.invoke(s.Listener, s.args));
    }
}
