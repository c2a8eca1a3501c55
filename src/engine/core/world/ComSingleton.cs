using Google.Protobuf;
using Tovix.Platform;
using Tovix3.Native;

namespace VuVOD;

/// <summary>
/// Base class of the services; the world has one instance of each. A service lists its command handlers at the top of its
/// <see cref="Component.Created"/>: <c>On&lt;SelectObject&gt;(Method.SelectObject, Select);</c>
/// </summary>
public abstract class ComSingleton<T> : Component where T : ComSingleton<T>
{
    /// <inheritdoc cref="World.Com{T}"/>
    public static T Get => World.Get.GetSingleton<T>()!;

    /// <inheritdoc cref="NativeBridgeCom.On{TMessage}"/>
    protected void On<TMessage>(Method method, Action<TMessage> handler, bool needsScene = false)
        where TMessage : IMessage<TMessage>, new() => NativeBridgeCom.Get.On(method, handler, owner: this, needsScene);

    /// <summary>Handles a command that has no payload.</summary>
    protected void On(Method method, Action handler) => NativeBridgeCom.Get.On(method, handler, owner: this);
}
