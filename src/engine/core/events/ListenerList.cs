using Tovix.Platform;

namespace RuruzAdi;

/// <summary>
/// The listeners of one event key or one command, in registration order. It is not generic because there are a hundred types of listeners,
/// and the runtime takes a tenth of a millisecond to prepare generic code for each.
/// </summary>
/// <param name="subject">Identifies the listeners in the log when one throws.</param>
/// <param name="removesAtOnce">Whether a listener that is removed during a call is skipped by that same call.</param>
public class ListenerList(string subject, bool removesAtOnce = false)
{
    sealed class Registration(ListenerList list, Delegate listener, Delegate callback, Component? owner) : IDisposable
    {
        public Delegate Listener => listener;
        public Delegate Callback => callback;
        public bool IsRemoved { get; private set; }

        // A destroyed component disposes its subscriptions only at the end of the frame, but must stop listening at once.
        public bool IsOwnerAlive => owner == null || owner.Alive();

        public void Dispose()
        {
            IsRemoved = true;
            list.registrations = Array.FindAll(list.registrations, static r => !r.IsRemoved);
            list.OnRemoved();
        }
    }

    // Copy on write: a call in progress keeps iterating the array it started with.
    Registration[] registrations = [];

    public bool HasListeners => Array.Exists(registrations, static r => r.IsOwnerAlive);

    /// <summary>
    /// <paramref name="callback"/> identifies the listener for removal. Without an explicit owner, a callback that is a method
    /// of a component is owned by that component.
    /// </summary>
    internal IDisposable Add(Delegate listener, Delegate callback, Component? owner)
    {
        var registration = new Registration(this, listener, callback, owner ?? callback.Target as Component);
        registrations = [.. registrations.Where(static r => r.IsOwnerAlive), registration];
        return owner?.Own(registration) ?? registration;
    }

    /// <summary>Removes the latest registration of the callback. Returns false if there is none.</summary>
    internal bool RemoveLast(Delegate callback)
    {
        var registration = Array.FindLast(registrations, r => r.Callback.Equals(callback));
        registration?.Dispose();
        return registration != null;
    }

    internal void RemoveAll()
    {
        foreach (var registration in registrations) registration.Dispose();
    }

    /// <summary>Passes the arguments to all listeners, which must be of the type that <paramref name="invoke"/> takes.</summary>
    internal void Call<TListener, TArgs>(TArgs args, Action<TListener, TArgs> invoke) where TListener : Delegate
    {
        foreach (var registration in registrations)
            if (registration.IsOwnerAlive && !(removesAtOnce && registration.IsRemoved))
                Guard.Run(subject, (invoke, listener: (TListener)registration.Listener, args), static s => s.invoke(s.listener, s.args));
    }

    private protected virtual void OnRemoved() { }
}
