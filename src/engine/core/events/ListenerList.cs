using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The listeners of one event key or one command, in registration order.</summary>
/// <param name="name">Identifies the list in the log when a listener throws.</param>
/// <param name="removeAtOnce">Whether a listener that is removed during a call is skipped by that same call.</param>
sealed class ListenerList<TListener>(string name, bool removeAtOnce = false) : ListenerRegistrations where TListener : Delegate
{
    /// <inheritdoc cref="ListenerRegistrations.Add"/>
    public IDisposable Add(TListener listener, Delegate callback, Component? owner) => base.Add(listener, callback, owner);

    public void Call<TArgs>(TArgs args, Action<TListener, TArgs> invoke)
    {
        foreach (var registration in registrations)
            if (registration.IsOwnerAlive && !(removeAtOnce && registration.IsRemoved))
                Guard.Run(name, (invoke, listener: (TListener)registration.Listener, args), static s => s.invoke(s.listener, s.args));
    }
}
