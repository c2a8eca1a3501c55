using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Event listeners that live as long as a component.</summary>
public static class Subscriptions
{
    /// <summary>
    /// Listens until the component is destroyed, whatever the handler captures, or until the result is disposed:
    /// <c>this.Listen(UIEvent.SHOW_LEFT_BAR, isOn => bar.Active = isOn);</c>
    /// </summary>
    public static IDisposable Listen<TListener>(this Component owner, EventKeyBase<TListener> key, TListener handler)
        where TListener : Delegate => key.Add(handler, owner);
}
