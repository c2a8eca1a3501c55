namespace RuruzAdi;

/// <summary>
/// A key that a widget can post: it takes the widget's value (bool for clicks, int for value buttons, string for text) and
/// optionally a parameter of any type. A widget's kind is data, so these types can only be checked when it posts.
/// </summary>
public interface IWidgetKey
{
    string Name { get; }

    /// <summary>Posts the value alone if the parameter is null. Throws <see cref="EventException"/> if the key takes other types.</summary>
    void Post<TValue>(TValue value, object? parameter);
}

public sealed class EventException(string message, Exception? inner = null) : Exception(message, inner)
{
    internal static EventException Mismatch(IWidgetKey key) => new($"TriggerEvent {key.Name} error: types of parameters are not match.");
}
