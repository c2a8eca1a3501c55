namespace RuruzAdi;

/// <summary>The key of text fields. Handlers receive the whole text after every change.</summary>
public sealed class TextKey<T>(string name) : MenuKey<string, T>
{
    public EventKey<string, object> Event { get; } = new(name);

    public override IDisposable AddListener(Action<string, T> listener) => AddListener(Event, listener);
}
