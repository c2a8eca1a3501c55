using System.Collections;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>
/// The synchronous event bus of the user interface. A post calls the key's listeners at once, in registration order; an exception
/// in one is logged and the next one runs. Listeners added or removed during a post take effect from the next post.
/// Components listen with <see cref="Listen"/>, so that their listeners are removed with them.
/// </summary>
public static class EventManager
{
    static readonly EventCore m_eventController = new();

    public static EventCore getInstance() => m_eventController;
    public static IReadOnlySet<EventKeyBase> TheRouter => m_eventController.TheRouter;
    public static void MarkAsPermanent(EventKeyBase key) => m_eventController.MarkAsPermanent(key);
    public static void Cleanup() => m_eventController.Cleanup();

    /// <summary>Adds a listener until it is removed or the result is disposed.</summary>
    public static IDisposable AddEventListener<TListener>(EventKeyBase<TListener> key, TListener handler) where TListener : Delegate =>
        key.Add(handler, owner: null);

    /// <summary>
    /// Listens until the component is destroyed, whatever the handler captures, or until the result is disposed:
    /// <c>this.Listen(UIEvent.SHOW_LEFT_BAR, isOn => bar.Active = isOn);</c>
    /// </summary>
    public static IDisposable Listen<TListener>(this Component owner, EventKeyBase<TListener> key, TListener handler)
        where TListener : Delegate => key.Add(handler, owner);

    /// <summary>Removes the latest registration of the handler, if there is one.</summary>
    public static void RemoveEventListener<TListener>(EventKeyBase<TListener> key, TListener handler) where TListener : Delegate =>
        key.RemoveLast(handler);

    public static void Post(EventKey key) => key.Call(0, static (listener, _) => listener());

    /// <summary>Also logs the key and the value, which makes it the only post that allocates: do not call it every frame.</summary>
    public static void Post<T>(EventKey<T> key, T a)
    {
        Log.Info($"{key}    {a}");
        key.Call(a, static (listener, value) => listener(value));
    }

    public static void Post<T1, T2>(EventKey<T1, T2> key, T1 a, T2 b) =>
        key.Call((a, b), static (listener, args) => listener(args.a, args.b));

    public static void Post<T1, T2, T3>(EventKey<T1, T2, T3> key, T1 a, T2 b, T3 c) =>
        key.Call((a, b, c), static (listener, args) => listener(args.a, args.b, args.c));

    public static void Post<T1, T2, T3, T4>(EventKey<T1, T2, T3, T4> key, T1 a, T2 b, T3 c, T4 d) =>
        key.Call((a, b, c, d), static (listener, args) => listener(args.a, args.b, args.c, args.d));

    /// <summary>Posts the values wrapped in one <see cref="EventParam"/>.</summary>
    public static void PostParam(EventKey<EventParam> key, params List<object?> data) =>
        key.Call(new EventParam(data), static (listener, value) => listener(value));

    /// <inheritdoc cref="PostParam(EventKey{EventParam}, List{object})"/>
    public static void PostParam(EventKey<EventParam> key, Hashtable table) =>
        key.Call(new EventParam(table), static (listener, value) => listener(value));

    /// <summary>Shows a message to the user. An animated tip fades out by itself.</summary>
    public static void Tips(string message, bool isAnimated = true) => Post(UIEvent.SHOW_TIPS, message, isAnimated);

    /// <summary>Sets the callback for a pointer event of the target, replacing the previous one.</summary>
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

    /// <summary>Removes a click or drag callback. Other kinds stay until their object is destroyed.</summary>
    public static void RemoveTrigger(TriggerKind kind, Component? target)
    {
        if (!target.Alive()) return;
        if (kind == TriggerKind.PointerClick) target.Get<CustomPointerListener>()?.DestroyNow();
        if (kind == TriggerKind.Drag) target.Get<CustomDragListener>()?.DestroyNow();
    }
}

/// <summary>Untyped event arguments, as a list or as a table.</summary>
public sealed class EventParam : IDisposable
{
    public EventParam(List<object?> data) => this.data = data;
    public EventParam(Hashtable dataDict) => this.dataDict = dataDict;

    public List<object?>? data { get; private set; }
    public Hashtable? dataDict { get; private set; }

    public void Dispose()
    {
        data = null;
        dataDict = null;
    }
}
