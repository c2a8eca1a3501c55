using Tovix.Platform;

namespace RuruzAdi;

/// <summary>
/// The interface's own channel: whoever posts a key calls its listeners at once, in the order in which they came.
/// A listener may take a base type of what is posted: (bool, object) hears (bool, string).
/// </summary>
public static class EventManager
{
    // Lists are replaced, never changed: a post goes on over the one it began with.
    static readonly Dictionary<string, Delegate[]> router = [];

    /// <summary>All listeners of a key take the same types; throws when this one does not.</summary>
    public static void AddEventListener(string eventType, Delegate handler)
    {
        var present = Living(eventType);
        if (present.Length > 0 && present[0].GetType() != handler.GetType())
            throw new EventException($"Try to add not correct event {eventType}. Current type is {present[0].GetType()}, adding type is {handler.GetType()}.");
        router[eventType] = [.. present, handler];
    }

    /// <summary>Takes the latest registration away; nothing happens when there is none. Throws when the key's listeners take other types.</summary>
    public static void RemoveEventListener(string eventType, Delegate handler)
    {
        var present = Living(eventType);
        if (present.Length > 0 && present[0].GetType() != handler.GetType())
            throw new EventException($"Remove listener {eventType}\" failed, Current type is {present[0].GetType()}, adding type is {handler.GetType()}.");
        var at = Array.LastIndexOf(present, handler);
        if (at < 0) return;
        if (present.Length == 1) router.Remove(eventType);
        else router[eventType] = [.. present[..at], .. present[(at + 1)..]];
    }

    public static void Post(string eventType) => Call<Action>(eventType, static call => call());

    public static void Post<T>(string eventType, T a)
    {
        Log.Info($"{eventType}    {a}");
        Call<Action<T>>(eventType, call => call(a));
    }

    public static void Post<T1, T2>(string eventType, T1 a, T2 b) => Call<Action<T1, T2>>(eventType, call => call(a, b));

    public static void Post<T1, T2, T3>(string eventType, T1 a, T2 b, T3 c) =>
        Call<Action<T1, T2, T3>>(eventType, call => call(a, b, c));

    public static void Post<T1, T2, T3, T4>(string eventType, T1 a, T2 b, T3 c, T4 d) =>
        Call<Action<T1, T2, T3, T4>>(eventType, call => call(a, b, c, d));

    /// <summary>For listeners that take one <see cref="EventParam"/>.</summary>
    public static void PostParam(string eventType, params List<object?> data) =>
        Call<Action<EventParam>>(eventType, call => call(new(data)));

    static void Call<T>(string eventType, Action<T> invoke) where T : Delegate
    {
        foreach (var listener in Living(eventType))
        {
            var call = listener as T ?? throw new EventException($"TriggerEvent {eventType} error: types of parameters are not match.");
            try { invoke(call); }
            catch (Exception e) { Log.Error($"A listener of {eventType} failed", e); }
        }
    }

    /// <summary>A line that the user sees; it fades unless told otherwise.</summary>
    public static void Tips(string message, bool isAnimated = true) => Post(UIEvent.SHOW_TIPS, message, isAnimated);

    /// <summary>Calls back at a pointer event of that object, in place of whoever was called before.</summary>
    public static void AddTrigger(TriggerKind kind, Component target, EventDelegate call)
    {
        switch (kind)
        {
            case TriggerKind.PointerExit: CustomPointerExitListener.Get(target.Object).onExit = call; break;
            case TriggerKind.PointerClick: CustomPointerListener.Get(target.Object).onClick = call; break;
            case TriggerKind.Drag: CustomDragListener.Get(target.Object).onDrag = call; break;
            case TriggerKind.Select: CustomSelectListener.Get(target.Object).onSelect = call; break;
            case TriggerKind.BeginDrag: CustomBeginDragListener.Get(target.Object).onBeginDrag = call; break;
            case TriggerKind.EndDrag: CustomEndDragListener.Get(target.Object).onEndDrag = call; break;
        }
    }

    /// <summary>For clicks and drags; the others stay until their object goes.</summary>
    public static void RemoveTrigger(TriggerKind kind, Component? target)
    {
        if (!target.Alive()) return;
        if (kind == TriggerKind.PointerClick) target.Get<CustomPointerListener>()?.DestroyNow();
        if (kind == TriggerKind.Drag) target.Get<CustomDragListener>()?.DestroyNow();
    }

    // A view that was destroyed without saying goodbye hears nothing more.
    static Delegate[] Living(string eventType)
    {
        if (!router.TryGetValue(eventType, out var listeners)) return [];
        if (Array.TrueForAll(listeners, Lives)) return listeners;
        return router[eventType] = Array.FindAll(listeners, Lives);
    }

    static bool Lives(Delegate listener) => listener.Target is not Component owner || owner.Alive();
}

/// <summary>Values of any kind for one listener.</summary>
public sealed record EventParam(List<object?> data);

public sealed class EventException(string message) : Exception(message);
