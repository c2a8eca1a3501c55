namespace RuruzAdi;

/// <summary>The key of value buttons. Handlers receive an integer from 0 to 100.</summary>
public sealed class ValueKey<T>(string name) : MenuKey<int, T>
{
    public EventKey<int, object> Event { get; } = new(name);

    public override IDisposable AddListener(Action<int, T> listener) => AddListener(Event, listener);
}
