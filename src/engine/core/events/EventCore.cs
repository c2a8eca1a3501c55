namespace RuruzAdi;

/// <summary>Keeps track of the keys that have listeners. Posting does not need it, because each key holds its own listeners.</summary>
public sealed class EventCore
{
    readonly HashSet<EventKeyBase> m_theRouter = [];
    readonly HashSet<EventKeyBase> m_permanentEvents = [];

    public IReadOnlySet<EventKeyBase> TheRouter => m_theRouter;

    public bool ContainsEvent(EventKeyBase key) => m_theRouter.Contains(key);

    /// <summary>Exempts the key from <see cref="Cleanup"/>.</summary>
    public void MarkAsPermanent(EventKeyBase key) => m_permanentEvents.Add(key);

    /// <summary>Removes the listeners of all keys that are not permanent.</summary>
    public void Cleanup()
    {
        foreach (var key in m_theRouter.Except(m_permanentEvents).ToArray()) key.RemoveAll();
    }

    internal void OnListenerAdding(EventKeyBase key) => m_theRouter.Add(key);

    internal void OnListenerRemoved(EventKeyBase key)
    {
        if (!key.HasListeners) m_theRouter.Remove(key);
    }
}
