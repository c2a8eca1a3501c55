namespace Tovix.Platform;

/// <summary>Calls listeners one by one over a copy of their list: one that fails or leaves does not silence the rest.</summary>
static class Listeners
{
    public static void Call(Action? listeners)
    {
        foreach (var listener in Delegate.EnumerateInvocationList(listeners))
            try { listener(); }
            catch (Exception e) { Failed(listener, e); }
    }

    public static void Call<T>(Action<T>? listeners, T value)
    {
        foreach (var listener in Delegate.EnumerateInvocationList(listeners))
            try { listener(value); }
            catch (Exception e) { Failed(listener, e); }
    }

    static void Failed(Delegate listener, Exception e) =>
        Log.Error($"A listener of the interface failed: {listener.Method.DeclaringType?.Name}.{listener.Method.Name}", e);
}
