namespace RuruzAdi;

/// <summary>
/// An event key that buttons post with a value and a parameter. The event bus carries the parameter as an object; this class gives
/// it a type, so that the compiler checks that a button and its handler agree.
/// </summary>
public abstract class MenuKey<TValue, TParameter>
{
    /// <summary>Listens until the result is disposed. The listener is not called for parameters of another type.</summary>
    public abstract IDisposable AddListener(Action<TValue, TParameter> listener);

    private protected static IDisposable AddListener<TPosted>(EventKey<TPosted, object> key, Action<TPosted, TParameter> listener) =>
        EventManager.AddEventListener(key, (value, parameter) =>
        {
            if (parameter is TParameter typed) listener(value, typed);
        });
}
