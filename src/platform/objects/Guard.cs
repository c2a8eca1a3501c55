namespace Tovix.Platform;

/// <summary>
/// Calls callbacks so that an exception in one is logged and does not reach the caller or the callbacks after it.
/// State is passed explicitly so that callers can use static lambdas, which do not allocate.
/// </summary>
public static class Guard
{
    /// <summary>Returns false if the callback threw. The log line is "<paramref name="subject"/> failed".</summary>
    public static bool Run<TState>(object? subject, TState state, Action<TState> callback)
    {
        try
        {
            callback(state);
            return true;
        }
        catch (Exception e)
        {
            Log.Error($"{subject} failed", e);
            return false;
        }
    }

    /// <summary>Raises an event, guarding each of its listeners separately.</summary>
    public static void Raise(Action? listeners) => Raise(listeners, 0, static (listener, _) => listener());

    /// <inheritdoc cref="Raise(Action?)"/>
    public static void Raise<T>(Action<T>? listeners, T argument) => Raise(listeners, argument, static (listener, a) => listener(a));

    /// <summary>Raises an event of any delegate type; <paramref name="invoke"/> passes the arguments to one listener.</summary>
    public static void Raise<TListener, TArgs>(TListener? listeners, TArgs args, Action<TListener, TArgs> invoke)
        where TListener : Delegate
    {
        foreach (var listener in Delegate.EnumerateInvocationList(listeners))
            Run(listener.Target ?? listener, (invoke, listener, args), static s => s.invoke(s.listener, s.args));
    }
}
