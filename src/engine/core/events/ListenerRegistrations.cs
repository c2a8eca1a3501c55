using Tovix.Platform;

namespace RuruzAdi;

/// <summary>
/// The part of a <see cref="ListenerList{TListener}"/> that does not depend on the listeners' type. There are a hundred such types, and the
/// runtime takes a tenth of a millisecond to prepare generic code for each.
/// </summary>
abstract class ListenerRegistrations
{
    private protected sealed class Registration(ListenerRegistrations list, Delegate listener, Delegate callback, Component? owner)
        : IDisposable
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
            list.Removed?.Invoke();
        }
    }

    // Copy on write: a call in progress keeps iterating the array it started with.
    private protected Registration[] registrations = [];

    /// <summary>Called after a listener has been removed.</summary>
    public Action? Removed { get; init; }

    public bool IsEmpty => !Array.Exists(registrations, static r => r.IsOwnerAlive);

    /// <summary>
    /// <paramref name="callback"/> identifies the listener for removal. Without an explicit owner, a callback that is a method
    /// of a component is owned by that component.
    /// </summary>
    private protected IDisposable Add(Delegate listener, Delegate callback, Component? owner)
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
}
