using System.Runtime.CompilerServices;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>
/// A key of the event bus. Its type arguments are the event's argument types, so a listener or a post of the wrong shape does
/// not compile. Declare it once, as a static field:
/// <c>public static readonly EventKey&lt;bool&gt; SHOW_GRID = new();</c>
/// The name defaults to the field's name and is only for the log: two key objects are two events, whatever their names.
/// </summary>
public abstract class EventKeyBase(string name) : ListenerList($"A listener of {name}")
{
    public string Name => name;

    private protected override void OnRemoved() => EventManager.getInstance().OnListenerRemoved(this);

    public override string ToString() => name;
}

/// <inheritdoc/>
public abstract class EventKeyBase<TListener>(string name) : EventKeyBase(name) where TListener : Delegate
{
    internal IDisposable Add(TListener handler, Component? owner)
    {
        EventManager.getInstance().OnListenerAdding(this);
        return Add(handler, handler, owner);
    }

    internal void Call<TArgs>(TArgs args, Action<TListener, TArgs> invoke) => Call<TListener, TArgs>(args, invoke);
}

/// <inheritdoc/>
public sealed class EventKey([CallerMemberName] string name = "") : EventKeyBase<Action>(name);

/// <inheritdoc/>
public sealed class EventKey<T>([CallerMemberName] string name = "") : EventKeyBase<Action<T>>(name), IWidgetKey
{
    void IWidgetKey.Post<TValue>(TValue value, object? parameter)
    {
        if (value is not T typedValue || parameter != null) throw EventException.Mismatch(this);
        EventManager.Post(this, typedValue);
    }
}

/// <inheritdoc/>
public sealed class EventKey<T1, T2>([CallerMemberName] string name = "") : EventKeyBase<Action<T1, T2>>(name), IWidgetKey
{
    void IWidgetKey.Post<TValue>(TValue value, object? parameter)
    {
        if (value is not T1 typedValue || parameter is not T2 typedParameter) throw EventException.Mismatch(this);
        EventManager.Post(this, typedValue, typedParameter);
    }
}

/// <inheritdoc/>
public sealed class EventKey<T1, T2, T3>([CallerMemberName] string name = "") : EventKeyBase<Action<T1, T2, T3>>(name);

/// <inheritdoc/>
public sealed class EventKey<T1, T2, T3, T4>([CallerMemberName] string name = "") : EventKeyBase<Action<T1, T2, T3, T4>>(name);
